/*
 * Lets a person choose a new password. The form works on a copy of the account. "Save" in the bar
 * and the Enter key both lead to its onSubmit, where areSound has to agree first, and the form's
 * 'trigger:formSubmit' leads back to the profile.
 */
import { html } from 'lit-html';
import { Form, Password } from '../../../lib/controls';
import type { AnyRecord } from '../../../lib/data';
import { session } from '../../../lib/session';
import type { Given } from '../../../lib/shell';
import { onEnter, showMessage, View } from '../../../lib/views';
import { shared } from '../../state';
import { memberOf } from '../../records/members';
import { barInPage, showTitleBar } from '../../views';
import { backToProfile, formBar, ownPhoto } from './frame';

/**
 * 'new-password' tells browsers and password managers not to fill in the stored one.
 */
const masked = (label: string) => ({ control: Password, label, placeholder: label, autocomplete: 'new-password' });

/** What is typed stays in this screen's form. On the shared member, the next welfare answer would send it along. */
export class CorvantaStudentProfileTileStudentPasswordEditView extends View<Given> {
  static override className =
    'student-profile veska-corvanta-student_profile_tile-student_password_edit-view veska-corvanta-edit_password-wrapper';

  private readonly form = new Form<AnyRecord>({
    model: (shared.currentUser ?? session.member).copy(),
    formId: 'CorvantaStudentProfileTilePassword',
    className: 'card veska-corvanta-profile-password',
    // Both fields belong to the member inside the draft, not to the account itself. areSound reads
    // them by the same path and the same keys, so these must change together.
    content: form => [
      form.field('password', masked('Password'), memberOf(form.draft)!),
      form.field('confirm_password', masked('Confirm password'), memberOf(form.draft)!),
    ],
    saveLabel: false,
    cancelLabel: false,
    beforeSubmit: areSound,
  });
  private readonly bar = formBar(this.options.tile, 'Password', () => this.form.onSubmit());

  override onShow() {
    showTitleBar(this.bar);
    onEnter(this.el, () => this.form.onSubmit());
    this.listenTo(this.form, 'trigger:formSubmit', () => backToProfile(this.options.tile));
  }

  override template() {
    return html`${barInPage(this, () => this.bar)}<h1 class="only-heard">Password</h1>${ownPhoto()}${this.place('form', () => this.form)}`;
  }
}

/**
 * Returns true only for two equal passwords that are not empty.
 */
function areSound(account: AnyRecord) {
  // An untouched field counts as an empty string, so two untouched fields pass the comparison and
  // are stopped by the last line. "abc" beside an untouched field is already refused as unequal.
  const [password, again] = (['password', 'confirm_password'] as const).map(key => memberOf(account)!.get(key) || '');
  if (password !== again) return showMessage('alert', 'Passwords must be equal');
  return password ? true : showMessage('alert', 'Please enter a new password');
}
