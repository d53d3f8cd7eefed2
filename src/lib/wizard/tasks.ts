/*
 * Draws the wizard's steps as a numbered list, with the records of the current slide under its
 * name. The list hands its options on to each row, and the rows report a press through
 * `chooseSlide` or, for a record, `chooseSubset`.
 */
import check from '@tabler/icons/outline/check.svg?raw';
import { html, nothing } from 'lit-html';
import { icon, View } from '../views';
import { WizardSubTasksCollectionView } from './lists';
import type { Slide } from './options';

interface Tasks {
  slides: readonly Slide[];
  visitedSlides: readonly Slide[];
  currentSlide: number;
  showFinish: boolean;
  chooseSlide(index: number): void;
  chooseSubset(index: number): void;
}

/** The steps. Those that were visited can be chosen, and the first one after them. */
export class WizardTaskCollectionView extends View<Tasks> {
  static override tag = 'ol';
  static override className = 'veska-core-wizard-slide-list';

  override template() {
    const { slides, showFinish } = this.options;
    // The extra entry gets the index `slides.length`, which is the current one on the finish view.
    // It is a new object at each draw, so it never counts as visited.
    return [...slides, ...(showFinish ? [{ name: 'Finish' }] : [])].map((slide, index) =>
      this.place(index, () => new WizardTaskLayoutView({ ...this.options, slide, index })),
    );
  }
}

export class WizardTaskLayoutView extends View<Tasks & { slide: Slide; index: number }> {
  static override tag = 'li';

  override template() {
    const { slide, index, currentSlide, visitedSlides, chooseSlide } = this.options;
    const [isCurrent, isVisited] = [index === currentSlide, visitedSlides.includes(slide)];
    this.el.classList.toggle('visited', isVisited);
    this.el.ariaCurrent = isCurrent ? 'step' : null;
    // With two different slides visited, the indexes 0 to 2 can be pressed and 3 cannot. The set
    // counts a slide once, even if it was left by Next several times.
    return html`
      <button type="button" ?disabled=${!isCurrent && index > new Set(visitedSlides).size} @click=${() => chooseSlide(index)}>
        <i aria-hidden="true">${isVisited && !isCurrent ? icon(check) : index + 1}</i><span data-index=${index}>${slide.name}</span>
      </button>
      ${isCurrent ? this.subset() : nothing}`;
  }

  private subset() {
    const { slide, chooseSubset: choose } = this.options;
    // A slide without a subset gives no collection, and is treated like one whose collection is
    // empty.
    const { collection, index: currentIndex = 0, completed: completedResident } = slide.hasSubset?.() ?? {};
    if (!collection?.length) return nothing;
    return this.place('subset', () => new WizardSubTasksCollectionView({ collection, currentIndex, completedResident, choose }));
  }
}
