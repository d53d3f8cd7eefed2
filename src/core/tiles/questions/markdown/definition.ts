/*
 * Declares the markdown question: its wording, the chat settings, and switches for uploads,
 * embedded files and the editor's display modes. The switches start at 0, so uploading and
 * embedding have to be turned on for a question, while side by side and full screen have to be
 * turned off.
 */
import { flag, text } from '../../../../lib/entity';
import { textAnswer } from '../../../questions/codecs';
import { chatSettings, named, placeholder, question, required, show_label, tooltip } from '../../../questions/definition';

/** A text in markdown, which may refer to uploaded pictures and files. */
export const MarkdownQuestionTile = question({
  fields: {
    name: named('Markdown'),
    show_label,
    placeholder,
    tooltip,
    required,
    ...chatSettings,
    use_s3_image_upload: flag({ initial: 0 }),
    allow_embedded_files: flag({ initial: 0 }),
    embedded_files_whitelist_source_controller_name: text(),
    disable_side_by_side: flag({ initial: 0 }),
    disable_full_screen: flag({ initial: 0 }),
    use_s3_file_upload: flag({ initial: 0 }),
    use_custom_data_parsing_function: flag({ initial: 0 }),
    custom_data_parsing_function_source_controller_name: text(),
  },
  codec: textAnswer,
  expand: 'all',
  load: () => import('./screens'),
});
