/** An open block editor, with the blocks of one rule. */
export interface Workspace {
  /** Whether the XML that it was opened with could not be shown, or not all of it. */
  readonly hasLostBlocks: boolean;
  toXml(): string;
  /** The blocks as PHP, which returns whether they hold for the record in `$entity`. */
  toCode(): string;
  destroy(): void;
}

export interface WorkspaceOptions {
  /** The types of block on offer, in their order. */
  toolbox: readonly string[];
  /** The names among which an attribute block chooses. Without any, the name is typed. */
  attributes: readonly string[];
  xml?: string | null;
}

/** Fetches the block editor, and fills the element with it. */
export const openWorkspace = async (el: HTMLElement, options: WorkspaceOptions): Promise<Workspace> =>
  (await import('./blockly')).openIn(el, options);
