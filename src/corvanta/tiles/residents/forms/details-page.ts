import { html, nothing } from 'lit-html';
import { Form } from '../../../../lib/controls';
import { getLogger } from '../../../../lib/log';
import { onWake, settleWork, View } from '../../../../lib/views';
import { destroyWithLogin, lossOfResident } from '../../../records/leaving';
import { confirmRemoval, explainFailure, saidDeleted, saidSaved } from '../../../views';
import type { DetailsOptions, Resident } from '../given';
import { backButton } from '../one-resident';
import { managedElsewhere } from '../registration';
import { statusBadge } from '../status';
import { removeButton, residentContent } from './resident';

/** One resident on a page of their own: one who is stored, or a new one. */
export class ResidentDetailsPage extends View<DetailsOptions> {
  static override className = 'residents-screen resident-page';

  private readonly isNew = this.model.isNew();

  override onShow() {
    if (!this.isNew) onWake(this, () => this.readAgain());
  }

  override template() {
    const { model, isNew } = this;
    return html`
      ${backButton(() => this.leave())}
      <header class="page-title">
        <h1>${isNew ? 'New resident' : model.displayText}</h1>
        ${isNew ? nothing : statusBadge(model)}
      </header>
      <div class="fills pane">${this.place('form', () => this.makeForm())}</div>`;
  }

  private makeForm() {
    const {
      isNew,
      options: { model, tile },
    } = this;
    const { content, actions, save } = residentContent(this.options, model);
    const failure = isNew ? undefined : () => 'Error saving resident, please try again';
    return new Form({
      model,
      content,
      formClass: 'card',
      saveLabel: isNew ? 'Save' : 'Update',
      save: draft => save(draft).catch(problem => explainFailure(problem, failure)),
      actions: form => [actions(form), isNew || managedElsewhere(model) ? nothing : removeButton(() => this.remove())],
    })
      .on('trigger:formCancel', () => this.leave())
      .on('trigger:formSubmit', (resident: Resident) => {
        saidSaved(resident);
        tile.trigger(this.isDestroyed ? 'trigger:residentSavedLate' : 'trigger:saveResident', resident);
      });
  }

  /** Nobody asked for it, and what is on screen stays usable. */
  private readAgain() {
    const reading = this.model.fetch({ expand: ['member_id', 'guardians'] }, { suppressSpinner: true });
    return reading.catch(problem => getLogger('VESKA.Corvanta').debug('The resident could not be read again', problem));
  }

  private async remove() {
    const loss = lossOfResident(this.model.displayText, { takesLogin: true });
    if (!(await confirmRemoval(this.model, { title: 'Delete User email', loss }))) return;
    saidDeleted(await destroyWithLogin(this.model));
    settleWork(this.el);
    this.leave();
  }

  /** An answer that comes after the person has gone on must not pull them back. */
  private leave() {
    if (!this.isDestroyed) this.options.tile.trigger('trigger:rerouteToResidentsList');
  }
}
