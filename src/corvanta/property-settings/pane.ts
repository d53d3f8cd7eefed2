import { html } from 'lit-html';
import { Form, type Control } from '../../lib/controls';
import type { AnyRecord, Settable } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { busy, confirm, showMessage, touch, View, whileSaving } from '../../lib/views';
import type { Property } from '../places';
import type { Edited, EditedProperty } from './settings';

interface PaneOptions<R extends AnyRecord> {
  edited: Edited<R>;
  content(form: Form<R>): unknown;
  /** The message after a save. */
  saved: string;
  /** In place of the record's plain save. */
  save?(): Promise<unknown>;
  /** Runs when the fields are first drawn, without a control, and after each change with the one that made it. */
  follow?(draft: R, control?: Control): void;
  /** The fields that a button sets, for Cancel to put back with those that have a control. */
  setByButton?: readonly string[];
}

/** One tab of the settings: fields above, Save and Cancel below. Cancel puts back what was last stored of its own fields. */
export class Pane<R extends AnyRecord> extends View<PaneOptions<R>> {
  private round = 0;

  override template() {
    return html`${this.place(this.round, () => this.makeForm())}`;
  }

  private makeForm() {
    const { edited, content, saved, save = () => edited.save(), follow, setByButton = [] } = this.options;
    const form: Form<R> = new Form<R>({
      model: edited.draft,
      content: shown => html`<div class="pane fills">${content(shown)}</div>`,
      save,
      // What was entered is kept by the settings, which ask when they go themselves. What a control refused stands only here.
      lossQuestion: { isNeeded: () => form.controls.some(({ isHeldBack }) => isHeldBack) },
    });
    edited.draft = form.draft;
    form.listenTo(form.draft, 'change', () => touch(form.el));
    follow?.(form.draft);
    return form
      .on('trigger:formChange', control => follow?.(form.draft, control))
      .on('trigger:formSubmit', () => showMessage('success', saved))
      .on('trigger:formCancel', () => this.startAgain([...form.controls.map(({ name }) => name), ...setByButton]));
  }

  private startAgain(names: readonly string[]) {
    this.options.edited.revert(names);
    this.round++;
    this.render();
    this.el.querySelector<HTMLElement>('.veska-cancel-button')?.focus();
  }
}

export const statusLine = (label: string, isOn: unknown, button: unknown) =>
  html`<div class="status-line"><p>${label} <b class=${isOn ? 'enabled' : ''}>${isOn ? 'Enabled' : 'Disabled'}</b></p>${button}</div>`;

interface Flag {
  name: 'show_starrez_section' | 'cyclical_welfare_check_enabled';
  /** The flag's name in the question. */
  what: string;
  saved?: string;
  /** What the flag needs to have an effect: where it is empty, it gets these values as the flag is turned on. */
  startsWith?: Settable<'Corvanta.Property'>;
}

/** Turns a flag of the property after a question, and saves at once. After a failure the flag is as it was. */
export function flagButton(property: EditedProperty, form: Form<Property>, { name, what, saved, startsWith = {} }: Flag) {
  const isOn = !!form.draft.get(name);
  async function turn() {
    if (!(await confirm(`Are you sure you want to ${isOn ? 'disable' : 'enable'} ${what} for ${form.draft.text('name')}?`))) return;
    const { attributes }: { attributes: Row } = form.draft;
    const missing = Object.entries(startsWith).filter(([key]) => !attributes[key]);
    await whileSaving(form.el, property.save(isOn ? { [name]: 0 } : { ...Object.fromEntries(missing), [name]: 1 }));
    form.render();
    if (saved) showMessage('success', saved);
  }
  return html`<button type="button" class="button small secondary" @click=${(event: Event) => busy(event, turn)}>${isOn ? 'Disable' : 'Enable'}</button>`;
}
