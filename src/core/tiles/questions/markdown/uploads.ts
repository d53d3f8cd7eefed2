import { config } from '../../../../lib/config';
import type { MarkdownArea } from '../../../../lib/controls';
import { send, serverAddress } from '../../../../lib/data';
import { reportFailure, showMessage } from '../../../../lib/views';

type Editor = InstanceType<typeof MarkdownArea>;
type Kind = 'Image' | 'File';

const root = '/custom/core/coremarkdownquestiontile';

/** Sends what is picked in the editor, or dropped on it, to the object store. The text refers to it only once it is there. */
export function takeUploads(editor: Editor) {
  const upload = async (kind: Kind, file: File) => {
    const path = await uploadToS3(kind, file).catch(reportFailure);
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

/** Returns the path under which the site serves the file. */
async function uploadToS3(kind: Kind, file: File) {
  if (!file.name) return;
  const { url, filename } = await getUploadUrl(kind, file);
  // Past the transport: the store is another origin, and must not be sent the session's headers.
  const request = { method: 'PUT', body: file, headers: { 'Content-Type': 'binary/octet-stream' } };
  const response = await fetch(serverAddress(url), request).catch(() => undefined);
  if (response?.ok) return `${root}/get${kind}/${filename}`;
  showMessage('alert', `${file.name} could not be uploaded. Please try again.`);
}

/** On the web the cookie says who is asking. */
const getUploadUrl = (kind: Kind, { name }: File) =>
  send<{ url: string; filename: string }>('GET', `${root}/get${kind}UploadS3Url/${encodeURIComponent(name)}`, undefined, {
    anonymous: !config.isApp,
  });
