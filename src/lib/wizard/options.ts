import type { AnyList } from '../data';
import type { Id } from '../entity';
import type { ViewSource } from '../views';
import type { WizardView } from './wizard';

/** One step. A hook that returns false keeps the person on it. */
export interface Slide {
  name: string;
  /** The slugs of tiles to start in it. */
  tiles?: readonly string[];
  /** The whole slide. With `tiles` it has `regions`, a `Region` under each slug. */
  layout?: ViewSource<[options: {}]>;
  /** Runs once the slide is up, and its tiles have been started. */
  onRender?(this: WizardView): void;
  beforeNext?(wizard: WizardView): unknown;
  beforePrevious?(wizard: WizardView): unknown;
  /** Asked before every way of leaving. */
  beforeDestroy?(): unknown;
  disablePrevious?: boolean;
  /** Called each time before the slide is built, to fill the right-hand list. */
  hasRightWizard?(): void;
  /** The records that the slide goes through, listed under its name. */
  hasSubset?(): Subset;
  onSubsetSlideClicked?(index: number, wizard: WizardView): void;
  /** Unless it is 0 or missing, it gets the wizard's own before the slide is built. */
  currentSubsetIndex?: number;
}

interface Subset {
  collection: AnyList;
  index: number;
  /** Those that are done. */
  completed?: AnyList;
}

/** For each record of the subset, under its id, the entries that are done (`completedAreasOfCare`). */
export type Completion = AnyList & { currentId?: Id };

/** The wizard keeps its state in these, where the caller can read it. */
export interface WizardOptions {
  title?: string;
  slides: readonly Slide[];
  /** Equals the number of slides while the finish view is shown. */
  currentSlide?: number;
  /** The slides that were left by Next. */
  visitedSlides?: Slide[];
  currentSubsetIndex?: number;
  finishView?: ViewSource<[options: {}]>;
  /** The label of Next on the last slide. */
  finishText?: string;
  /** Turns Previous on the first slide into "Exit". */
  onFirstPreviousClicked?(wizard: WizardView): void;
  progressClassName?: string;
  contentClassName?: string;
  /** Where the buttons stand. Without it there are none. */
  vAlignButton?: 'top' | 'bottom';
  /** The entries of a second list, at the right. */
  secondarySlideListCollection?: AnyList & { title?: string };
  secondarySlideListCollectionCompleted?: Completion;
  /** Whether the wizard follows the address: each pattern of `routes` names a method of `routerController`. */
  initializeRouter?: boolean;
  routes?: { [pattern: string]: string };
  routerController?: { [method: string]: (...parts: string[]) => unknown };
}
