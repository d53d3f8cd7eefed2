/*
 * Runs a wizard from its first slide to its finish. A Wizard completes the given options, has the
 * slides flattened into linked leaves, and builds the view that does the moving. Buttons and
 * address both lead to setActiveSlide, which asks the guard of the present leaf before renderSlide
 * stores the new position in the shared state and redraws the parts. A step past the last leaf
 * goes to onFinishWizard, which asks the same guard and then puts a closing view in place of the
 * slides.
 */
import { html, nothing } from 'lit-html';
import { focusPage, focusRefused } from '../controls';
import { buildView, holdWork, Region, settleWork, View } from '../views';
import { activeLeafOf, usualOptions, type SuperWizardOptions, type WizardState } from './options';
import { _WizardButtonsView, _WizardFinishView, _WizardInvalidSlideView, _WizardProgressView } from './parts';
import { _initializeSlides, type Direction, type Slide } from './slides';
import './super-wizard.css';

/** Leads through the leaves of a tree of slides. The caller shows its `view`, and listens there. */
export class Wizard {
  readonly options: WizardState;
  readonly view: _WizardView;

  constructor(given: SuperWizardOptions) {
    // An option that is given as undefined would overwrite the usual one when spread, so it is
    // dropped: `progressPosition: undefined` still means "left".
    const stated = Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined));
    this.options = { ...usualOptions, ...stated, slides: given.slides, leaves: _initializeSlides(given.slides) };
    // Comes after the options, because the fields of the view read them while it is being built.
    this.view = new _WizardView({ wizard: this });
  }

  private get leaf() {
    return activeLeafOf(this.options);
  }

  canGoForward() {
    return !!this.leaf?._next;
  }
  canGoBack() {
    return !!this.leaf?._previous;
  }
  isLastSlide() {
    return !!this.leaf && !this.leaf._next;
  }

  /** On the last slide it finishes. */
  async gotoNextSlide() {
    // Before a slide is active the id is undefined; no leaf is found for it, and the answer is
    // false.
    return this.isLastSlide() ? this.view.onFinishWizard() : this.view.setActiveSlide(this.leaf?._next?.id, 'forward');
  }

  async gotoPreviousSlide() {
    return this.canGoBack() && this.view.setActiveSlide(this.leaf!._previous!.id, 'back');
  }
}

const regionOf = (className: string, more?: Partial<HTMLElement>) =>
  new Region(Object.assign(document.createElement('div'), { className, ...more }));

/** Raises "trigger:slides:changed" (position, leaf, the leaf that was left) and "trigger:finished". */
export class _WizardView extends View<{ wizard: Wizard }> {
  static override className = 'veska-superwizard';

  /**
   * The same object that the Wizard holds, not a copy: the position written here is what canGoBack
   * and isLastSlide go by.
   */
  private readonly state = this.options.wizard.options;
  private readonly slides = regionOf('veska-superwizard-slides', { tabIndex: -1 });
  /**
   * Inert, so that a slide gliding out can be neither focused nor pressed.
   */
  private readonly removal = regionOf('veska-superwizard-remove', { inert: true });
  private readonly progress = new _WizardProgressView({ state: this.state });
  private readonly buttons = new _WizardButtonsView(this.options);
  private isFinished = false;
  /** Counts the changes that were asked for, so that a slow guard cannot undo a later one. */
  private turn = 0;

  constructor(options: { wizard: Wizard }) {
    super(options);
    holdWork(this.el); // The answers of all slides, which no slide keeps by itself.
  }

  private get router() {
    return this.state.enableRouting ? this.state.router : undefined;
  }

  override template() {
    const { title, progressPosition, slideAnimation } = this.state;
    const isProgressFirst = progressPosition === 'top' || progressPosition === 'left';
    return html`
      ${title ? html`<h1 class="veska-superwizard-title">${title}</h1>` : nothing}
      ${isProgressFirst ? this.progressWrapper() : nothing}
      <div class="veska-superwizard-slides-wrapper">
        ${this.buttonsAt('above_slides')}
        ${this.place('slides', () => this.slides)}${slideAnimation ? this.place('removal', () => this.removal) : nothing}
        ${this.buttonsAt('below_slides')}
      </div>
      ${isProgressFirst ? nothing : this.progressWrapper()}`;
  }

  override onShow() {
    // A position in the address goes before the starting index.
    const first = this.routedLeaf() ?? this.state.leaves.find(this.state.startingSlideIndex);
    // On the first show there is no guard to wait for, so this runs to its end at once, and the
    // next line already finds the position set.
    void this.setActiveSlide(first?.id);
    this.setPreviousAsVisited();
    if (this.router) this.listenTo(this.router, 'route', () => this.followAddress());
  }

  /** Goes to the leaf with this position or id, if the guard of the present one allows. Resolves with whether it went. */
  async setActiveSlide(slideIndex?: number | string, direction?: Direction) {
    const current = activeLeafOf(this.state);
    const leaf = this.state.leaves.find(slideIndex);
    if (!leaf) {
      console.error('Could not find slide');
      return false;
    }
    // Taken only once the leaf is found, so a wrong position does not cancel a change that is
    // still waiting for its guard.
    const turn = ++this.turn;
    if (current?.beforeChange && !(await this.mayLeave(current, leaf, turn, direction))) return false;
    // Cleared before the new leaf is marked: when both are the same leaf, it must end up active.
    if (current) Object.assign(current, { _isActive: false, _isVisited: true });
    leaf._isActive = true;
    this.el.dataset.direction = direction ?? 'forward';
    this.renderSlide(leaf, this.state.slideAnimation ? current : undefined);
    // Not for the first slide, so a wizard that has just appeared does not take the focus.
    if (current) focusPage(this.slides.el, leaf.title);
    this.trigger('trigger:slides:changed', this.state.activeSlideIndex, leaf, current);
    return true;
  }

  renderSlide(leaf: Slide, leaving?: Slide) {
    // The first position replaces the present address; later ones are written as new entries.
    const isFirst = this.state.activeSlideIndex === undefined;
    this.state.activeSlideIndex = this.state.leaves.models.indexOf(leaf);
    this.writeAddress(isFirst);
    // Gets a copy, so the class name for leaving does not reach the shared state. The position in
    // it is already the new one.
    if (leaving) this.removal.show(viewOf(leaving, { ...this.state, slideClassName: 'superwizard-remove' }));
    this.slides.show(viewOf(leaf, this.state));
    this.updateProgress();
    this.updateButtons();
  }

  async onFinishWizard() {
    const { state } = this;
    const current = activeLeafOf(state);
    // A second press while the guard is being asked makes the first one stale, so the wizard
    // finishes once.
    const turn = ++this.turn;
    if (this.isFinished) return false;
    if (current?.beforeChange && !(await this.mayLeave(current, undefined, turn))) return false;
    // Set before drawing, since the template leaves out the buttons by it.
    this.isFinished = true;
    settleWork(this.el);
    this.progress.finish();
    this.removal.reset();
    this.render();
    this.slides.show(state.finishView?.call(this) ?? new _WizardFinishView(state));
    focusPage(this.slides.el, 'Finish');
    this.trigger('trigger:finished');
    return true;
  }

  updateProgress() {
    const { activeSlideIndex = 0, leaves } = this.state;
    this.progress.setProgress(this.progress.kind?.at(activeSlideIndex, leaves.length) ?? 0);
  }

  updateButtons() {
    this.buttons.updateButtons();
  }

  /** For a wizard that begins in the middle. */
  setPreviousAsVisited() {
    // Starting at position 2 marks the leaves 0 and 1, not the active one.
    for (const leaf of this.state.leaves.models.slice(0, this.state.activeSlideIndex ?? 0)) leaf._isVisited = true;
    this.updateProgress();
  }

  /** Asks the guard of a leaf. One that refuses tells the person itself. While it is asked, the buttons take no press. */
  private async mayLeave(leaf: Slide, to: Slide | undefined, turn: number, direction?: Direction) {
    // Remembered now, as the focus may have moved by the time the guard answers.
    const pressed = this.buttons.el.querySelector(':focus');
    pressed?.setAttribute('aria-busy', 'true');
    this.buttons.el.classList.add('waiting');
    let isAllowed = true;
    try {
      await leaf.beforeChange!(leaf === to ? undefined : leaf, to, this.state, direction);
    } catch {
      // Whatever the guard rejects with counts as a refusal.
      isAllowed = false;
    }
    pressed?.removeAttribute('aria-busy');
    this.buttons.el.classList.remove('waiting');
    // A late answer is dropped before the focus is touched, whether it was a yes or a no.
    if (turn !== this.turn || this.isDestroyed) return false;
    if (!isAllowed) focusRefused(this.slides.el);
    return isAllowed;
  }

  private routedLeaf() {
    const { routingPrefix = '', leaves } = this.state;
    const route = this.router?.route;
    // With the prefix "step/", the route "step/2" gives the leaf at position 2. A route without
    // the prefix gives none.
    return route?.startsWith(routingPrefix) ? leaves.find(route.slice(routingPrefix.length)) : undefined;
  }

  private async followAddress() {
    const { leaves, activeSlideIndex = 0 } = this.state;
    const leaf = this.routedLeaf();
    if (this.isFinished || !leaf || leaf === activeLeafOf(this.state)) return;
    const hasMoved = await this.setActiveSlide(leaf.id, leaves.models.indexOf(leaf) < activeSlideIndex ? 'back' : 'forward');
    // The address has already changed, so after a refusal it is set back to the slide that is
    // still shown.
    if (!hasMoved) this.writeAddress(true);
  }

  private writeAddress(replace: boolean) {
    // Writes the position and not the id, because ids are generated anew whenever the slides are
    // initialized.
    this.router?.navigate(`${this.state.routingPrefix}${this.state.activeSlideIndex}`, { trigger: false, replace });
  }

  private progressWrapper() {
    const { showProgress, progressPosition } = this.state;
    // Buttons placed above or below the progress are drawn in this wrapper, so they go when it
    // goes.
    if (!showProgress || (this.isFinished && !this.progress.kind)) return nothing;
    return html`<div class="veska-superwizard-progress-wrapper" data-position=${progressPosition!}>
      ${this.buttonsAt('above_progress')}${this.place('progress', () => this.progress)}${this.buttonsAt('below_progress')}
    </div>`;
  }

  private buttonsAt(position: SuperWizardOptions['buttonPosition']) {
    // The template asks for each place in turn; only the one that matches gets the single view of
    // the buttons.
    const { showButtons, buttonPosition } = this.state;
    return showButtons && buttonPosition === position && !this.isFinished ? this.place('buttons', () => this.buttons) : nothing;
  }
}

const viewOf = (leaf: Slide, state: WizardState) =>
  typeof leaf.view === 'function' ? buildView(leaf.view, state, leaf) : new _WizardInvalidSlideView(state);
