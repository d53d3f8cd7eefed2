import { serverAddress } from '../data';

/** Whatever can say where a stored file lies: a file record, an image record. */
export interface Stored {
  get(key: 'file' | 'plugin_id'): unknown;
}

export const fileAddress = (file: Stored) => addressIn('files', file);
export const imageAddress = (image: Stored) => addressIn('img', image);
export const thumbnailAddress = (image: Stored) => addressIn('img', image, 'thumb_');

function addressIn(folder: string, stored: Stored, prefix = '') {
  const plugin = Number(stored.get('plugin_id')) || undefined;
  const name = `${prefix}${String(stored.get('file') ?? '')}`.split('/').map(encodeURIComponent).join('/');
  return serverAddress(`/site/${folder}/${plugin ? `${plugin}/` : ''}${name}`);
}
