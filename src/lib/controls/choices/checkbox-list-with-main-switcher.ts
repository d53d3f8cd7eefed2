/*
 * Lets the user tick records of one list and keeps the ticked ones in a second list. Nothing else
 * stores the ticks: boxes and main switch are both worked out from the two lists at each drawing,
 * and presses on either go through `turn`, which changes only the second list.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyList, AnyRecord } from '../../data';
import { View } from '../../views';
import { attributes } from '../attributes';
import { tick } from './tick';

export interface CheckboxListWithMainSwitcherOptions {
  /** The records on offer. */
  collection: AnyList;
  /** Holds the ticked ones. */
  returnedCollection: AnyList;
  nameAttribute?: string;
  /** What stands by a record's box, where one attribute does not tell it from its neighbours. */
  textOf?(record: AnyRecord): string;
  labelName?: string;
  listClass?: string;
  itemClass?: string;
  readonly?: boolean;
}

/** A box for each record, and a switch above them that ticks all. */
export class CheckboxListWithMainSwitcher extends View<CheckboxListWithMainSwitcherOptions> {
  static override className = 'veska-checkbox-list-multi-attributes-with-main-switcher';

  constructor(options: CheckboxListWithMainSwitcherOptions) {
    super(options);
    // `turn` does not draw anything itself; the boxes follow because the list reports its change,
    // whoever made it.
    this.listenTo(options.returnedCollection, 'update reset', this.redraw);
  }

  isMainSwitcherSelected() {
    // `every` is true for an empty list, so without the length check the switch would be on with
    // nothing to tick.
    return this.collection.length > 0 && this.collection.models.every(record => this.tickedAs(record));
  }

  override template() {
    const { nameAttribute = 'name', textOf, labelName, listClass = '', itemClass, readonly } = this.options;
    const isAll = this.isMainSwitcherSelected();
    const boxes = this.collection.models.map(record =>
      tick({
        text: textOf?.(record) ?? String(record.get(nameAttribute) ?? ''),
        isOn: !!this.tickedAs(record),
        isLocked: readonly,
        given: attributes({ class: itemClass }),
        press: isOn => this.turn([record], isOn),
      }),
    );
    return html`<fieldset class="tick-list ${listClass}">
      <legend>${labelName}</legend>
      <div><label class="veska-check-box">
        <input type="checkbox" role="switch" class="veska-checkbox-list-multi-attributes-with-main-switcher-switcher-item-input"
          .checked=${live(isAll)} ?disabled=${readonly || !boxes.length} @change=${() => this.turn(this.collection.models, !isAll)}>Select All
      </label></div>
      ${boxes}
    </fieldset>`;
  }

  /** The ticked record may be another one with the same id. */
  private tickedAs(record: AnyRecord) {
    const { returnedCollection } = this.options;
    // Records without an id, such as new ones, can only be matched as the very same object.
    return record.id ? returnedCollection.get(record.id) : returnedCollection.models.find(ticked => ticked === record);
  }

  private turn(records: readonly AnyRecord[], isOn: boolean) {
    const { returnedCollection } = this.options;
    // With 2 of 1, 2 and 3 ticked, the main switch adds just 1 and 3. Removal passes the ticked
    // list's own records, which may be other objects than those on offer.
    if (isOn) returnedCollection.add(records.filter(record => !this.tickedAs(record)));
    else returnedCollection.remove(records.flatMap(record => this.tickedAs(record) ?? []));
  }
}
