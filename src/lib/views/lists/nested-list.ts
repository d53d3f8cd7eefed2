import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { AnyList, type AnyRecord } from '../../data';
import { relationOf } from '../../entity';
import { View } from '../view';
import { buildView, type ViewSource } from '../view-source';

export interface NestedOptions {
  model: AnyRecord;
  /** The field that names an entry. */
  keyName: string;
  /** The relation, or any other key, that holds the list of an entry's children. */
  childrenKeyName: string;
  childView?: ViewSource<[options: NestedOptions]>;
}

/** One entry of a tree, with all that is under it. A press on any entry raises "trigger:nestedItemClicked" with its record. */
export class NestedCollectionItemView extends View<NestedOptions> {
  static override tag = 'li';
  static override className = 'veska-nested-view';

  constructor(options: NestedOptions) {
    super(options);
    if (this.children) this.listenTo(this.children, 'update reset', this.redraw);
    this.on('childview:trigger:nestedItemClicked', (_child, record) => this.trigger('trigger:nestedItemClicked', record));
  }

  private get children() {
    const { model, childrenKeyName } = this.options;
    const key = childrenKeyName.replace(/^_/, '');
    const held = relationOf(model.entity, key) ? model.related(key) : model.get(childrenKeyName);
    return held instanceof AnyList ? held : undefined;
  }

  /** The top of a tree may stand alone, where an item of a list would be announced without its list. */
  override onShow() {
    if (!this.el.parentElement?.matches('ul, ol')) this.el.role = 'none';
  }

  override template(): unknown {
    const { model, keyName, childView = NestedCollectionItemView } = this.options;
    const children = this.children?.models ?? [];
    const entry = (child: AnyRecord) => this.place(child, () => buildView(childView, { ...this.options, model: child }));
    return html`
      <a href="#" class="veska-nested-view-item" @click=${this.press}>${model.text(keyName)}</a>
      ${children.length ? html`<ul>${repeat(children, child => child, entry)}</ul>` : nothing}`;
  }

  private press(event: Event) {
    event.preventDefault();
    this.trigger('trigger:nestedItemClicked', this.model);
  }
}
