import { generateUuid } from '../entity';
import type { ViewSource } from '../views';
import type { WizardState } from './options';

export type Direction = 'forward' | 'back';

/** A branch, when it has children; else a leaf, which is shown. */
export interface Slide {
  title?: string;
  _children?: readonly Slide[];
  view?: ViewSource<[options: WizardState, slide: Slide]>;
  /** The guard: the wizard leaves the slide only once this resolves. `to` is missing at the finish, `from` when both are the same. */
  beforeChange?(from: Slide | undefined, to: Slide | undefined, options: WizardState, direction?: Direction): Promise<unknown>;

  // The wizard's own.
  id?: string;
  _parent?: Slide;
  _previous?: Slide;
  _next?: Slide;
  _isLeaf?: boolean;
  _isActive?: boolean;
  _isVisited?: boolean;
}

/** The leaves, in the order in which they are shown. */
export class SlideCollection {
  constructor(readonly models: readonly Slide[]) {}

  get length() {
    return this.models.length;
  }

  /** By its position, or by its id. */
  find(key?: number | string) {
    return this.models.find(({ id }, position) => String(position) === String(key) || id === key);
  }
}

/** The leaves of a tree, depth first, each linked to its neighbours. */
export function _initializeSlides(slides: readonly Slide[]) {
  const leaves = leavesOf(slides);
  leaves.forEach((leaf, index) => Object.assign(leaf, { _previous: leaves[index - 1], _next: leaves[index + 1] }));
  return new SlideCollection(leaves);
}

function leavesOf(slides: readonly Slide[], parent?: Slide): Slide[] {
  return slides.flatMap(slide => {
    if (parent) slide._parent = parent;
    return slide._children?.length ? leavesOf(slide._children, slide) : Object.assign(slide, { _isLeaf: true, id: generateUuid() });
  });
}
