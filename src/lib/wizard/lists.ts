/*
 * Draws the lists of records that go with a wizard's steps: the buttons for the records of a
 * slide, and the entries at the right with their progress. The first list keeps its own position
 * and reports each choice through `choose`. At the right, the list passes the same `completed` to
 * all its rows, which read from it what is done and share the current entry through its
 * `currentId`.
 */
import check from '@tabler/icons/outline/check.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../data';
import { compareIds, type Id } from '../entity';
import { icon, View } from '../views';
import type { Completion } from './options';

interface SubTasks {
  collection: AnyList;
  currentIndex: number;
  /**
   * A record whose id is found in here gets a check mark.
   */
  completedResident?: AnyList;
  choose(index: number): void;
}

/** The records that the current slide goes through. */
export class WizardSubTasksCollectionView extends View<SubTasks> {
  static override tag = 'ul';
  static override className = 'veska-core-wizard-subset';

  override template() {
    const { collection, currentIndex, completedResident } = this.options;
    return collection.models.map(
      ({ id, displayText }, index) => html`
      <li><button type="button" data-sub-index=${index} aria-current=${index === currentIndex} @click=${(event: Event) => this.choose(event, index)}>
        ${completedResident?.get(id) ? icon(check) : nothing}${displayText}
      </button></li>`,
    );
  }

  private choose(event: Event, index: number) {
    event.preventDefault();
    // The list stands inside the entry of its step, so the click is kept from the elements around
    // it.
    event.stopPropagation();
    // The new position is drawn before the caller hears of it, so the mark moves even if `choose`
    // redraws nothing.
    this.options.currentIndex = index;
    this.render();
    this.options.choose(index);
  }
}

interface Completed {
  completed?: Completion;
  /** The id of the subset's record that the person is at. */
  current?: Id;
}

/** The list at the right. The sheet keeps it level with the wizard's header, and no higher than the wizard. */
export class WizardRightCollectionView extends View<Completed & { collection: AnyList & { title?: string } }> {
  static override tag = 'aside';
  static override className = 'veska-core-wizard-secondry-slide-list';

  override template() {
    const { collection, completed, current } = this.options;
    return html`
      <h2 class="veska-core-wizard-title">${collection.title}</h2>
      <ul>${collection.models.map(model => this.place(model, () => new WizardRightLayoutView({ model, completed, current })))}</ul>`;
  }
}

export class WizardRightLayoutView extends View<Completed & { model: AnyRecord }> {
  static override tag = 'li';

  override template() {
    const { model, completed, current } = this.options;
    // Without an entry for the current record the row is neither visited nor current. If the entry
    // lists 3 and 5 as done, the rows of 3 and 5 are visited.
    const item = completed?.get(current);
    const isVisited = ((item?.get('completedAreasOfCare') ?? []) as Id[]).some(id => compareIds(id, model.id));
    // While no entry is current, the first row to draw claims the place, and later rows find it
    // taken. This has to come before the comparison below, or that row would miss its own mark.
    if (item) completed!.currentId ??= model.id;
    this.el.classList.toggle('visited', isVisited);
    this.el.classList.toggle('current', !!item && compareIds(completed!.currentId, model.id));
    return html`${model.displayText}${isVisited ? icon(check) : nothing}`;
  }
}
