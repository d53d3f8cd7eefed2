import { html, nothing } from 'lit-html';
import { blank, type AnyList } from '../data';
import { entityOf, pluralOf, type EntityName } from '../entity';
import { failureText, View } from '../views';
import { Naming } from './naming';

interface Reference {
  list: AnyList;
  naming: Naming;
}

/** The lists that the choices of one screen come from, each asked for once and side by side. It draws those that failed. */
export class References extends View {
  private readonly lists = new Map<EntityName, Reference>();

  /** Settings for a control that offers these records. `expand`: what the screen needs of them beside their names. */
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
      <button type="button" class="button small secondary" @click=${() => failed.map(retry)}>Try again</button>
    </div>`;
  }

  override onDestroy() {
    for (const { list } of this.lists.values()) list.destruct();
  }

  private open(name: EntityName, expand: readonly string[]) {
    const naming = new Naming(entityOf(name));
    const list = blank.list(entityOf(name));
    void list.refresh({ expand: [...new Set([...naming.expand, ...expand])] }, { suppressSpinner: true });
    this.lists.set(name, { list, naming });
    this.listenTo(list, 'request sync error', this.redraw);
    this.listenTo(list, 'update reset', () => naming.learn(list.models));
    return { list, naming };
  }
}

const retry = ({ list }: Reference) => list.refresh(undefined, { suppressSpinner: true });
