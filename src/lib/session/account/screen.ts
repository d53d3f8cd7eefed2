import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { CheckBox, fieldIdOf, focusRefused, settle, TextField } from '../../controls';
import { vent, type AnyRecord, type Emitter } from '../../data';
import { busy, holdWork, settleWork, View } from '../../views';
import { stored } from '../storage';
import './account.css';

type FieldOptions = NonNullable<ConstructorParameters<typeof TextField>[0]>;

/** A small form over one record. It only says what was pressed; its extension does the work. */
export abstract class AccountScreen<Options extends object = {}> extends View<Options & { model: AnyRecord }> {
  static override redrawOn = {};

  /** The id of the form, and the beginning of the ids of its fields. */
  abstract readonly formId: string;

  constructor(options: Options & { model: AnyRecord }) {
    super(options);
    this.listenTo(vent, 'trigger:site:settings', this.redraw); // Only they say whether one can register here, and on what terms.
  }

  get record(): AnyRecord {
    return this.options.model;
  }

  /** For templates. Label and placeholder say the same unless told otherwise. */
  field(name: string, label: string, options: FieldOptions = {}) {
    const fieldId = fieldIdOf(this.formId, name);
    return this.place(
      name,
      () => new TextField({ model: this.record, name, fieldId, label, placeholder: label, required: false, maxlength: 255, ...options }),
    );
  }

  emailField(label = 'Email', options?: FieldOptions) {
    return this.field('email', label, { fieldType: 'email', autocomplete: 'username', ...options });
  }

  newPasswordField(name: string, label: string) {
    return this.field(name, label, { fieldType: 'password', autocomplete: 'new-password' });
  }

  siteField() {
    if (!config.isSaas) return nothing;
    if (this.record.get('site') === null) this.record.set({ site: stored('site') }, { silent: true });
    return this.field('site', 'Site', { autocomplete: 'on' });
  }

  /** Without terms to read there is no box. With them, a box that was never touched counts as a no. */
  termsBox(address: string | undefined, fieldId: string) {
    if (!address) return nothing;
    return this.place(
      'terms',
      () =>
        new CheckBox({
          model: this.record.set({ tc_checked: this.record.get('tc_checked') ?? 0 }),
          name: 'tc_checked',
          fieldId,
          inputFirst: true,
          label: html`I agree to the <a href=${address} target="_blank" rel="noopener">Terms and Conditions</a>`,
        }),
    );
  }

  /** For a registration: what is typed is asked about before it goes, until the account is stored. */
  protected holdUntilStored() {
    holdWork(this.el);
    this.listenTo(this.record, 'sync', () => settleWork(this.el));
  }

  /** Raises the event with the record and the button that is to look busy meanwhile. */
  async submit(event: Event | undefined, name: string) {
    event?.preventDefault();
    const pressed = event instanceof SubmitEvent ? event.submitter : event?.currentTarget;
    const button = pressed ?? this.el.querySelector('button:not([type=button])');
    if (await this.settle()) this.raise(name, this.record, button);
    else focusRefused(this.el);
  }

  protected raise(name: string, ...details: unknown[]) {
    this.trigger(name, ...details);
  }

  /** A browser that fills in a saved password does not always say so. */
  private async settle() {
    for (const input of this.el.querySelectorAll('input:not([type=checkbox], [type=hidden])')) input.dispatchEvent(new Event('input'));
    return settle(this.el);
  }
}

/** Does what the buttons of account screens ask for through these events, and leads to the first field of their form that was refused. */
export function answerEvents(asked: Emitter, work: { [event: string]: (record: AnyRecord) => unknown }) {
  for (const [event, run] of Object.entries(work))
    asked.on(`trigger:${event}`, (record, button) =>
      busy(button, async () => {
        await run(record);
        if (button?.form) focusRefused(button.form);
      }),
    );
}

export const versionText = () => (config.isApp && config.version ? `v${config.version}${config.build ? ` (${config.build})` : ''}` : '');

export const versionLine = () => (versionText() ? html`<small class="veska-app-version">${versionText()}</small>` : nothing);

export const logoImage = () =>
  config.isApp && config.logoImage ? html`<img class="logo" src=${config.logoImage} alt=${config.appName}>` : nothing;
