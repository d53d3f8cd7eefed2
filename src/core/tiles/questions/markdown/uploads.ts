import { config } from '../../../../lib/config';
import type { MarkdownArea } from '../../../../lib/controls';
import { patient, respond, send } from '../../../../lib/data';
import { withoutNotes } from '../../../../lib/files';
import { failureText, showMessage } from '../../../../lib/views';

type Editor = InstanceType<typeof MarkdownArea>;
type Kind = 'Image' | 'File';

const root = '/custom/core/coremarkdownquestiontile';

/** Sends what is picked in the editor, or dropped on it, to the object store. The text refers to it only once it is there. */
export function takeUploads(editor: Editor) {
  const upload = async (kind: Kind, file: File) => {
    const path = await uploadToS3(kind, file).catch(problem =>
      showMessage('alert', `${file.name} could not be uploaded.\n${failureText(problem)}`),
    );
    if (kind === 'Image') editor.imageUploaded(path || null);
    else editor.fileUploaded(path || null, file.name);
  };
  editor.on('trigger:coreMarkdownAreaStartImageUpload', (file: File) => upload('Image', file));
  editor.on('trigger:coreMarkdownAreaStartFileUpload', (file: File) => upload('File', file));
  editor.on('trigger:coreMarkdownAreaDrop', ({ dataTransfer }: DragEvent) => {
    const file = dataTransfer?.files[0];
    if (!file) return;
    const { canImageUpload, canFileUpload } = editor.options;
    if (canImageUpload && ['image/png', 'image/jpeg'].includes(file.type)) void editor.waitFor(upload('Image', file));
    else if (canFileUpload) void editor.waitFor(upload('File', file));
    else showMessage('alert', 'This question does not take such a file.');
  });
}

/** Returns the path under which the site serves the file. Whoever goes on to the next slide waits for it, and not for a line that hangs. */
async function uploadToS3(kind: Kind, file: File) {
  if (!file.name) return;
  const patience = patient();
  const asked = `${root}/get${kind}UploadS3Url/${encodeURIComponent(file.name)}`;
  // On the web the cookie says who is asking.
  const { url, filename } = await send<{ url: string; filename: string }>('GET', asked, undefined, {
    anonymous: !config.isApp,
    ...patience,
  });
  // The store is another origin, and must not be sent the session's headers.
  await respond('PUT', url, await withoutNotes(file), { anonymous: true, headers: { 'Content-Type': 'binary/octet-stream' }, ...patience });
  return `${root}/get${kind}/${filename}`;
}
