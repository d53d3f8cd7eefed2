import { fetchEditor, MarkdownArea } from '../../../../lib/controls';
import { isOn } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { takeUploads } from './uploads';

export default questionScreens<string | null>(
  ({ question, answer, model, options }) => {
    // In place of no text at all the editor would start with the placeholder, which the first key would make part of the answer.
    model.set({ data: answer ?? '' }, { silent: true });
    const addresses: string[] = question._embed_whitelist ?? [];
    const editor = new MarkdownArea({
      ...options,
      rows: 5,
      canImageUpload: isOn(question.use_s3_image_upload),
      canFileUpload: isOn(question.use_s3_file_upload),
      canFileEmbed: isOn(question.allow_embedded_files),
      embeddedFileWhitelist: addresses.map(url => ({ url, name: url.slice(url.lastIndexOf('/') + 1) })),
      disableSideBySide: isOn(question.disable_side_by_side),
      disableFullScreen: isOn(question.disable_full_screen),
    });
    takeUploads(editor);
    return { views: [editor] };
  },
  question => !isOn(question.allow_embedded_files) || !!question._embed_whitelist,
);

export const prepare = fetchEditor.markdown;
