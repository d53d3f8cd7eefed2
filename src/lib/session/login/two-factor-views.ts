/*
 * Draws the steps of the two-factor dialog and says what was pressed; whoever listens to the
 * channel does the sending. "trigger:show:…" events come in and make `TwoFaRequiredView` swap the
 * step in its region. "trigger:login" goes out with the provider's id, whether it is being set up,
 * whether it has just been chosen, and the pressed button. The codes, the phone number and the key
 * travel in one shared record, not in the event.
 */
import authenticator from '@tabler/icons/outline/shield-lock.svg?raw';
import text from '@tabler/icons/outline/message.svg?raw';
import { html, nothing } from 'lit-html';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { until } from 'lit-html/directives/until.js';
import { config } from '../../config';
import { controlsIn } from '../../controls';
import type { AnyRecord, Emitter } from '../../data';
import { icon, Region, View, type AnyView } from '../../views';
import { AccountScreen } from '../account';

/**
 * One channel serves both directions: it brings the steps to show and takes the logins to send.
 */
interface Given {
  vent: Emitter;
  model: AnyRecord;
}
/**
 * Used by the authenticator's set-up, which copes with either part missing; the SMS set-up does
 * not read it.
 */
interface SetupData {
  key?: string;
  uri?: string;
}

/**
 * `setting` is the name looked up in `config.twoFaProviders`. `id` is what the events carry, and
 * it must match a key of `codeFields`.
 */
const providers = [
  { setting: 'GoogleAuthenticator', id: 'googleAuthenticator', name: 'Google Authenticator', sign: authenticator },
  { setting: 'TwilioSmsVerify', id: 'sms', name: 'SMS Code', sign: text },
] as const;

/**
 * The record's field for each method's code; a provider that is not listed here uses 'code'.
 */
const codeFields: { [provider: string]: string } = { googleAuthenticator: 'google_authenticator_code', sms: 'sms_verify_code' };
/**
 * Set before a new code is asked for, so that an old one, perhaps of another method, does not go
 * along.
 */
const noCodes = { google_authenticator_code: undefined, sms_verify_code: undefined, code: undefined };

/** The content of the two-factor dialog: the choice of a method, its set-up, or the question for a code. */
export class TwoFaRequiredView extends View<Given> {
  static override className = 'two-factor';
  static override redrawOn = {};
  /**
   * Kept for the life of the view: `showStep` changes its content without drawing the view around
   * it again.
   */
  private readonly step = new Region();

  constructor(options: Given) {
    super(options);
    this.listenTo(options.vent, 'trigger:show:providers', this.showProviders);
    this.listenTo(options.vent, 'trigger:show:setup', this.showProviderSetup);
    this.listenTo(options.vent, 'trigger:show:codeRequest', this.showCodeRequest);
    // The dialog opens with the choice of a method, without waiting for an event.
    this.showProviders();
  }

  showProviders() {
    // Going back may mean another method, so the phone number and the key of a begun set-up are
    // dropped with the codes.
    this.model.set({ ...noCodes, sms_verify_phone: undefined, google_authenticator_key: undefined });
    this.showStep(new TwoFaProvidersView({ vent: this.options.vent }));
  }

  showProviderSetup(provider: string, data: SetupData = {}) {
    this.showStep(new TwoFaSetupView({ ...this.given, provider, data }));
  }

  /**
   * Also serves a repeated question: the refused code is emptied, and the new form shows
   * `errorMessage` at its field.
   */
  showCodeRequest(provider: string, errorMessage?: string) {
    this.model.set(noCodes);
    this.showStep(new TwoFaCodeRequestView({ ...this.given, provider, errorMessage }));
  }

  override template() {
    return this.place('step', () => this.step);
  }

  /** The pressed button has gone, and the focus with it. The step itself takes it: a keyboard would cover what has to be read. */
  private showStep(view: AnyView) {
    this.step.show(view);
    // A step that focuses its own field, as the code request does, keeps the focus there.
    if (view.el.contains(document.activeElement)) return;
    // The tabindex lets a plain element take focus from a script, and `preventScroll` keeps the
    // page from moving.
    Object.assign(view.el, { tabIndex: -1 }).focus({ preventScroll: true });
  }

  private get given() {
    return { vent: this.options.vent, model: this.model };
  }
}

export class TwoFaProvidersView extends View<{ vent: Emitter }> {
  static override className = 'stack';

  /**
   * Offers the methods that the configuration names: with 'TwilioSmsVerify' alone there is one
   * button, which raises "trigger:login" with 'sms', false, true and itself. The true marks a
   * choice made without a code so far.
   */
  override template() {
    return html`
      <p class="quiet">Please select your method of 2FA</p>
      <div class="stack veska-login-extension-2fa-providers">
        ${providers
          .filter(({ setting }) => config.twoFaProviders.includes(setting))
          .map(
            ({ id, name, sign }) => html`
          <button type="button" class="button expand secondary veska-login-extension-2fa-provider" data-2fa-provider=${id}
            @click=${(event: Event) => this.options.vent.trigger('trigger:login', id, false, true, event.currentTarget)}>
            ${icon(sign)}${name}
          </button>`,
          )}
      </div>`;
  }
}

/**
 * What the forms with a code share: the field named after the provider, and a "trigger:login" that
 * tells a set-up from an ordinary login.
 */
abstract class TwoFaForm<Options extends object = {}> extends AccountScreen<Options & { vent: Emitter; provider: string }> {
  readonly formId = 'LoginExtension2fa';
  protected abstract readonly isSettingUp: boolean;

  protected send(event: Event) {
    return this.submit(event, 'trigger:login');
  }

  protected codeField(placeholder: string, autoFocus = false) {
    // For 'sms' this is 'sms_verify_code'.
    const name = codeFields[this.options.provider] ?? 'code';
    return this.field(name, '', { placeholder, autoFocus, autocomplete: 'one-time-code', keyboardType: 'numeric', fieldClass: 'code' });
  }

  /**
   * Replaces the details that `submit` hands over. The record is left out and the provider put in,
   * so an SMS set-up raises 'sms', true, false and the button.
   */
  protected override raise(name: string, _login: unknown, button: unknown) {
    this.options.vent.trigger(name, this.options.provider, this.isSettingUp, false, button);
  }
}

export class TwoFaCodeRequestView extends TwoFaForm<{ errorMessage?: string }> {
  protected readonly isSettingUp = false;

  override onShow() {
    // The code field is the first control of this form, so the message stands there. It is
    // undefined when the code is asked for the first time.
    controlsIn(this.el)[0]?.showRefusal(this.options.errorMessage);
  }

  override template() {
    // Any provider but 'sms' is described as an authenticator app.
    const source = this.options.provider === 'sms' ? 'that was sent to your phone' : 'from your authenticator app';
    return html`
      <form class="veska-form" method="post" novalidate @submit=${this.send}>
        <p class="quiet">Please enter the code ${source}.</p>
        ${this.codeField('Code', true)}
        <button class="button expand">Confirm</button>
        ${backButton(this.options.vent)}
      </form>`;
  }
}

export class TwoFaSetupView extends View<Given & { provider: string; data: SetupData }> {
  static override className = 'stack';

  override template() {
    // The same split as for the code request: 'sms' gets the phone form, anything else the key and
    // picture.
    const Setup = this.options.provider === 'sms' ? TwoFaSmsSetupView : TwoFaGoogleSetupView;
    return html`
      <p class="quiet">
        This method of Two-Factor authentication has not yet been set up.
        Please follow the below instructions, or go back and select another provider.
      </p>
      <div class="veska-login-extension-2fa-setup">${this.place('setup', () => new Setup(this.options))}</div>
      ${backButton(this.options.vent)}`;
  }
}

/**
 * Two forms that raise the same event with the same arguments. What sets them apart is the record:
 * "Send Code" goes out with a number and no code, "Confirm" with both.
 */
export class TwoFaSmsSetupView extends TwoFaForm {
  protected readonly isSettingUp = true;
  /**
   * Once true it stays so, which leaves the first form usable for sending another code.
   */
  private isSent = false;

  override template() {
    return html`
      <form class="veska-form" method="post" novalidate @submit=${this.sendCode}>
        ${this.field('sms_verify_phone', 'Mobile number', { placeholder: 'eg 0412345678', fieldType: 'tel', autocomplete: 'tel' })}
        <button class="button expand veska-login-extension-2fa-setup-sms-send">Send Code</button>
      </form>
      <form class="veska-form veska-login-extension-2fa-setup-sms" method="post" novalidate ?hidden=${!this.isSent} @submit=${this.send}>
        ${this.codeField('SMS Code')}
        <button class="button expand veska-login-extension-2fa-setup-sms-button">Confirm</button>
      </form>`;
  }

  private sendCode(event: Event) {
    // Without this, a code typed earlier would go along and the request would look like a
    // confirmation.
    this.record.set(noCodes);
    return this.send(event);
  }

  // The server would answer a missing number with this same form, as if nothing had been pressed.
  protected override raise(name: string, login: unknown, button: unknown) {
    if (!this.record.get('sms_verify_phone')) return this.record.refuse({ sms_verify_phone: 'Please enter your mobile number.' });
    // Reached only with a number. The code form is uncovered before the event is raised, without
    // waiting for the answer.
    this.isSent = true;
    this.render();
    super.raise(name, login, button);
  }
}

export class TwoFaGoogleSetupView extends TwoFaForm<{ data: SetupData }> {
  protected readonly isSettingUp = true;
  /** Only a link that an authenticator takes: anything else would be the server choosing what a tap does. */
  private readonly link = this.options.data.uri?.startsWith('otpauth://') ? this.options.data.uri : undefined;
  /**
   * Begun once with the view, so drawing the form again reuses the same promise; `until` puts the
   * picture in when it is ready.
   */
  private readonly picture = this.link && qrCode(this.link);

  override template() {
    // Shown in groups of four for easier typing: 'ABCDEFGHIJ' becomes 'ABCD EFGH IJ'. An empty key
    // matches nothing and leaves the place blank.
    const { key = '' } = this.options.data;
    return html`
      <form class="veska-form" method="post" novalidate @submit=${this.confirm}>
        ${
          this.link
            ? html`
          <a class="qr-code" href=${this.link} aria-label="Open in your authenticator app">${until(this.picture)}</a>`
            : nothing
        }
        <p>${this.link ? 'Scan or tap the picture, or type' : 'Type'} this key into your authenticator app.
          Then enter the code that it shows.</p>
        <code class="setup-key" translate="no">${key.match(/.{1,4}/g)?.join(' ')}</code>
        ${this.codeField('Code')}
        <button class="button expand veska-login-extension-2fa-setup-google-button">Confirm</button>
      </form>`;
  }

  private confirm(event: Event) {
    // The key joins the record just before sending, so that the code goes out together with the
    // key it was made from.
    this.record.set({ google_authenticator_key: this.options.data.key });
    return this.send(event);
  }
}

/**
 * Leads to `showProviders`, which also empties what this step left in the record.
 */
const backButton = (vent: Emitter) =>
  html`<button type="button" class="button quiet" @click=${() => vent.trigger('trigger:show:providers')}>Back</button>`;

/** Drawn here: a service that draws such pictures would learn the key. */
const qrCode = async (link: string) => unsafeHTML((await import('uqr')).renderSVG(link, { border: 2 }));
