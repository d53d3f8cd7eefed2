/*
 * Shows one resident in a form on a page of their own and tells the tile by events when the person
 * leaves or has saved. A stored resident is read again while the page is open, and a message
 * appears once that has failed twice in a row. Answers may arrive after the page is gone, so both
 * saving and leaving look at `isDestroyed` first.
 */
import { html, nothing } from 'lit-html';
import { Form } from '../../../../lib/controls';
import { briefly } from '../../../../lib/data';
import { failureText, settleWork, View } from '../../../../lib/views';
import { destroyWithLogin, lossOfResident } from '../../../records/leaving';
import { confirmRemoval, explainFailure, saidDeleted, saidSaved } from '../../../views';
import type { DetailsOptions, Resident } from '../given';
import { keepReading } from '../keep-reading';
import { backButton } from '../one-resident';
import { managedElsewhere } from '../registration';
import { statusBadge } from '../status';
import { removeButton, residentContent } from './resident';

/** One resident on a page of their own: one who is stored, or a new one. */
export class ResidentDetailsPage extends View<DetailsOptions> {
  static override className = 'residents-screen resident-page';

  /**
   * Settled once when the page is made, so heading, buttons and labels do not switch beneath the
   * person after a first save.
   */
  private readonly isNew = this.model.isNew();
  /** Why it could not be read again, since it last was. One is nothing: the next minute's try may do. */
  private problems: unknown[] = [];

  override onShow() {
    // A new resident has nothing on the server to read.
    if (!this.isNew) keepReading(this, () => this.readAgain());
  }

  override template() {
    const { model, isNew } = this;
    return html`
      ${backButton(() => this.leave())}
      <header class="page-title">
        <h1>${isNew ? 'New resident' : model.displayText}</h1>
        ${isNew ? nothing : statusBadge(model)}
      </header>
      ${
        this.problems.length > 1
          ? html`<p class="form-errors" role="alert">The resident could not be refreshed. ${failureText(this.problems.at(-1))}</p>`
          : nothing
      }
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
      // The problem is caught here and handed to `explainFailure`, with a wording of its own only
      // when a stored resident is updated.
      save: draft => save(draft).catch(problem => explainFailure(problem, failure)),
      actions: form => [actions(form), isNew || managedElsewhere(model) ? nothing : removeButton(() => this.remove())],
    })
      .on('trigger:formCancel', () => this.leave())
      .on('trigger:formSubmit', (resident: Resident) => {
        saidSaved(resident);
        // The message is shown either way, but a save answered after the page has gone goes out
        // under another name, so the tile can tell it from one that somebody is still waiting for.
        tile.trigger(this.isDestroyed ? 'trigger:residentSavedLate' : 'trigger:saveResident', resident);
      });
  }

  private async readAgain() {
    const reading = this.model.fetch({ expand: ['member_id', 'guardians'] }, briefly());
    // Success empties the list and failure adds to it: after two failures and a success its length
    // has been 1, 2 and 0, so the message shows at the second and goes with the third. Both
    // outcomes are handled, so the page is drawn again either way.
    this.problems = await reading.then(
      () => [],
      problem => [...this.problems, problem],
    );
    this.render();
  }

  private async remove() {
    const loss = lossOfResident(this.model, { takesLogin: true });
    if (!(await confirmRemoval(this.model, { title: 'Delete User email', loss }))) return;
    saidDeleted(await destroyWithLogin(this.model));
    // Reached only once the deletion has gone through: if it is rejected, the method ends above
    // and the page stays open.
    settleWork(this.el);
    this.leave();
  }

  /** An answer that comes after the person has gone on must not pull them back. */
  private leave() {
    if (!this.isDestroyed) this.options.tile.trigger('trigger:rerouteToResidentsList');
  }
}
