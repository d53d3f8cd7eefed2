import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyRecord } from '../../data';
import { isSet } from './marks';
import { control, type ControlOf } from '../definition';

export interface SwitchOptions {
  /** The state at the start, whatever the record says. */
  value: unknown | (() => unknown);
  /** The text beside the switch. */
  text: string | ((options: { model?: AnyRecord; value: boolean }) => string);
  disabled: boolean | ((record: any) => unknown); // The screen knows its record.
}
interface Members {
  /** Once it has been turned, or the record has changed, `value` no longer counts. */
  turned?: boolean;
  toggleOn(): void;
  toggleOff(): void;
}
type Field = ControlOf<boolean, SwitchOptions, Members>;

/** On or off, kept as true or false. The record hears of it at once: screens save on its change. */
export const Switch = control<boolean, SwitchOptions, Members>('Switch', {
  className: 'veska-switch',
  label: 'own',
  writes: 'loudly',
  event: 'trigger:coreSwitchToggle',
  read: isSet,
  details: (_value, field) => [field.record],
  members: field => ({ toggleOn: () => turn(field, true), toggleOff: () => turn(field, false) }),
  follow: field => {
    field.turned = field.value;
  },
  isDisabled: ({ options: { disabled }, record }) => (typeof disabled === 'function' ? disabled(record) : disabled),

  draw(field) {
    const { text, placeholder } = field.options;
    const isOn = field.turned ?? stateAtStart(field);
    const beside = typeof text === 'function' ? text({ ...field.options, value: isOn }) : text;
    const press = () => {
      field.trigger('toggle');
      turn(field, !isOn);
    };
    field.el.classList.toggle('selected', isOn);
    return html`<span class="veska-check-box">
      <input type="checkbox" role="switch" ${field.attributes()} .checked=${live(isOn)} ?disabled=${field.isLocked} @change=${press}>
      ${field.label()}
      ${placeholder ? html`<span class="placeholder notes">${placeholder}</span>` : nothing}
      ${beside ? html`<span class="veska-switch-text notes">${beside}</span>` : nothing}
    </span>`;
  },
});

const stateAtStart = ({ options: { value }, value: held }: Field) =>
  value === undefined ? held : isSet(typeof value === 'function' ? value() : value);

function turn(field: Field, isOn: boolean) {
  const { record, name } = field;
  field.turned = isOn;
  field.trigger(isOn ? 'toggle:on' : 'toggle:off');
  if (!record || !name) field.write(isOn);
  else if (isSet(record.get(name)) === isOn) field.render();
  else field.change(isOn);
}
