import type { Emitter } from '../data';
import type { AnyView } from '../views';
import type { Slide, SlideCollection } from './slides';
import type { _WizardView } from './wizard';

/** A running tile is one. It raises "route" when the address has changed. */
interface Router extends Emitter {
  route: string;
  navigate(route: string, options: { trigger: false; replace: boolean }): void;
}

export interface SuperWizardOptions {
  slides: readonly Slide[];
  title?: string;
  showProgress?: boolean;
  progressPosition?: 'top' | 'left' | 'bottom' | 'right';
  /** "List" names the slides without a bar. */
  progressType?: 'Percentage' | 'Count' | 'List';
  showButtons?: boolean;
  buttonPosition?: 'above_progress' | 'below_progress' | 'above_slides' | 'below_slides';
  /** Whether the slide that is left glides out while the next comes in. */
  slideAnimation?: boolean;
  /** Whether the address holds the position of the slide, after `routingPrefix`. */
  enableRouting?: boolean;
  router?: Router;
  routingPrefix?: string;
  startingSlideIndex?: number;
  finishView?(this: _WizardView): AnyView;
}

export const usualOptions = {
  showProgress: true,
  progressPosition: 'left',
  progressType: 'Percentage',
  showButtons: true,
  buttonPosition: 'below_slides',
  routingPrefix: '',
  startingSlideIndex: 0,
} satisfies Partial<SuperWizardOptions>;

/** The settings and the state of one wizard, which its views and its slides share. */
export interface WizardState extends SuperWizardOptions {
  leaves: SlideCollection;
  /** Missing before the first slide is shown. */
  activeSlideIndex?: number;
  /** "superwizard-remove" for the view of a slide that is being left. */
  slideClassName?: string;
}

export const activeLeafOf = ({ leaves, activeSlideIndex }: WizardState) => leaves.models[activeSlideIndex ?? -1];
