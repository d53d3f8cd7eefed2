import { html } from 'lit-html';
import { Form, Password, type FormValues } from '../../../lib/controls';
import type { AnyRecord } from '../../../lib/data';
import type { Given } from '../../../lib/shell';
import { showMessage, View } from '../../../lib/views';
import { shared } from '../../state';
import { backToProfile, formBar, ownPhoto } from './frame';

const masked = (label: string) => ({ control: Password, label, placeholder: label, autocomplete: 'new-password', width: '' });

/** What is typed stays in this screen's form. On the shared member, the next welfare answer would send it along. */
export class CorvantaStudentProfileTileStudentPasswordEditView extends View<Given> {
  static override className =
    'student-profile veska-corvanta-student_profile_tile-student_password_edit-view veska-corvanta-edit_password-wrapper';

  private readonly form = new Form({
    formId: 'CorvantaStudentProfileTilePassword',
    className: 'card veska-corvanta-profile-password',
    fields: { password: masked('Password'), confirm_password: masked('Confirm password') },
    saveLabel: false,
    cancelLabel: false,
    beforeSubmit: areSound,
    save: saveMember,
  });
  private readonly bar = formBar(this.options.tile, 'Password', () => this.form.onSubmit());

  override onShow() {
    this.bar.show();
    this.listenTo(this.form, 'trigger:formSubmit', () => backToProfile(this.options.tile));
  }

  override template() {
    return html`${this.bar.placeIn(this)}<h1 class="only-heard">Password</h1>${ownPhoto()}${this.place('form', () => this.form)}`;
  }
}

function areSound({ password, confirm_password }: FormValues) {
  if ((password || '') !== (confirm_password || '')) return showMessage('alert', 'Passwords must be equal');
  return password ? true : showMessage('alert', 'Please enter a new password');
}

/** The record is as old as this run of the app, and staff may have changed it since. */
async function saveMember({ password, confirm_password }: FormValues) {
  const account = (shared.currentUser as AnyRecord).copy();
  (account.related('member_id') as AnyRecord).set({ password, confirm_password }); // Every role stands on one member.
  await account.save({}, { overLatest: true });
}
