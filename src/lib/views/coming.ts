import { once } from '../data';
import { failedState, loadingState } from './feedback/states';
import { reloadPage } from './unsaved';
import { View, type AnyView } from './view';

interface Options {
  /** Fetches the code, and answers with what makes the view. */
  load(): Promise<() => AnyView>;
  /** What holds the place meanwhile. */
  waiting?: unknown;
}

/** Stands in for a view whose code is on its way, and raises "arrived" when it shows that view. */
export class ComingView extends View<Options> {
  private make?: () => AnyView;
  private hasFailed = false;

  override onShow() {
    void this.load();
  }

  override template() {
    if (this.make) return this.place('view', this.make);
    if (this.hasFailed) return failedState({ text: 'This part could not be loaded.', retry: () => this.retry() });
    return this.options.waiting ?? loadingState();
  }

  /** What is still missing belongs to a version that an upgrade has replaced. */
  private async retry() {
    await this.load();
    if (!this.make && !this.isDestroyed && navigator.onLine) reloadPage();
  }

  private async load() {
    try {
      this.make = await this.options.load();
    } catch (problem) {
      console.error(problem);
      this.hasFailed = true;
    }
    const hadFocus = this.el.contains(document.activeElement);
    this.render();
    if (hadFocus) this.el.querySelector<HTMLElement>('input:not([hidden]), select, textarea, button')?.focus();
    if (this.make && !this.isDestroyed) this.trigger('arrived');
  }
}

/** Views that a screen can start without: `const forms = onDemand(() => import('./forms'))`. */
/* @__NO_SIDE_EFFECTS__ */
export function onDemand<Code>(fetch: () => Promise<Code>) {
  let present: Code | undefined;
  const load = once(async () => (present = await fetch()));
  return {
    load,
    /** Fetches ahead of need. Nobody has asked yet, so a failure is told only to whoever opens one of the views. */
    prepare: () => void load().catch(console.error),
    /** The view itself once the code is there; before that, one that stands in for it. */
    view: (make: (code: Code) => AnyView): AnyView =>
      present ? make(present) : new ComingView({ load: () => load().then(code => () => make(code)) }),
  };
}
