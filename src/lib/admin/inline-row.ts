/*
 * Draws the cells for one record inside an inline table, and the search field that picks the
 * record it is tied to. `InlineTable` makes one such row for each record it keeps and one for the
 * record still being typed, and `isKept` tells them apart. Settings from `formFieldsOf` pass
 * through `cell` to `fieldView`, while a picked relation goes through `picker` to `Picker`. Both
 * write into the same `record`, which the table later validates and adds.
 */
import { html } from 'lit-html';
import { AutoCompleteViewBase, control, fieldIdOf, fieldView, type ControlOf, type FormField } from '../controls';
import { AnyRecord, type AnyList } from '../data';
import { labelOf, relationOf, type Entity } from '../entity';
import { aOrAn, isSameText, itemNamed } from '../text';
import { View } from '../views';
import { formFieldsOf, type FormContext } from './form-fields';
import { fieldClassOf } from './texts';

interface RowOptions extends FormContext {
  record: AnyRecord;
  keys: readonly string[];
  cellSettings?: { readonly [key: string]: FormField };
  /**
   * The key of the relation that is picked by name. When it is set, `template` leaves every
   * relation out of `keys`, so the picked one is not drawn a second time as an ordinary cell.
   */
  pick?: string;
  /** Whether the row has been added; false for the row that makes a new one. */
  isKept: boolean;
  readonly: boolean;
}

/** The controls of one record in an inline table. */
export class InlineRow extends View<RowOptions> {
  static override className = 'inline-cells';

  override template() {
    const { record, keys, pick, readonly } = this.options;
    const { entity } = record;
    // A read-only row about a person ends here, as plain text without controls, even if `pick` is
    // set.
    if (readonly && entity.isMemberBacked) return html`<p>${personOf(record)}</p>`;
    const fields = Object.entries(
      formFieldsOf(
        entity,
        keys.filter(key => !pick || !relationOf(entity, key)),
        { ...this.options, recordId: record.id },
      ),
    );
    // Without `pick` the first entry is undefined, which lit-html draws as nothing. A field's own
    // `view` goes before the standard cell.
    return [
      pick && this.place('picked', () => this.picker(pick)),
      fields.map(([key, settings]) =>
        this.place(key, () => settings.view?.(record, entity.prefix + record.cid) ?? this.cell(key, settings)),
      ),
    ];
  }

  /**
   * Later entries win: `cellSettings` lie over the form's settings, and `readonly`, the class and
   * the id over both. A `fieldId` from `cellSettings` therefore counts only by way of `idOf`.
   */
  private cell(key: string, settings: FormField) {
    const { record, isKept, readonly } = this.options;
    const { entity } = record;
    const own = this.options.cellSettings?.[key];
    return fieldView(record, key, {
      ...settings,
      ...own,
      readonly,
      className: fieldClassOf(entity, 'table', key),
      fieldId: this.idOf(key),
      placeholder: settings.placeholder ?? labelOf(entity, key),
      tooltip: isKept ? '' : (own?.tooltip ?? settings.tooltip), // Once is enough.
    });
  }

  /**
   * Locked once the row is kept: the table looks for a second record with the same pick only while
   * adding, so a later change would slip past that.
   */
  private picker(name: string) {
    const { record: model, references, isKept } = this.options;
    const choices = references.of(relationOf(model.entity, name)!.field.to);
    const tooltip = `The ${labelOf(model.entity, name)} for your ${model.entity.label}`;
    return new Picker({ model, name, fieldId: this.idOf(name), readonly: isKept, tooltip, ...choices });
  }

  /**
   * Kept rows of one kind would share their ids, so each ends in its record's `cid`. The row for a
   * new record is the only one of its sort in the table and goes without.
   */
  private idOf(key: string) {
    const { record, cellSettings, isKept } = this.options;
    return (cellSettings?.[key]?.fieldId ?? fieldIdOf(record.entity.prefix, key)) + (isKept ? record.cid : '');
  }
}

export const pleaseSelect = (entity: Entity, key: string) => `Please select ${aOrAn(labelOf(entity, key))}`;

interface PickerOptions {
  options: AnyList;
  optionField(record: AnyRecord): string;
}

/** Picks one record of a list by its name. */
const Picker = control<unknown, PickerOptions, { search: AutoCompleteViewBase }>('Picker', {
  write: (record, { name }) => ({ [`_${name}`]: record }),

  members: field => ({
    search: new AutoCompleteViewBase({
      collection: field.options.options!,
      fieldId: field.id,
      labelOf: field.options.optionField,
      minKeywordLength: 0,
      wait: 0,
      // `change` leads to `write`, which stores the whole record under the underscored key, where
      // `pickedName` finds it through `related`.
      onSelect: chosen => field.change(chosen),
    }),
  }),

  /** Nobody expects Save to drop a name because it was not pressed in the list. */
  commit(field) {
    const { search, record, name, options } = field;
    const typed = search.text.trim();
    // An emptied text is no error here and leaves the earlier pick in place. That a pick is
    // missing altogether is told by the check `InlineTable` puts on its new record.
    if (field.isLocked || !typed || isSameText(typed, pickedName(field))) return field.showError();
    const meant = itemNamed(typed, options.options!.models, options.optionField!);
    if (meant) search.select(meant);
    else field.showError(pleaseSelect(record!.entity, name));
  },

  draw(field) {
    if (field.isLocked) return html`<span class="veska-input"><input ${field.attributes()} readonly .value=${pickedName(field)}></span>`;
    return field.place('search', () => field.search);
  },
});

/**
 * Uses the same `optionField` as the suggestions, so that `commit` compares the typed text with
 * the name a person saw in the list. Where no related record is at hand, the record's own text for
 * the field has to do.
 */
function pickedName({ record, name, options }: ControlOf<unknown, PickerOptions>) {
  const picked = record!.related(name);
  return picked instanceof AnyRecord ? options.optionField!(picked) : record!.text(name);
}

function personOf(record: AnyRecord) {
  const member = record.related('member_id') as AnyRecord | null;
  if (!member) return html`<b>${record.displayText}</b>`; // A server need not bring the members of a list's people.
  return html`<b>${member.text('firstname')} ${member.text('lastname')}</b> <span class="quiet">${member.text('email')}</span>`;
}
