export type ControlName =
  | 'Create'
  | 'Edit'
  | 'Save'
  | 'Delete'
  | 'Preview'
  | 'Publish'
  | 'Unpublish'
  | 'Back'
  | 'Cancel'
  | 'Library'
  | 'Apply'
  | 'Close';

/** Who has corrected a post that is out saves it from its preview: without a way on, they would look for it behind "Unpublish". */
export const mainOf = (names: readonly ControlName[]) =>
  (['Create', 'Edit', 'Save', 'Publish', 'Preview'] as const).find(name => names.includes(name));

export interface Mode {
  isLibrary?: boolean;
  /** Residents see the post. */
  isLive?: boolean;
  /** It is somebody else's, and can only be read and copied. */
  isLocked?: boolean;
  /** It was opened from the list "Published". */
  isPublished?: boolean;
  isCreate?: boolean;
  /** The first look at a listed post, before "Edit". */
  isPreviewOnly?: boolean;
  isPreview?: boolean;
}

/** The controls of the composer's action bar, from left to right. */
export function controlsFor({ isLibrary, isLive, isLocked, isPublished, isCreate, isPreviewOnly, isPreview }: Mode): ControlName[] {
  const copying = isLibrary ? 'Apply' : 'Library';
  if (isLocked && isPublished && isPreviewOnly && !isLibrary) return [copying];
  if (isLocked) return isPreview ? ['Back', 'Close'] : ['Preview', copying, 'Close'];
  const publishing = isLive ? 'Unpublish' : 'Publish';
  if (isPublished && !isLibrary) {
    if (isPreviewOnly) return ['Edit', 'Delete'];
    return isPreview ? ['Save', 'Back'] : ['Preview', publishing, 'Cancel', 'Library'];
  }
  if (isPreview) return isCreate || isLibrary ? ['Back', 'Close'] : [publishing, 'Back', 'Close'];
  if (isCreate) return ['Create', 'Preview', 'Close'];
  return ['Save', 'Delete', 'Preview', copying, 'Close'];
}
