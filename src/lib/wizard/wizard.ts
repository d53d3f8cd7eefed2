/*
 * Drives a sequence of slides from one options object: `currentSlide` and `visitedSlides` live
 * there and are changed in place, so the host sees them. Buttons, steps and events that change the
 * slide go through `moveTo`, which asks the slide that is left, sets the index, and then renews
 * lists, slide and buttons in that order. A slide with tiles starts them after a pause; one with
 * only a layout has its redraws followed. One timer field serves both pauses, so leaving a slide
 * cancels what has not begun.
 */
import left from '@tabler/icons/outline/chevron-left.svg?raw';
import right from '@tabler/icons/outline/chevron-right.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { focusPage, focusRefused } from '../controls';
import { addressHistory, destroyContentArea, matchRoute, renderContentArea } from '../shell';
import { buildView, icon, onFirstClick, Region, View, whenFree, type AnyView } from '../views';
import { buttonsAt } from './buttons';
import { WizardRightCollectionView } from './lists';
import type { Slide, WizardOptions } from './options';
import { WizardProgressionView } from './progression';
import { WizardTaskCollectionView } from './tasks';
import { viewOfSlide } from './tiles';
import './wizard.css';

/** The time that a slide gets before its tiles start, and they before its `onRender`. */
const pause = 50;

/**
 * Shows one slide at a time under its steps. "trigger:next" and "trigger:previous" press its buttons, with `true` past the slide's hook.
 * Raises "trigger:wizard:slideRendered" (index) and "trigger:wizard:finished".
 */
export class WizardView extends View<WizardOptions & { currentSlide: number; visitedSlides: Slide[] }> {
  static override className = 'veska-core-wizard fills';

  private readonly slideRegion = new Region(
    Object.assign(document.createElement('div'), { className: 'veska-core-wizard-slide', tabIndex: 0 }),
  );
  /**
   * Fields are set once `super` has returned, so `options` already holds the index that this
   * percentage needs.
   */
  private readonly progression = new WizardProgressionView({ progress: this.percentage });
  private buttons = buttonsAt(this.options);
  /** Counts the slides that were built: each has lists of its own. */
  private built = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(options: WizardOptions) {
    const { slides, currentSlide = 0, visitedSlides = [] } = options;
    // Slides before the starting one count as visited: a start at 2 enters slides 0 and 1, so
    // steps 0 to 2 can be chosen. An array given by the host is itself extended.
    visitedSlides.push(...slides.slice(0, currentSlide));
    super(Object.assign(options, { currentSlide, visitedSlides }));
    this.on('trigger:next', bypass => this.onNextClicked(bypass));
    this.on('trigger:previous', bypass => this.onPreviousClicked(bypass));
    if (options.initializeRouter) this.listenTo(addressHistory, 'arrive', address => this.route(address));
  }

  /**
   * Undefined at the finish view, where the index equals the number of slides, and when there are
   * no slides at all; callers have to allow for that.
   */
  private get slide() {
    return this.options.slides[this.options.currentSlide];
  }
  /**
   * The share of slides left behind: with four slides the first gives 0, the last 75 and the
   * finish view 100. The `|| 1` keeps an empty list from dividing by zero.
   */
  private get percentage() {
    return (this.options.currentSlide * 100) / (this.options.slides.length || 1);
  }

  override template() {
    const { title, progressClassName = '', contentClassName = '', vAlignButton } = this.options;
    return html`
      <header class="veska-core-wizard-progress ${progressClassName}">
        <h1 class="veska-core-wizard-title">${title}</h1>
        ${this.place(`tasks ${this.built}`, () => this.tasks())}
        ${this.place('progression', () => this.progression)}
        <div class="veska-core-wizard-worm"></div>
      </header>
      <div class="veska-core-wizard-content ${contentClassName}">
        ${vAlignButton === 'top' ? this.commands() : nothing}
        ${this.place('slide', () => this.slideRegion)}
        ${vAlignButton === 'bottom' ? this.commands() : nothing}
      </div>
      ${this.rightList()}`;
  }

  override onShow() {
    this.renderSlides();
  }

  override destroy() {
    this.leaveSlide(); // While the elements of its tiles are still there.
    super.destroy();
  }

  onNextClicked(bypass?: boolean) {
    const { slide, options } = this;
    if (!bypass && slide?.beforeNext?.(this) === false) return this.stay();
    // With a finish view, the last of three slides moves on to index 3, and the next press there
    // announces the end. Without one, the press on index 2 does.
    const isAtEnd = !slide || (options.currentSlide === options.slides.length - 1 && !options.finishView);
    if (isAtEnd) return !!this.trigger('trigger:wizard:finished');
    options.visitedSlides.push(slide);
    return this.moveTo(options.currentSlide + 1);
  }

  onPreviousClicked(bypass?: boolean) {
    const { currentSlide, onFirstPreviousClicked } = this.options;
    if (!bypass && this.slide?.beforePrevious?.(this) === false) return this.stay();
    if (currentSlide > 0) return this.moveTo(currentSlide - 1);
    onFirstPreviousClicked?.(this);
    return true;
  }

  onSlideClicked(index: number) {
    const { currentSlide, visitedSlides } = this.options;
    // Next enters its slide again on a second pass, so the set counts different slides. With A and
    // B visited its size is 2, and index 2, the one after them, is open too.
    return index !== currentSlide && index <= new Set(visitedSlides).size && this.moveTo(index);
  }

  onSubsetSlideClicked(index: number) {
    this.slide?.onSubsetSlideClicked?.(index, this);
    this.updateProgress();
  }

  /** Builds the steps, the right-hand list and the current slide anew. */
  renderSlides() {
    const { slide, options } = this;
    this.leaveSlide();
    slide?.hasRightWizard?.();
    if (slide?.currentSubsetIndex) slide.currentSubsetIndex = options.currentSubsetIndex;
    this.built++;
    this.render();
    if (slide) this.showSlide(slide);
    else if (options.finishView) this.slideRegion.show(buildView(options.finishView, {}));
  }

  updateProgress(percentage?: number) {
    this.progression.moveTo(percentage || this.percentage);
  }

  updateButtons() {
    this.buttons = buttonsAt(this.options, this.buttons.next);
    this.render();
  }

  private moveTo(index: number) {
    // Asked while the index still names the slide that is left, and also when `bypass` has skipped
    // the other hook.
    if (this.slide?.beforeDestroy?.() === false) return this.stay();
    this.options.currentSlide = index;
    this.updateProgress();
    this.renderSlides();
    this.updateButtons();
    this.slideRegion.el.scrollTo(0, 0);
    focusPage(this.slideRegion.el, this.slide?.name ?? 'Finish');
    return true;
  }

  private stay() {
    focusRefused(this.slideRegion.el);
    return false;
  }

  private showSlide(slide: Slide) {
    const view = viewOfSlide(slide);
    if (!view) return console.error(`No "tiles" or "layout" provided for slide "${slide.name}" of the Wizard tile.`);
    view.el.dataset.slideName = slide.name;
    this.slideRegion.show(view);
    if (slide.tiles?.length) this.timer = setTimeout(() => this.startTiles(slide), pause);
    else this.followDrawing(view, slide);
    // For a slide with tiles this is raised before they start: they wait 50 ms, and `onRender`
    // another 50.
    this.trigger('trigger:wizard:slideRendered', this.options.currentSlide);
  }

  private startTiles(slide: Slide) {
    // Kept in the same field, so leaving during this second pause cancels `onRender` too. The
    // pause does not wait for the content area's promise.
    this.timer = setTimeout(() => slide.onRender?.call(this), pause);
    void renderContentArea(this.slideRegion.el);
  }

  private followDrawing(view: AnyView, slide: Slide) {
    // The view's own hook is kept and runs first. The wrapper goes on after the view was shown,
    // hence the one direct call at the end.
    const own = view.afterRender?.bind(view);
    view.afterRender = () => {
      own?.();
      slide.onRender?.call(this);
    };
    slide.onRender?.call(this);
  }

  /** Next is the slide's own: its hook takes what was entered. Every other way asks. */
  private whenSlideIsFree(step: () => unknown) {
    whenFree(this.slideRegion.el, step);
  }

  private leaveSlide() {
    clearTimeout(this.timer);
    destroyContentArea(this.slideRegion.el);
    this.slideRegion.reset();
  }

  private route(address: string) {
    const { routes = {}, routerController } = this.options;
    // The first matching pattern in key order wins, and its values become the arguments:
    // 'step/:name' with 'step/cart' calls the method that the route names with 'cart'. The test
    // against undefined lets an empty pattern count as found.
    const pattern = Object.keys(routes).find(one => matchRoute(one, address));
    if (pattern !== undefined) routerController?.[routes[pattern]!]?.(...Object.values(matchRoute(pattern, address)!));
  }

  private tasks() {
    const { slides, visitedSlides, currentSlide, finishView } = this.options;
    return new WizardTaskCollectionView({
      slides,
      visitedSlides,
      currentSlide,
      showFinish: !!finishView,
      chooseSlide: index => this.whenSlideIsFree(() => this.onSlideClicked(index)),
      chooseSubset: index => this.onSubsetSlideClicked(index),
    });
  }

  private rightList() {
    const { secondarySlideListCollection: collection, secondarySlideListCollectionCompleted: completed } = this.options;
    if (!collection) return nothing;
    return this.place(`right ${this.built}`, () => {
      const subset = this.slide?.hasSubset?.();
      return new WizardRightCollectionView({ collection, completed, current: subset?.collection.at(subset.index)?.id });
    });
  }

  /** A slide may disable a button in the document itself: that lasts until the next move. */
  private commands() {
    // `live` compares with the button's actual state. Without it lit-html would compare with the
    // value it rendered last, find `false` unchanged, and leave a button that a slide has disabled
    // as it is.
    const { previous, canGoBack, next } = this.buttons;
    return html`<div class="veska-core-wizard-commands">
      <button type="button" class="button quiet veska-previous-button veska-button-previous" ?disabled=${live(!canGoBack)}
        @click=${onFirstClick(() => this.whenSlideIsFree(() => this.onPreviousClicked()))}>${icon(left)}${previous}</button>
      <button type="button" class="button veska-next-button veska-button-next" ?disabled=${live(false)}
        @click=${onFirstClick(() => this.onNextClicked())}>${next}${icon(right)}</button>
    </div>`;
  }
}
