/*
 * Shows tabs, trails, trees, progress displays, tables and sortable lists, mostly on small records
 * made in place. Helpers wrap plain values into a record or a list, and a paragraph into a
 * function that builds its view. Two small classes make a pair of lists between which items can be
 * dragged. Other lists take their people from a shared source of sample data.
 */
import grip from '@tabler/icons/outline/grip-vertical.svg?raw';
import { html } from 'lit-html';
import { draft, listOf, recordOf, type AnyList, type AnyRecord } from '../../lib/data';
import type { Row } from '../../lib/entity';
import {
  AssociationsLayout,
  Breadcrumbs,
  confirm,
  HtmlView,
  icon,
  LinksList,
  NestedCollectionItemView,
  Order,
  ProgressBar,
  ProgressCircle,
  SortableCompositeView,
  TableView,
  Tabs,
  TwirlDownListView,
  View,
} from '../../lib/views';
import { group } from '../example';
import { pagedPeople, people } from '../people';

/**
 * Returns a function, not a view, so a tab can build its content when it needs it. Where a view is
 * wanted at once, the result has to be called again.
 */
const text = (words: string) => () => new HtmlView({ html: html`<p>${words}</p>` });
/**
 * The draft declares no fields and the values are set afterwards, so it can carry anything a view
 * reads, such as progress or parts. The result of set is what the views receive.
 */
const values = (given: Row) => draft('Example', { fields: {} }).set(given);
/**
 * The entity name is only a carrier here: the rows hold whatever the example needs, such as sku
 * and quantity for an order. They are passed as if they came from the server.
 */
const named = (...rows: object[]) => listOf('Core.Country', rows, { fromServer: true });

/**
 * Shows a name behind a grip button. The data-handle attribute marks the part to drag by, and the
 * label includes the name because the icon alone says nothing to a screen reader.
 */
class Draggable extends View<{ model: AnyRecord }> {
  override template() {
    const name = this.model.text('firstname');
    return html`<span class="with-icon"><button type="button" class="round" data-handle aria-label="Move ${name}">${icon(grip)}</button>${name}</span>`;
  }
}

/**
 * Builds both lists once, as the view is created, so a new rendering keeps them and the order that
 * dragging has given them. The same connectWith value on both is what links them; with different
 * values they would be separate lists.
 */
export class Teams extends View<{ left: AnyList; right: AnyList }> {
  static override className = 'row';

  /**
   * The order of this array is the order on the page: left first, then right.
   */
  readonly lists = [this.options.left, this.options.right].map(
    collection =>
      new SortableCompositeView({
        collection,
        childView: model => new Draggable({ model }),
        connectWith: 'teams',
        selectable: true,
        className: 'columns small-6 card',
      }),
  );

  override template() {
    // Each list is its own key for place, which keeps the two apart without invented names.
    return this.lists.map(list => this.place(list, () => list));
  }
}

export const tabs = group({
  title: 'Tabs',
  note: 'Tabs, AssociationsLayout',
  examples: {
    'one asks first': () =>
      new Tabs({
        tabs: [
          { name: 'Residents', view: text('Everybody who lives here.') },
          { name: 'Registration', view: text('Those who were invited.') },
          { name: 'Import', view: text('A file from the booking system.') },
        ],
        // The second argument decides. Any tab but Import gives true at once, without a dialog;
        // for Import the outcome is whatever confirm returns, so the change has to wait for the
        // answer.
        beforeTabChange: (_, tab) => tab.name !== 'Import' || confirm('What you have typed will be lost.', { title: 'Leave this tab?' }),
      }),
    'related records': () =>
      new AssociationsLayout({
        model: recordOf('Core.User', {
          _groups: [
            { id: 1, name: 'Residents' },
            { id: 2, name: 'Floor reps' },
          ],
          _member_id: people(1).at(0),
        }),
        associations: { groups: { name: 'Groups', link: true }, member_id: { name: 'Member' } },
      }),
  },
});

/**
 * The tree nests lists inside records, and childrenKeyName has to name the key that holds them.
 * Harbour has two parts, of which Wattle House has one of its own and Banksia Court has none, so
 * branches and leaves both appear.
 */
export const ways = group({
  title: 'Ways',
  note: 'Breadcrumbs, LinksList, NestedCollectionItemView',
  examples: {
    breadcrumbs: () =>
      new Breadcrumbs({ crumbs: [{ label: 'Basket' }, { label: 'Address' }, { label: 'Payment' }], current: 1, unavailable: 2 }),
    links: () =>
      new LinksList({
        links: [
          { name: 'For developers', isSubTitle: true },
          { name: 'Gallery', baseRoute: 'gallery' },
          { name: 'Outbox', baseRoute: 'outbox' },
        ],
      }),
    tree: () =>
      new NestedCollectionItemView({
        model: values({
          name: 'Harbour',
          parts: named({ name: 'Wattle House', parts: named({ name: 'North Wing' }) }, { name: 'Banksia Court' }),
        }),
        keyName: 'name',
        childrenKeyName: 'parts',
      }),
  },
});

export const progress = group({
  title: 'Progress',
  note: 'ProgressBar, ProgressCircle',
  examples: {
    // Progress is a fraction of one, not a percentage: 0.62 stands for 62 percent.
    bar: () => new ProgressBar({ value: 0.62 }),
    'in the brand': () => new ProgressBar({ value: 0.3, caption: 'Uploading', inlineStyle: false }),
    // The circle reads its value from the record's progress, whereas the bar above takes a value
    // directly. The example after this one passes no record at all.
    circle: () => new ProgressCircle({ model: values({ progress: 0.7 }), caption: 'Induction' }),
    'not begun': () => new ProgressCircle({ caption: 'Fire drill' }),
  },
});

export const tables = group({
  title: 'Tables and short lists',
  note: 'TableView, PaginationView, Order, SortableCompositeView, TwirlDownListView',
  isWide: true,
  examples: {
    paged: () =>
      new TableView({
        collection: pagedPeople(32, { pageSize: 4 }),
        columns: {
          Name: 'lastname',
          Email: 'email',
          Active: 'active',
          // A column can be a function that renders its cell instead of the name of an attribute.
          _edit: () => html`<button type="button" class="button small quiet">Edit</button>`,
        },
      }),
    // The amounts are given, not computed here, so they have to be kept in step by hand: 2 × 15 is
    // 30, plus 12.5 makes 42.5, and 4 for postage brings the total to 46.5.
    order: () =>
      new Order({
        model: values({ discount: 0, total_less_postage: 42.5, postage: 4, total: 46.5 }),
        collection: named(
          { sku: 'FILM', quantity: 2, name: 'Rooftop film night', item_price: 15, discount_subtotal: 0, total: 30 },
          { sku: 'TOTE', quantity: 1, name: 'Tote bag <large>', item_price: 12.5, discount_subtotal: 0, total: 12.5 },
        ),
      }),
    // The right list starts empty, which shows that an item can also be dropped where there is
    // none yet.
    dragging: () => new Teams({ left: people(4), right: people(0) }),
    'details under a row': () =>
      new TwirlDownListView({
        collection: people(9),
        // The second pair of brackets calls the function that text returns, because childView has
        // to give back a view.
        childView: person => text(person.text('firstname'))(),
        // Returns a plain string, while the row itself is a view.
        detailsPanel: person => `Write to ${person.text('email')}.`,
      }),
  },
});
