/** Fetches ahead of need what a control loads when it is first shown, for a screen that may lose its connection before then. */
export const fetchEditor = {
  richText: () => Promise.all([import('./text/editors/rich-text'), import('dompurify')]),
  markdown: () => Promise.all([import('./text/editors/markdown'), import('./text/editors/ask'), import('dompurify')]),
  sketchpad: () => import('./drawing/sketchpad'),
  signingSurface: () => import('./drawing/signing-surface'),
};
