/*
 * Draws one board and ties its parts to the application's bus. What happens in the parts arrives
 * as `childview:` events, which the constructor sends on to `vent`. A new column lives in `added`
 * while its name is typed, and that field decides whether the name field or the "+" is shown; once
 * named, the column goes out with `trigger:column:edit`. Apart from this, `grip` remembers the
 * pointer between mouse moves, so that dragging the background can scroll.
 */
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html } from 'lit-html';
import { TextField } from '../../controls';
import type { AnyList, AnyRecord } from '../../data';
import { CollectionView, icon, isFocusLost, LightboxRegion, View, type AnyView } from '../../views';
import { itemsOf, titleKeyOf, type OnBoard } from '../options';
import { passOn, rising } from './parts';

type Given = OnBoard & { model?: AnyRecord; collection: AnyList };

/** One board: its header, its columns, and the way to a further one. */
export class BoardView extends View<Given> {
  static override className = 'board-tile fills';
  /**
   * No event of the model or the collection is named here: the methods that change `added` ask for
   * the drawing themselves.
   */
  static override redrawOn = {};

  /** The column whose name is being typed. */
  private added?: AnyRecord;
  /** Where the pointer was, while it drags the background. */
  private grip?: { x: number; y: number };

  constructor(options: Given) {
    super(options);
    for (const event of rising) {
      // An event that a column calls `trigger:column:item:add` is `trigger:item:add` on the bus,
      // while `trigger:column:edit` keeps its name. The view that sent it is dropped, and the
      // other details follow unchanged.
      const onBus = event.replace('column:item', 'item');
      this.on(`childview:${event}`, (_part, ...details) => options.vent.trigger(onBus, ...details));
    }
  }

  override template() {
    const { vent, appOptions, model, collection } = this.options;
    const { ViewBoardHeader, ViewCategoryCollection, ViewCategory } = appOptions;
    return html`
      ${this.place('header', () => new ViewBoardHeader({ vent, appOptions, model }))}
      <div class="board-main-container" @mousedown=${this.takeGrip} @mousemove=${this.dragScroll}>
        ${this.place('columns', () => new ViewCategoryCollection({ vent, appOptions, collection, ViewCategory }))}
        ${
          this.added
            ? this.place(this.added, () => this.nameField(this.added!))
            : html`<button type="button" class="round veska-add-button" aria-label="Add a column" @click=${this.addColumn}>${icon(plus)}</button>`
        }
      </div>`;
  }

  /**
   * Without a view from the host the name is typed in place of the "+"; with one, the lightbox
   * asks and `added` stays empty. Both ways end in `adding`.
   */
  private addColumn() {
    const { vent, appOptions } = this.options;
    const model = new appOptions.ClassCategoryModel();
    if (!appOptions.ViewCategoryCreate) {
      this.added = model;
      this.render();
      return;
    }
    const view = new appOptions.ViewCategoryCreate({ ...nameSettings(model), vent, appOptions });
    // Not at once: the Enter that gave the name would go on to press "+", which gets the focus back.
    const close = () => setTimeout(LightboxRegion.close);
    LightboxRegion.show(this.adding(view, model, close), { label: 'New column' });
  }

  private nameField(model: AnyRecord) {
    const field = new TextField({
      ...nameSettings(model),
      label: '',
      placeholder: 'Column name',
      autoFocus: true,
      className: 'new-column',
    });
    const close = () => {
      // A blur and a given name both lead here, so one field may close twice. The second call must
      // do nothing, above all when a further column has been begun meanwhile.
      if (this.added !== model) return;
      this.added = undefined;
      this.redraw();
    };
    field.on('trigger:input:blur', close);
    // The same event first sets off the adding of the column, so its field is looked for a frame
    // later.
    field.on('trigger:coreTextFieldChange', () => requestAnimationFrame(() => this.focusLastColumn()));
    return this.adding(field, model, close);
  }

  /**
   * The column is in no collection yet, which is how `editCategory` tells a new one from a renamed
   * one.
   */
  private adding(view: AnyView, column: AnyRecord, close: () => void) {
    return view.on('trigger:coreTextFieldChange', () => {
      close();
      this.options.vent.trigger('trigger:column:edit', column);
    });
  }

  private focusLastColumn() {
    // Whoever has gone on to another field keeps the focus. The last match in the document belongs
    // to the last column.
    if (isFocusLost()) [...this.el.querySelectorAll<HTMLElement>('.add-item-text-field')].at(-1)?.focus();
  }

  private takeGrip({ buttons, target, clientX: x, clientY: y }: MouseEvent) {
    // A press on an item or in an input is meant for that element and must not scroll. Any press
    // that does not qualify also clears an earlier grip.
    const isOnBackground = !(target as Element).closest('.item-content-field, input');
    this.grip = this.options.appOptions.enableDragScroll && buttons === 1 && isOnBackground ? { x, y } : undefined;
  }

  private dragScroll({ buttons, currentTarget, clientX: x, clientY: y }: MouseEvent) {
    // The button may be let go outside the container, where this view hears nothing; the next move
    // without a button ends the drag.
    if (!buttons) this.grip = undefined;
    if (!this.grip) return;
    // The content follows the pointer: a move from x = 300 to x = 280 scrolls the columns by 20 to
    // the right. Up and down it is the window that scrolls. The new position then becomes the
    // grip, or the next move would count this distance again.
    (currentTarget as Element).scrollBy(this.grip.x - x, 0);
    window.scrollBy(0, this.grip.y - y);
    this.grip = { x, y };
  }
}

const nameSettings = (model: AnyRecord) => ({
  model,
  name: titleKeyOf(model),
  fieldId: 'BoardTileCategoryName',
  fieldClass: 'board-tile-category-name',
  clearButton: true,
});

/** The columns, side by side. */
export class CategoryCollection extends CollectionView<AnyRecord> {
  static override className = 'board-columns';

  constructor({ vent, appOptions, collection }: OnBoard & { collection: AnyList }) {
    super({
      collection,
      // `itemsOf` gives a column that came without items an empty list, so each column view has a
      // collection to listen to.
      childView: model => new appOptions.ViewCategory({ vent, appOptions, model, collection: itemsOf(model, appOptions) }),
    });
    passOn(this);
  }
}
