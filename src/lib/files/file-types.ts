/** From a lower-case extension to its MIME type, written with "_" for "/": `{ pdf: 'application_pdf' }`. */
export interface FileTypes {
  readonly [extension: string]: string;
}

export const defaultImageTypes: FileTypes = {
  bmp: 'image_bmp',
  gif: 'image_gif',
  ico: 'image_x-icon',
  jpeg: 'image_jpeg',
  jpg: 'image_jpeg',
  png: 'image_png',
  svg: 'image_svg+xml',
  webp: 'image_webp',
};

export const defaultFileTypes: FileTypes = {
  ...defaultImageTypes,
  '3gp': 'video_3gpp',
  ai: 'application_illustrator',
  avi: 'video_x-msvideo',
  csv: 'text_csv',
  doc: 'application_msword',
  docx: 'application_vnd.openxmlformats-officedocument.wordprocessingml.document',
  eps: 'application_eps',
  flv: 'video_x-flv',
  heic: 'image_heic', // An iPhone's photo, which becomes a JPEG.
  heif: 'image_heif',
  mov: 'video_quicktime',
  mp3: 'audio_mpeg',
  mp4: 'video_mp4',
  pdf: 'application_pdf',
  ppt: 'application_vnd.ms-powerpoint',
  pptx: 'application_vnd.openxmlformats-officedocument.presentationml.presentation',
  psd: 'application_photoshop',
  rar: 'application_x-rar-compressed',
  rtf: 'text_rtf',
  swf: 'application_x-shockwave-flash',
  tif: 'image_tiff',
  tiff: 'image_tiff',
  txt: 'text_plain',
  wav: 'audio_x-wav',
  xls: 'application_vnd.ms-excel',
  xlsx: 'application_vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  zip: 'application_zip',
};

/** The text after the last point, in lower case; the whole name when it has none. */
export const extensionOf = (name: string) => name.slice(name.lastIndexOf('.') + 1).toLowerCase();

/** Whether a MIME type or an extension is among the accepted ones. */
export function isAmong(accepted: FileTypes, typeOrExtension: string) {
  const key = typeOrExtension.toLowerCase().replace('/', '_');
  return Object.hasOwn(accepted, key) || Object.values(accepted).includes(key);
}
