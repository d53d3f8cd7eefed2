import '../../../late-definitions';
import { html, nothing } from 'lit-html';
import { Form } from '../../../../form/feature';
import { recordOf, unlessMissing, type RecordOf } from '../../../../lib/data';
import { startTileApp, stopTileApp, tileTypeOf } from '../../../../lib/shell';
import { avatar, busy, onFirstClick, showMessage, View, Widget } from '../../../../lib/views';
import { fetchMemberPicture } from '../../../state';
import { ageOf, hasCalled, statusAfter } from '../../../values';
import { pictureOf } from '../../../views';
import { closeStatus } from '../close-status';
import { propertyOf, type RowFormOptions } from '../given';
import { guardiansOf } from './guardian';

const formTile = 'form_display_tile';

/**
 * Staff confirm who stands before them, the resident signs the form, and the time is noted.
 * Where no form can be shown, a button stands for it.
 */
export class SignInForm extends View<RowFormOptions> {
  static override className = 'sign-in-form stack';

  private step: 'confirm' | 'form' | 'note' = 'confirm';
  private form?: RecordOf<'Corvanta.CheckInForm'>;
  /** A copy: the photo does not travel with the sign-in. */
  private readonly member = this.model.related('member_id')?.copy();

  override onShow() {
    if (this.member?.get('image')) void fetchMemberPicture(this.member).then(() => this.redraw());
    this.listenTo(Form.vent, 'trigger:formSubmitted', this.submitted);
  }

  /** With the photo, because a friend who signs in for somebody knows their name, birthday and room. */
  override template() {
    const { model, step } = this;
    return html`
      <div class="who">${avatar(model.displayText, pictureOf(this.member?.related('image')))}<h2>${model.displayText}</h2></div>
      ${step === 'confirm' ? html`<dl class="pb-sign-in-confirm">${this.facts()}</dl>` : nothing}
      ${step === 'form' ? html`<div id="formtilecontainer">${this.place('form', () => this.makeForm())}</div>` : nothing}
      ${step === 'note' ? html`<p>The details are confirmed. Sign them in now?</p>` : nothing}
      ${step === 'form' ? nothing : this.buttons()}`;
  }

  private buttons() {
    const isConfirming = this.step === 'confirm';
    return html`<div class="form-actions">
      <button type="button" class="button" id=${isConfirming ? 'confirm-details' : nothing} @click=${onFirstClick(press => this.goOn(press))}>
        ${isConfirming ? 'Confirm details' : 'Sign in'}
      </button>
      <button type="button" class="button quiet" @click=${() => this.options.close()}>Cancel</button>
    </div>`;
  }

  private facts() {
    const { model } = this;
    const guardians = guardiansOf(model);
    const facts = {
      'Date of birth': model.get('dob') && `${model.text('dob')} (${ageOf(model)})`,
      Property: propertyOf(model)?.displayText,
      Room: model.get('room_number'),
      Guardians: guardians.length && guardians,
    };
    return Object.entries(facts).map(([name, value]) => (value ? html`<div><dt>${name}</dt><dd>${value}</dd></div>` : nothing));
  }

  private goOn(press: MouseEvent) {
    if (this.step === 'confirm') void busy(press, async () => this.show((await this.findForm()) ? 'form' : 'note'));
    else void busy(press, () => this.updateLastCheckin());
  }

  /** A form that somebody has deleted keeps nobody from signing in: that is as if none were set. */
  private async findForm() {
    const { formId } = this.options;
    if (formId && tileTypeOf(formTile)) this.form = await recordOf('Corvanta.CheckInForm', { id: formId }).fetch().catch(unlessMissing);
    return this.form;
  }

  private show(step: SignInForm['step']) {
    this.step = step;
    this.render();
  }

  /** The form's tile is told which form to show, and what its questions about the resident are to hold. */
  private makeForm() {
    const {
      form,
      options: { model, formId },
    } = this;
    const answers = { student_id: model.get('member_id'), property_id: model.get('property_id'), signature: model.displayText };
    const about = { entity: 'Student', entity_id: model.id };
    return new Widget(undefined, async el => {
      el.classList.add('veska-tile');
      Object.assign(el.dataset, { tileType: formTile, tileApp: formTile, pageTileId: 'SignIn' });
      const cancel = () => this.options.close();
      await startTileApp(el, { formEntity: 'Corvanta.CheckInForm', formId, form, about, answers, begin: 'signature', cancel });
      return { destroy: () => stopTileApp(el) };
    });
  }

  /** Should the time fail to be saved, the button tries again without a second signature. */
  private submitted() {
    if (this.step !== 'form') return;
    this.show('note');
    void busy(this.el.querySelector('.form-actions > .button'), () => this.updateLastCheckin());
  }

  /** By the status that they have now: they may have become late since the list was loaded. */
  private async updateLastCheckin() {
    const { model, close } = this.options;
    await model.fetch({ expand: ['member_id'] });
    // A call for help is closed by somebody who means to. Every other alert is over with the sign-in.
    if (hasCalled(model) && !(await closeStatus(model))) return;
    await model.update(statusAfter.signIn(model), { overLatest: false }); // Read a moment ago.
    showMessage('success', `${model.displayText} has been signed in.`);
    if (!this.isDestroyed) close();
  }
}
