/*
 * Tells a person that their password has been reset. The page appears at once with the product's
 * brand, asks the server for a look by the person's email, and draws itself again if an answer
 * comes.
 */
import { html } from 'lit-html';
import { action, serverAddress, type AnyRecord } from '../../../lib/data';
import { getLogger } from '../../../lib/log';
import { View } from '../../../lib/views';
import { brandImage, brandTitle } from '../../views';

interface Look {
  logo?: string;
  colour?: string;
}

const studentByEmail = action<{ email: string }, Look>({
  method: 'GET',
  path: '/custom/corvanta/corvantastudent/student_by_email',
  suppressSpinner: true,
});

/** Follows a new password. For a resident it takes on the logo and the colour of their property. */
export class CustomConfirmPage extends View<{ forgotUser: AnyRecord }> {
  static override className = 'veska-sign-in of-property veska-corvanta-login-confirm-page';

  private look: Look = {};

  override onShow() {
    // The failure handler is the second argument of `then`, so it covers the request alone: an
    // error thrown in `takeOn` is not logged as a look that could not be found.
    studentByEmail({ email: this.options.forgotUser.text('email') }).then(
      look => this.takeOn(look),
      () => getLogger('VESKA.Corvanta').debug("The property's look could not be found"),
    );
  }

  override template() {
    const { logo } = this.look;
    return html`
      <header class="sign-in-brand">
        ${logo ? html`<img class="logo" src=${serverAddress(`/site/img/${logo}`)} alt="">` : [brandImage(), brandTitle()]}
      </header>
      <div class="sign-in-sheet stack" role="status">
        <p class="veska-corvanta-reset-password-message-students">${'Your password has been reset.\nPlease login to continue.'}</p>
        <p class="veska-corvanta-reset-password-message-managers">For Pelbrook staff, you can login <a href="/login">here.</a></p>
      </div>`;
  }

  private takeOn(look: Look) {
    this.look = look;
    // A custom property accepts nearly any text, so the colour is checked first. An unusable one
    // would otherwise spoil each rule that reads `--brand`.
    if (look.colour && CSS.supports('color', look.colour)) this.el.style.setProperty('--brand', look.colour);
    this.render();
  }
}
