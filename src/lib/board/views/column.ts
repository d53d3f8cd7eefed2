/*
 * Draws one column: its title with the number of items, a menu, a field for new items and the list
 * of items. Renaming, moving and adding are triggered on the view itself, to rise through the
 * views around it, while deletion first opens its dialog. Refusals of new items come the other
 * way, over `vent`, and put the words back into the field. `isRenaming` decides whether the title
 * or its input is shown; both stay in the document.
 */
import dots from '@tabler/icons/outline/dots.svg?raw';
import { html, noChange } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyList, AnyRecord } from '../../data';
import { holdWork, icon, isEnterInInput, isForInputMethod, LightboxRegion, View, type MenuItem } from '../../views';
import { canBeArchived, idOf, isArchived, moved, titleKeyOf, type OnBoard } from '../options';
import { menuButton, passOn } from './parts';

type Given = OnBoard & { model: AnyRecord; collection: AnyList };

/** One column (`model`) with its items (`collection`). */
export class CategoryView extends View<Given> {
  static override tag = 'section';
  static override className = 'column-content-block';
  /**
   * Items that come, go or are archived change the count in the header. Other changes of an item
   * do not redraw the column.
   */
  static override redrawOn = { model: 'change', collection: 'update reset change:is_active' };

  private isRenaming = false;

  constructor(options: Given) {
    super(options);
    passOn(this);
    // Words that have been typed but not entered count as work, spaces alone do not. The field is
    // looked up at each call, as there is none before the first drawing.
    holdWork(this.el, { isNeeded: () => !!this.el.querySelector<HTMLInputElement>('.add-item-text-field')?.value.trim() });
    this.listenTo(options.vent, 'trigger:board:render', this.redraw);
    // The event reaches every column on the bus, so each compares the model and only the one
    // concerned takes the text.
    this.listenTo(options.vent, 'trigger:item:add:refused', (column, text) => column === options.model && this.giveBack(text));
  }

  private get count() {
    // Where `is_active` of the column is null, nothing is left out. Otherwise, of five items with
    // two archived, 3 are counted, or 5 while archived ones are shown.
    const countsAll = !canBeArchived(this.model) || this.options.appOptions.showArchivedItems;
    return this.collection.models.filter(item => countsAll || !isArchived(item)).length;
  }

  override template() {
    const { vent, appOptions, model, collection } = this.options;
    const { count } = this;
    const title = model.text(titleKeyOf(model));
    const [titleLook, fieldLook] = this.isRenaming ? ['hidden', 'show'] : ['show', 'hidden'];
    // During renaming `noChange` keeps a redraw, such as one for an arriving item, from
    // overwriting what is being typed. Otherwise `live` compares the title with what the input
    // really holds, and so replaces text that was typed and given up.
    return html`
      <header>
        <h2 class="category-display-name ${titleLook}">${title}</h2>
        <span class="js-category-collection-count ${titleLook}">${count ? `(${count})` : ''}</span>
        <input class="rename-text-field ${fieldLook}" id="rename-text-field-${idOf(model)}" aria-label="Column name" .value=${this.isRenaming ? noChange : live(title)}
          @keydown=${this.pressInName} @blur=${this.rename}>
        ${menuButton({
          id: `CategoryManagementDropDown-${idOf(model)}`,
          className: 'round',
          content: icon(dots),
          label: `Menu of ${title}`,
          entries: () => this.entries(),
        })}
        <input class="add-item-text-field" placeholder="Type here and press enter to add items" aria-label="Add an item to ${title}"
          enterkeyhint="done" @keydown=${this.addItem}>
      </header>
      ${this.place('items', () => new appOptions.ViewCategoryItemCollection({ vent, appOptions, model, collection, categoryView: this }))}`;
  }

  private entries(): MenuItem[] {
    const ids = this.options.appOptions.categoryCollection.models.map(idOf);
    const id = idOf(this.model);
    const move = (label: string, step: number) => {
      // The event carries the whole new order, not the step. With the ids 7, 8 and 9, moving 8 to
      // the right gives 7, 9, 8; moving 7 to the left asks for place -1, where `moved` returns
      // nothing and the entry is left out.
      const order = moved(ids, id, ids.indexOf(id) + step);
      return order ? [{ label, callback: () => this.trigger('trigger:column:moved', order, this.model) }] : [];
    };
    return [
      { label: 'Rename', callback: () => this.beginRename() },
      ...move('Move Left', -1),
      ...move('Move Right', 1),
      { label: 'Delete', callback: () => this.askToDelete() },
    ];
  }

  private beginRename() {
    this.isRenaming = true;
    // Draws first, so that the input is shown by the time it is to take the focus.
    const field = this.render().el.querySelector<HTMLInputElement>('.rename-text-field')!;
    field.focus();
    field.select();
  }

  /** Both keys leave the field, which is what takes the name. */
  private pressInName(event: KeyboardEvent) {
    // An Enter that belongs to an input method confirms characters and does not end the name.
    if (isForInputMethod(event) || !['Enter', 'Escape'].includes(event.key)) return;
    event.preventDefault(); // Or the same Enter would press the button that takes the focus.
    // With the stored title back in the input, the blur that follows finds no difference, and
    // `rename` sends nothing.
    if (event.key === 'Escape') (event.target as HTMLInputElement).value = this.model.text(titleKeyOf(this.model));
    this.el.querySelector<HTMLElement>('header .round')!.focus();
  }

  private rename({ target }: Event) {
    const key = titleKeyOf(this.model);
    // Must be read before the redraw, which puts the stored title back into the input.
    const title = (target as HTMLInputElement).value.trim();
    this.isRenaming = false;
    this.redraw();
    if (title !== this.model.text(key)) this.trigger('trigger:column:edit', this.model.set({ [key]: title }));
  }

  private addItem(event: KeyboardEvent) {
    if (!isEnterInInput(event)) return;
    const field = event.target as HTMLInputElement;
    // Growth of the list is the sign that the item was accepted. This relies on the item being
    // added before `trigger` returns, as `BoardContent.addItem` does ahead of any waiting; after a
    // failed validation the length is the same and the text stays for correction.
    const { length } = this.collection;
    this.trigger('trigger:column:item:add', this.model, field.value.trim());
    if (this.collection.length > length) field.value = '';
  }

  /** The refused item has left the column. Its title is not to be typed again. */
  private giveBack(title: string) {
    const field = this.el.querySelector<HTMLInputElement>('.add-item-text-field')!;
    // The next item may be half typed by now, so the refused title goes behind it: "milk" in the
    // field and "bread" refused give "milk bread". An empty field is filtered out and leaves no
    // space in front.
    field.value = [field.value, title].filter(Boolean).join(' ');
  }

  private askToDelete() {
    const { vent, appOptions, model, collection } = this.options;
    LightboxRegion.show(new appOptions.ViewCategoryDelete({ vent, appOptions, model, collection }), {
      label: 'Delete column',
      width: '100%',
      maxWidth: 'max(40vw, 26rem)',
      maxHeight: 'max(40dvh, 24rem)',
    });
  }
}
