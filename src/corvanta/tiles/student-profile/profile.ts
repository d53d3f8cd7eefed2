/*
 * Shows a person their own details, and in a second view lets them edit these. The first view
 * links to the edit and password routes and draws itself again when the property or the member
 * syncs. The second hosts a PersonalDetailsForm, submits it from the title bar or by Enter, and
 * goes back to the profile when the form reports it.
 */
import chevron from '@tabler/icons/outline/chevron-right.svg?raw';
import lock from '@tabler/icons/outline/lock.svg?raw';
import { html, nothing } from 'lit-html';
import type { Given } from '../../../lib/shell';
import { icon, onEnter, View } from '../../../lib/views';
import { ownMember, shared } from '../../state';
import { adornMenus, barInPage, ProjectIcons, showTitleBar } from '../../views';
import { PersonalDetailsForm } from '../../views/account';
import { backToProfile, formBar, ownName, ownPhoto } from './frame';

export class CorvantaStudentProfileTileStudentProfileView extends View<Given> {
  static override className = 'student-profile';

  override onShow() {
    adornMenus(this, { title: 'Profile' }).renderAdornMenus();
    for (const late of [shared.currentProperty, ownMember()]) this.listenTo(late, 'sync', this.redraw); // They come last of what is shown here.
  }

  override template() {
    const { tile } = this.options;
    const member = ownMember();
    // For somebody who is not a resident, Property and Room come out empty. The list below skips
    // rows without a value, so no label stands alone.
    const facts = {
      Email: member.get('email'),
      Phone: member.get('phone'),
      Property: shared.resident && shared.currentProperty.get('name'),
      Room: shared.resident?.get('room_number'),
    };
    return html`
      <header>${ownPhoto()}<h1>${ownName()}</h1></header>
      <dl class="card rows">
        ${Object.entries(facts).map(([label, value]) => (value ? html`<div><dt>${label}</dt><dd>${value}</dd></div>` : nothing))}
      </dl>
      <nav class="card rows" aria-label="Profile">
        <a href=${tile.href('edit')}>${icon(ProjectIcons.iconEdit)}<span>Edit</span>${icon(chevron)}</a>
        <a href=${tile.href('password')}>${icon(lock)}<span>Password</span>${icon(chevron)}</a>
      </nav>`;
  }
}

export class CorvantaStudentProfileTileStudentProfileEditView extends View<Given> {
  static override className = 'student-profile';

  /**
   * The form gets no save label, since "Save" stands in the title bar.
   */
  private readonly form = new PersonalDetailsForm({ withPhone: true, saveLabel: false });
  /**
   * The arrow function reads the form when "Save" is pressed, and keeps onSubmit bound to it.
   */
  private readonly bar = formBar(this.options.tile, 'Edit profile', () => this.form.onSubmit());

  override onShow() {
    showTitleBar(this.bar);
    onEnter(this.el, () => this.form.onSubmit());
    // The way back waits for the form's own event, not for the press of "Save", so input that the
    // form does not accept stays on the screen.
    this.listenTo(this.form, 'trigger:formSubmit', () => backToProfile(this.options.tile));
  }

  override template() {
    // The heading is for screen readers, as the bar already shows the same title.
    return html`${barInPage(this, () => this.bar)}<h1 class="only-heard">Edit profile</h1>${this.place('form', () => this.form)}`;
  }
}
