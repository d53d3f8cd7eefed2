import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import { labelOf, relationOf, textOf, type Field, type Kind } from '../../entity';
import { aOrAn } from '../../text';
import { ComingView, type AnyView } from '../../views';
import { controlNamed, type ControlMaker, type NamedControl } from '../by-name';
import { fetchChoices } from '../choices/fetch-choices';
import type { ControlOptions } from '../definition';

/** How one field is edited. All but `control` goes to the control as its options. */
export interface FieldSettings extends ControlOptions {
  /** Unless given, what the field's definition names, else what suits its kind. */
  control?: NamedControl | ControlMaker;
  [option: string]: unknown;
}

const usual: { [K in Kind]?: string } = {
  richText: 'TextArea',
  flag: 'CheckBox',
  choice: 'ComboBox',
  one: 'ComboBox',
  many: 'PepperBox',
  date: 'DatePicker',
  datetime: 'DateTimePicker',
  time: 'TimePicker',
};

const offersRecords = ['ComboBox', 'PepperBox', 'CheckBoxes', 'RadioButtonGroup', 'SelectBox'];

export function controlOf(field: Field | undefined, { control }: FieldSettings) {
  return control ?? (field?.control || (field && usual[field.kind]) || 'TextField');
}

/** The control for one field of a record, to be placed anywhere. A relation that is given no `options` fetches them. */
export function fieldView(model: AnyRecord | undefined, name: string, settings: FieldSettings = {}): AnyView {
  const field = model?.entity.fields[name];
  const control = controlOf(field, settings);
  const relation = model && relationOf(model.entity, name);
  const options: FieldSettings = {
    model,
    name,
    ...(control === 'ComboBox' && model && invitation(model, name, settings)),
    ...(field?.kind === 'richText' && { wysiwyg: true }),
    ...(field?.inSeconds && { fieldType: 'text', displayValue: (value: string) => textOf(field, value) }),
    ...field?.controlOptions,
    ...settings,
  };
  if (relation && offersRecords.includes(control as string)) options.options ??= fetchChoices(relation.field.to);
  const found = typeof control === 'string' ? controlNamed(control) : { Control: control };
  if ('Control' in found) return new found.Control(options);
  return new ComingView({
    load: () => found.load().then(Control => () => new Control(options)),
    waiting: html`<i class="coming-control ${control as string}" tabindex="-1"></i>`,
  });
}

/** Without a leading entry a list would show its first choice although nothing is stored. */
function invitation({ entity }: AnyRecord, name: string, { label }: FieldSettings) {
  const noun = (typeof label === 'string' && label) || labelOf(entity, name);
  return { empty: `Select ${aOrAn(noun)}` };
}
