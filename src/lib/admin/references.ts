import { html, nothing } from 'lit-html';
import { blank, type AnyList } from '../data';
import { entityOf, pluralOf, type EntityName } from '../entity';
import { failureText, View } from '../views';

/** The lists that the choices of one screen come from, each asked for once and side by side. It draws those that failed. */
export class References extends View {
  private readonly lists = new Map<EntityName, AnyList>();

  /** Empty at first: a control that offers it draws itself again when it arrives. */
  of(name: EntityName) {
    if (!this.lists.has(name)) {
      const list = blank.list(entityOf(name));
      this.lists.set(name, list);
      this.listenTo(list, 'request error', this.redraw);
      void this.load(list);
    }
    return this.lists.get(name)!;
  }

  override template() {
    const failed = [...this.lists.values()].filter(list => list.problem);
    this.el.hidden = !failed.length;
    if (!failed.length) return nothing;
    return html`<div class="admin-notice" role="alert">
      <p>The ${failed.map(({ entity }) => pluralOf(entity).toLowerCase()).join(', ')} to choose from could not be loaded.
        ${failureText(failed[0]!.problem)}</p>
      <button type="button" class="button small secondary" @click=${() => failed.map(list => this.load(list))}>Try again</button>
    </div>`;
  }

  override onDestroy() {
    for (const list of this.lists.values()) list.destruct();
  }

  /** The list keeps its failure, and the template shows it. */
  private load(list: AnyList) { return Promise.allSettled([list.fetch({}, { suppressSpinner: true })]); }
}
