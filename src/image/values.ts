export const linkTypeEnum = [
  { value: 'new_tab', option: 'New Tab' },
  { value: 'same_page', option: 'Same Page' },
  { value: 'lightbox', option: 'Lightbox' },
] as const;

export const widthTypeEnum = [
  { value: 'stretch', option: 'Stretch' },
  { value: 'cropped', option: 'Cropped' },
  { value: 'manual', option: 'Manual' },
] as const;

export const trueFalseCollection = [
  { value: '1', option: 'True' },
  { value: '0', option: 'False' },
] as const;

/** Stored tiles hold their types as "new_tab" or as "New Tab": both are read as the latter. */
export const labelFormOf = (stored: unknown) =>
  String(stored ?? '')
    .split('_')
    .map(piece => piece.charAt(0).toUpperCase() + piece.slice(1))
    .join(' ');
