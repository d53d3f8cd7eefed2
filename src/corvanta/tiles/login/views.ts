/*
 * Adapts the common login views to this product: its brand, a consent that must be given before
 * login, and help for people whose email is not found. In the login view two flags steer
 * everything: `hasConsent` answers `isReady`, and `isReminded` shows the error under the switch.
 * Both change only together with a new drawing.
 */
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { ExtensionLayoutView, ForgottenPassword, LoginView } from '../../../lib/session/login';
import { alert } from '../../../lib/views';
import { device } from '../../../platform/device';
import { brandImage, brandTitle } from '../../views';

export class ProductLayoutView extends ExtensionLayoutView {
  /**
   * The inherited brand is used only in the app and only if a logo image is configured; in every
   * other case the product's own image and title appear.
   */
  override brand() {
    return config.isApp && config.logoImage ? super.brand() : html`${brandImage()}${brandTitle()}`;
  }
}

/** No way in can be pressed before the person has agreed. */
export class ProductLoginView extends LoginView {
  private hasConsent = false;
  private isReminded = false;

  override onShow() {
    super.onShow();
    // This listens on the view's root element, so it hears Enter from whichever input has the
    // focus. Once consent is given, `remind` returns at once.
    this.el.addEventListener('keydown', ({ key, target }) => key === 'Enter' && target instanceof HTMLInputElement && this.remind());
    this.el.addEventListener('click', ({ target, clientY }) => {
      // Counts only presses that land on the form itself, not on a field or label within it. If
      // the first disabled control begins 400 pixels down, a press at 390 is ignored and one at
      // 410 brings the reminder, even to the side of the control.
      const pale = target instanceof HTMLFormElement && target.querySelector(':disabled');
      if (pale && clientY >= pale.getBoundingClientRect().top) this.remind(); // Beside the fields, people press to put the keyboard away.
    });
  }

  /**
   * Reflects the consent alone; whether the fields are filled in is not considered here.
   */
  override get isReady() {
    return this.hasConsent;
  }

  override consent() {
    const openPolicy = this.raises('trigger:onPrivacyPolicyClick');
    return html`
      <div class="input-collection-group login-terms">
        <p id="loginAgreement">
          I acknowledge that I have read the <a id="privacyCollectionNotice" href="#" @click=${openPolicy}>privacy collection notice</a>
          and that Pelbrook Australia Pty Ltd or its related bodies corporate will collect, use and disclose my personal information
          (or personal data, as applicable) in accordance with that collection notice and as otherwise detailed in their
          <a id="privacyPolicy" href="#" @click=${openPolicy}>Privacy Policy.</a><br>
          To the extent necessary, I give my voluntary express consent to Pelbrook collecting, using, storing, disclosing and
          disposing of my personal information or personal data in that manner.
        </p>
        <span class="veska-check-box switch-container">
          <input type="checkbox" id="switchTermsAndConditions" aria-describedby="loginAgreement loginReminder" @change=${this.switchConsent}>
          <label for="switchTermsAndConditions" class="only-heard">I consent</label>
        </span>
      </div>
      ${this.isReminded ? html`<small class="error" id="loginReminder" role="alert">Please switch on your consent to log in.</small>` : nothing}`;
  }

  /** While the button is disabled, the browser drops Enter without a word, and a press goes through to the form. */
  private remind() {
    // Without this, Enter from somebody who has agreed would show the error and pull the focus out
    // of the field.
    if (this.hasConsent) return;
    this.isReminded = true;
    // The flag has to be set before this, as `consent` draws the message from it. The focus then
    // goes to the switch, whose `aria-describedby` names that message, so a screen reader can tell
    // of it too.
    this.render();
    this.el.querySelector<HTMLElement>('#switchTermsAndConditions')?.focus();
  }

  /**
   * The template does not set `checked`, so box and flag agree because both start off and each
   * change flips both. Either way the reminder goes.
   */
  private switchConsent() {
    this.hasConsent = !this.hasConsent;
    this.isReminded = false;
    this.render();
  }
}

export class ProductForgottenView extends ForgottenPassword {
  override instruction() {
    return 'To reset your password, firstly try to enter your email address. If your email is not found, please try "Get StarRez Pin"';
  }

  override moreButtons() {
    return html`
      <button type="button" id="sendStarrezPin" class="button expand secondary veska-login-extension-get-starrez-pin" @click=${getStarrezPin}>
        Get Starrez Pin
      </button>`;
  }
}

/**
 * Without a configured address there is no page to open, so a dialog says where to get the PIN
 * instead.
 */
function getStarrezPin() {
  if (config.starrezPinUrl) return device.openWindow(config.starrezPinUrl);
  return alert('Please ask at the reception of your property. They will give you your StarRez PIN.', { title: 'StarRez PIN' });
}
