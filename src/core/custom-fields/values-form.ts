import { html } from 'lit-html';
import { fieldIdOf, Form, type FormField } from '../../lib/controls';
import { recordOf, type AnyRecord } from '../../lib/data';
import { compareIds, isEmpty, isOn, isSame, type Row } from '../../lib/entity';
import { tableName } from '../../lib/text';
import { emptyState, showMessage, tabStrip, View } from '../../lib/views';

interface ValuesOptions {
  /** A stored record of any kind. */
  model: AnyRecord;
  /** What it is called in "The … has been saved." */
  name: string;
  /** Called after Save and after Cancel. */
  leave(): void;
}

const params = { expand: ['data_sets', 'data_submissions'] };

/** Reads the custom fields of a record, and returns the form of their values: the screen of a host's route "custom_fields_data". */
export async function showEditCustomFieldsData(options: ValuesOptions) {
  await options.model.fetch({ params });
  return new ValuesForm(options);
}

const controls = new Map<string, FormField>([
  ['string', { control: 'TextField', fieldType: 'text' }],
  ['numeric', { control: 'TextField', fieldType: 'number' }],
  ['boolean', { control: 'CheckBox' }],
]);

/** One data set with the values that are being entered for it. The host's record gets them at Save, not before. */
class Panel {
  readonly id;
  readonly entries;

  constructor(
    host: Row,
    readonly set: Row,
  ) {
    this.id = `dataSet${set.id}`;
    const stored = this.submissionIn(host);
    this.entries = rowsIn(set, 'data_fields').map(field => this.entryFor(field, stored));
  }

  submissionIn(host: Row) {
    return rowsIn(host, 'data_submissions').find(({ data_set_id }) => compareIds(data_set_id, this.set.id));
  }

  /** The submission as the host has it, or a new one of `holder`, with the values that were entered here. */
  filledIn(host: Row, holder: Row): Row {
    const stored = this.submissionIn(host);
    const rows = rowsIn(stored, 'data_submission_datas');
    const asked = this.entries.map(({ field, value, before }) => {
      const row = valueRowOf(stored, field) ?? { data_field_id: field.id };
      const { data } = value.attributes;
      return isSame(data, before) ? row : { ...row, data };
    });
    // Values that no field of the set asks for any more go back as they came.
    return {
      ...(stored ?? holder),
      data_set_id: this.set.id,
      _data_submission_datas: [...rows.filter(row => !asked.some(one => one.id === row.id)), ...asked],
    };
  }

  private entryFor(field: Row, submission?: Row) {
    const before = valueRowOf(submission, field)?.data;
    const value = recordOf('Core.DataSubmissionData', { data: before });
    const settings = controls.get(field.field_type);
    if (settings && isOn(field.required)) value.checks = ({ data }) => (isEmpty(data) ? { data: `${field.name} is required` } : undefined);
    return { field, value, settings, before };
  }
}

const valueRowOf = (submission: Row | undefined, field: Row) =>
  rowsIn(submission, 'data_submission_datas').find(({ data_field_id }) => compareIds(data_field_id, field.id));

const rowsIn = (row: Row | undefined, key: string): Row[] => row?.[`_${key}`] ?? [];

/** A tab for each data set, and on it a control for each field. */
class ValuesForm extends View<ValuesOptions> {
  static override className = 'stack';
  static override redrawOn = {};

  /** A set without fields would be an empty tab: somebody has begun it and left. */
  private readonly panels = rowsIn(this.model.attributes, 'data_sets')
    .filter(set => rowsIn(set, 'data_fields').length)
    .map(set => new Panel(this.model.attributes, set));
  private active = this.panels[0];
  private readonly form = new Form({
    formClass: 'card',
    saveLabel: this.active ? 'Save Custom Fields' : false,
    content: form =>
      this.active ? this.panels.map(panel => this.panel(form, panel)) : emptyState({ text: 'There are no custom fields.' }),
    beforeSubmit: () => this.check(),
    reveal: ({ el }) => this.open(this.panels.find(({ id }) => el.closest(`#${id}`))!),
    save: () => this.editModel(),
  }).whenDone(() => this.options.leave());

  override template() {
    return html`
      <h1>${this.model.displayText}</h1>
      ${this.active && tabStrip({ tabs: this.panels, active: this.active, label: ({ set }) => set.name, choose: panel => this.open(panel) })}
      ${this.place('form', () => this.form)}`;
  }

  private panel(form: Form, panel: Panel) {
    const fields = panel.entries.flatMap(({ field, value, settings }) => {
      if (!settings) return [];
      const own = { fieldId: this.idOf(field), label: field.name, tooltip: field.name, required: isOn(field.required) };
      return html`<div class="columns medium-6">${form.field('data', { ...settings, ...own }, value)}</div>`;
    });
    return html`<div id=${panel.id} role="tabpanel" aria-label=${panel.set.name} ?hidden=${panel !== this.active}>
      <div class="row form-fields">${fields}</div>
    </div>`;
  }

  /** Of fields that share a name, all but the first have their id added. */
  private idOf(field: Row) {
    const stem = ({ name }: Row) => fieldIdOf(this.model.entity.prefix, tableName(name ?? ''));
    const first = this.panels.flatMap(({ entries }) => entries).find(entry => stem(entry.field) === stem(field))!;
    return stem(field) + (first.field === field ? '' : field.id);
  }

  /** Each value tells its own control what is wrong, and the form stops there. */
  private check() {
    for (const { value } of this.panels.flatMap(({ entries }) => entries)) value.validate(['data_submission_id']);
    return true;
  }

  private async editModel() {
    const { model, name } = this.options;
    const holder = { foreign_id: model.id, foreign_type: `${model.entity.featureName}.${model.entity.prefix}` };
    // A submission takes the place of the stored one, and colleagues may have filled in other fields since.
    const latest = await model.another({ id: model.id }).fetch({ params });
    const own = this.panels.map(panel => panel.submissionIn(latest.attributes));
    const others = rowsIn(latest.attributes, 'data_submissions').filter(one => !own.includes(one));
    const _data_submissions = [...others, ...this.panels.map(panel => panel.filledIn(latest.attributes, holder))];
    model.take(await latest.save({ _data_submissions }, { params, overLatest: false }));
    showMessage('success', `The ${name} has been saved.`);
  }

  private open(panel: Panel) {
    this.active = panel;
    this.form.render();
    this.render();
  }
}
