import { html, nothing } from 'lit-html';
import { blank, type AnyList } from '../data';
import { entityOf, pluralOf, type EntityName } from '../entity';
import { failureText, View } from '../views';
import { Naming } from './naming';

interface Reference {
  list: AnyList;
  naming: Naming;
  /** What the screen needs of the records beside their names. */
  expand: readonly string[];
}

/** The lists that the choices of one screen come from, each asked for once and side by side. It draws those that failed. */
export class References extends View {
  private readonly lists = new Map<EntityName, Reference>();

  /** Settings for a control that offers these records. The list is empty at first: the control draws itself again when it arrives. */
  of(name: EntityName, expand: readonly string[] = []) {
    const { list, naming } = this.lists.get(name) ?? this.open(name, expand);
    return { options: list, optionField: naming.textOf };
  }

  override template() {
    const failed = [...this.lists.values()].filter(({ list }) => list.problem);
    this.el.hidden = !failed.length;
    if (!failed.length) return nothing;
    return html`<div class="admin-notice" role="alert">
      <p>The ${failed.map(({ list }) => pluralOf(list.entity).toLowerCase()).join(', ')} to choose from could not be loaded.
        ${failureText(failed[0]!.list.problem)}</p>
      <button type="button" class="button small secondary" @click=${() => failed.map(load)}>Try again</button>
    </div>`;
  }

  override onDestroy() {
    for (const { list } of this.lists.values()) list.destruct();
  }

  private open(name: EntityName, expand: readonly string[]) {
    const entity = entityOf(name);
    const reference = { list: blank.list(entity), naming: new Naming(entity), expand };
    this.lists.set(name, reference);
    this.listenTo(reference.list, 'request error', this.redraw);
    this.listenTo(reference.list, 'update reset', () => reference.naming.learn(reference.list.models));
    void load(reference);
    return reference;
  }
}

/** The list keeps its failure, and the template shows it. */
const load = ({ list, naming, expand }: Reference) =>
  Promise.allSettled([list.fetch({ expand: [...new Set([...naming.expand, ...expand])] }, { suppressSpinner: true })]);
