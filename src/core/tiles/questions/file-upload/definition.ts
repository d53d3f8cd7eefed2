import { files } from '../../../questions/codecs';
import { multiple, named, notes, placeholder, question, required, show_label, tooltip } from '../../../questions/definition';

/** One file or several, which travel inside the answer. */
export const FileUploadQuestionTile = question({
  fields: { name: named('File Upload'), show_label, placeholder, tooltip, notes, required, multiple },
  codec: files,
  expand: 'all',
  load: () => import('./screens'),
});
