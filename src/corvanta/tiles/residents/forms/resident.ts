/*
 * Builds the two forms for a resident, one for editing a row and one for adding, from the shared
 * parts that residentContent returns: fields, save and extra buttons. A save goes through one
 * Saving per form, which also remembers whether a new resident's address was refused. That flag
 * brings up a button that clears the existing account data, after which the form can be saved
 * again.
 */
import history from '@tabler/icons/outline/history.svg?raw';
import { html, nothing } from 'lit-html';
import { Form } from '../../../../lib/controls';
import { action, listOf } from '../../../../lib/data';
import type { Row } from '../../../../lib/entity';
import { alert, busy, confirm, failureText, icon } from '../../../../lib/views';
import { lossOfResident, withHistory, worksHere } from '../../../records/leaving';
import { shared } from '../../../state';
import { confirmRemoval, explainFailure, saidDeleted, saidSaved } from '../../../views';
import type { AddFormOptions, Place, Resident, RowFormOptions } from '../given';
import { newResident } from '../one-resident';
import { managedElsewhere } from '../registration';
import { ResidentDetails } from './details';
import { Saving } from './saving';

const clearExisting = action<{ resident: Row; email: string }>({
  path: '/custom/corvanta/corvantastudent/delete_existing_student',
  changes: ['Corvanta.Student', 'Core.Member'],
});

/** Under a row: Update, Cancel, Remove. */
export class ResidentEditForm extends Form<Resident> {
  constructor({ model, close, ...place }: RowFormOptions) {
    const { content, actions, save } = residentContent(place, model);
    super({
      model,
      content,
      saveLabel: 'Update',
      save: draft => save(draft).catch(explainFailure),
      // Reaches for this only when the button is pressed: before super returns, touching it would
      // throw.
      actions: form => [actions(form), managedElsewhere(model) ? nothing : removeButton(() => this.remove(close))],
    });
    this.on('trigger:formSubmit', saidSaved).whenDone(close);
  }

  /**
   * Declining the question closes the form only if nothing was changed in it, so entries not yet
   * saved stay.
   */
  private async remove(close: () => void) {
    const resident = this.options.model!;
    if (await confirmRemoval(resident, { loss: lossOfResident(resident) })) saidDeleted(await resident.destroy());
    else if (!this.draft.isChanged()) close();
  }
}

/** Above the list: a heading, Save, Cancel. */
export class ResidentAddForm extends Form<Resident> {
  constructor({ added, close, ...place }: AddFormOptions) {
    // Made before super, because the fields, the save and the form itself must share this one
    // resident.
    const model = newResident();
    const { content, actions, save } = residentContent(place, model);
    super({
      model,
      content,
      actions,
      fieldset: true,
      legend: `New ${model.entity.label}`,
      save: draft => save(draft).catch(explainFailure),
    });
    this.on('trigger:formSubmit', saidSaved).on('trigger:formSubmit', added).whenDone(close);
  }
}

export const removeButton = (remove: () => Promise<void>) => html`
  <button type="button" class="button quiet danger" name="remove" @click=${(event: Event) => busy(event, remove)}>Remove</button>`;

/** The same fields, rules and save wherever a resident is added or changed. */
export function residentContent({ tile, property }: Place, resident: Resident) {
  const saving = new Saving(resident);
  // Saving took its copy a line earlier, so the preset property is not in what it compares
  // against; the form made afterwards starts with it.
  if (resident.isNew() && property) resident.set({ property_id: property.id });
  return {
    content: (form: Form<Resident>) => form.place('details', () => new ResidentDetails({ model: form.draft, stored: resident })),
    save: (draft: Resident) => saving.save(draft),
    // A stored resident gets the audit log; a new one gets nothing until a save fails over the
    // address, then the clearing button.
    actions: (form: Form<Resident>) =>
      resident.isNew()
        ? saving.isEmailTaken
          ? clearButton(form, saving)
          : nothing
        : html`<a class="button quiet" href=${tile.href(`auditlog/${resident.id}`)}>${icon(history)}Audit log</a>`,
  };
}

/** Offered only once the address has proved to be taken: nobody should come upon it by chance. */
const clearButton = (form: Form<Resident>, saving: Saving) => html`
  <button type="button" class="button quiet danger" @click=${(event: Event) => busy(event, () => clearAccount(form, saving))}>
    Clear account data
  </button>`;

/**
 * Clears and does not save: the draft stays in the form, and Save has to be pressed again. A draft
 * without an address ends it silently, as does a No to the question.
 */
async function clearAccount(form: Form<Resident>, saving: Saving) {
  const email = form.draft.related('member_id')?.get('email');
  if (!email) return;
  // Their login would go, too, and with it all that they are here.
  if (await worksHere(email))
    return alert(`${email} belongs to somebody who works here. Ask an administrator to enter them as a resident, too.`);
  const residents = await residentsAt(email);
  // Two residents found give four lines: the question, one for each of them, and the advice.
  const question = [
    `Are you sure you want to delete User, Member and Student data related to ${email}?`,
    ...residents.map(resident => `${withHistory(resident)}.`),
    residents.length
      ? 'If they only move here, change the property on their own page instead.'
      : 'If they live in a house of other staff, or work here, ask head office instead.',
  ];
  if (!(await confirm(question.join('\n'), { title: 'Delete Account Data', warning: true }))) return;
  // The two passwords are taken out by name so that the rest of the draft goes to the server
  // without them.
  const { password: _, confirm_password: __, ...resident } = form.draft.toJSON();
  try {
    await clearExisting({ resident, email });
  } catch (problem) {
    return alert(`Failed to clear resident data\n${failureText(problem)}`);
  }
  saving.isEmailTaken = false;
  form.clearErrors();
  await alert('Existing resident data has been cleared');
}

/** Those with this address whom the person looks after. A family may share one, and its others live there. */
async function residentsAt(email: string) {
  const property_id = shared.currentProperties.models.map(({ id }) => id!);
  const found = await listOf('Corvanta.Student').fetch({
    where: { property_id },
    params: { Member_email: email }, // Not every server looks for addresses in its general search.
    expand: ['member_id'],
  });
  // Compares the whole address, ignoring case, so that a server that matches loosely or skips the
  // parameter adds nobody else.
  return found.models.filter(resident => resident.related('member_id')?.text('email').toLowerCase() === email.toLowerCase());
}
