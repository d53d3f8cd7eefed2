/*
 * Holds the smaller views of a wizard: its buttons, its progress, and the notices for the finish
 * and for a slide without a view. The buttons ask the wizard where it stands and call it when
 * pressed; the progress reads the slides and the position from the state that the wizard shares.
 * Neither notices a change by itself, so the wizard has to have them drawn again after each move.
 */
import check from '@tabler/icons/outline/check.svg?raw';
import { html, nothing } from 'lit-html';
import { emptyState, failedState, icon, onFirstClick, View } from '../views';
import { activeLeafOf, type WizardState } from './options';
import type { Slide } from './slides';
import type { Wizard } from './wizard';

export class _WizardButtonsView extends View<{ wizard: Wizard }> {
  static override className = 'veska-superwizard-buttons';

  updateButtons() {
    this.render();
  }

  override template() {
    const { wizard } = this.options;
    // Before a slide is active, all these questions are answered with false: Next is drawn, and no
    // slide type is set.
    const [canGoBack, isLast] = [wizard.canGoBack(), wizard.isLastSlide()];
    const button = (look: string, label: string, isShown: boolean, press: () => unknown) =>
      html`<button type="button" class="button ${look}" ?hidden=${!isShown} ?disabled=${!isShown} @click=${onFirstClick(press)}>${label}</button>`;
    this.el.dataset.position = wizard.options.buttonPosition;
    // A lone slide has no next one and so counts as the last, never as the initial one.
    if (wizard.canGoForward()) this.el.dataset.slideType = canGoBack ? 'slide-next-previous' : 'slide-initial';
    else if (isLast) this.el.dataset.slideType = 'slide-last';
    // Next and Finish make the same call, since gotoNextSlide itself decides whether to move or to
    // finish.
    return [
      button('quiet previous', 'Previous', canGoBack, () => wizard.gotoPreviousSlide()),
      button('next', 'Next', !isLast, () => wizard.gotoNextSlide()),
      button('finish', 'Finish', isLast, () => wizard.gotoNextSlide()),
    ];
  }
}

/** The kinds of progress that have a bar: the value at a position, the value at the end, and how it is said. */
export const _PROGRESS = {
  Percentage: { at: (index: number, all: number) => Math.round((100 * index) / all), end: () => 100, text: (value: number) => `${value}%` },
  Count: { at: (index: number) => index + 1, end: (all: number) => all, text: (value: number, all: number) => `${value} of ${all}` },
  List: undefined,
};

export class _WizardProgressView extends View<{ state: WizardState }> {
  static override className = 'veska-superwizard-progress';

  /**
   * Read once, when the view is built. It stays undefined for "List", and then the template leaves
   * out the bar.
   */
  readonly kind = _PROGRESS[this.options.state.progressType!];
  private value = 0;
  private showsSlides = true;

  /**
   * Draws even when the value is the same, because the check marks and the current step may have
   * changed without it.
   */
  setProgress(value: number) {
    this.value = value;
    this.render();
  }

  /** Drops the list of slides, and fills the bar. */
  finish() {
    this.showsSlides = false;
    // The last slide need not fill the bar: the third of three stands at 67%, and only this brings
    // it to 100%.
    this.setProgress(this.kind?.end(this.options.state.leaves.length) ?? 0);
  }

  override template() {
    const { kind, value } = this;
    const { slides, leaves } = this.options.state;
    const bar =
      kind &&
      html`<p><progress aria-label="Progress" max=${kind.end(leaves.length)} value=${value}></progress>${kind.text(value, leaves.length)}</p>`;
    return html`${bar}${this.showsSlides ? this.list(slides) : nothing}`;
  }

  /**
   * Calls itself for each branch, which gives nested lists. `_isLeaf` must have been set by
   * _initializeSlides before, or a leaf would be taken for a branch without children.
   */
  private list(slides: readonly Slide[]): unknown {
    const active = activeLeafOf(this.options.state);
    return html`<ol>${slides.map(slide =>
      slide._isLeaf
        ? html`<li class="leaf" aria-current=${slide === active ? 'step' : nothing}>${slide.title}${slide._isVisited ? icon(check) : nothing}</li>`
        : html`<li><b>${slide.title}</b>${this.list(slide._children!)}</li>`,
    )}</ol>`;
  }
}

export class _WizardFinishView extends View<WizardState> {
  override template() {
    return emptyState({ text: 'All done.', picture: check });
  }
}

export class _WizardInvalidSlideView extends View<WizardState> {
  override template() {
    return failedState({ text: 'This step cannot be shown.' });
  }
}
