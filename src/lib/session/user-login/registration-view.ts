/*
 * Draws the registration form and leaves what follows to others: Register goes through the
 * inherited `submit`, and the way out only raises a trigger. The two name fields are a view of
 * their own without a form element. They stand inside the outer form and work on the member taken
 * from its record.
 */
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { AccountScreen, memberOf, termsAddress } from '../account';

export class MemberFieldRegistrationView extends AccountScreen {
  static override className = 'side-by-side';
  readonly formId = 'CoreRegistrationTile';

  override template() {
    return html`
      ${this.field('firstname', 'First Name', { autocomplete: 'given-name' })}
      ${this.field('lastname', 'Last Name', { autocomplete: 'family-name' })}`;
  }
}

export class RegistrationView extends AccountScreen<{ hasCancel?: boolean }> {
  static override className = 'card account-card';
  readonly formId = 'CoreRegistrationTile';

  override onShow() {
    this.holdUntilStored();
  }

  override template() {
    // `hasCancel` wins over the platform: with it the label is "Back", without it "Cancel" in the
    // app. Elsewhere the value is falsy, and the template draws no button at all.
    const wayOut = this.options.hasCancel ? 'Back' : config.isApp && 'Cancel';
    return html`
      <form id=${this.formId} class="veska-form" method="post" novalidate @submit=${this.onRegisterButtonClick}>
        <header><h2>Registration</h2><p class="quiet">Please register below.</p></header>
        ${this.place('names', () => new MemberFieldRegistrationView({ model: memberOf(this.record) }))}
        ${this.emailField()}
        ${this.newPasswordField('password', 'Password')}
        ${this.newPasswordField('confirmPassword', 'Confirm Password')}
        ${this.termsBox(termsAddress(), 'CoreRegistrationTileTCs')}
        <button class="button veska-submit-button">Register</button>
        ${wayOut ? html`<button type="button" class="button quiet veska-cancel-button" @click=${this.cancel}>${wayOut}</button>` : nothing}
      </form>`;
  }

  private onRegisterButtonClick(event: Event) {
    return this.submit(event, 'trigger:onRegisterButtonClick');
  }

  private cancel() {
    this.trigger('trigger:onRegisterCancelButtonClick');
  }
}
