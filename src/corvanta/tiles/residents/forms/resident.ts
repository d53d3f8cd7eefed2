import history from '@tabler/icons/outline/history.svg?raw';
import { html, nothing } from 'lit-html';
import type { Form } from '../../../../lib/controls';
import { action } from '../../../../lib/data';
import type { Row } from '../../../../lib/entity';
import { alert, busy, confirm, icon } from '../../../../lib/views';
import { lossOfTickets } from '../../../records/leaving';
import type { AddFormOptions, Place, Resident, RowFormOptions } from '../given';
import { newResident } from '../one-resident';
import { managedElsewhere } from '../registration';
import { ResidentDetails } from './details';
import { AddForm, EditForm, type Content } from './frames';
import { Saving } from './saving';

const clearExisting = action<{ resident: Row; email: string }>({
  path: '/custom/corvanta/corvantastudent/delete_existing_student',
  changes: ['Corvanta.Student', 'Core.Member'],
});

export class ResidentEditForm extends EditForm<Resident> {
  constructor(options: RowFormOptions<Resident>) {
    super(options, { ...residentContent(options, options.model), isManagedElsewhere: !!managedElsewhere(options.model) });
  }
}

export class ResidentAddForm extends AddForm<Resident> {
  constructor(options: AddFormOptions<Resident>) {
    const resident = newResident();
    super(options, resident, residentContent(options, resident));
  }
}

/** The same fields, rules and save wherever a resident is added or changed. */
export function residentContent({ tile, property }: Place, resident: Resident) {
  const saving = new Saving(resident);
  if (resident.isNew() && property) resident.set({ property_id: property.id });
  return {
    content: form => form.place('details', () => new ResidentDetails({ model: form.draft, stored: resident })),
    save: (draft: Resident) => saving.save(draft),
    actions: form =>
      resident.isNew()
        ? saving.isEmailTaken
          ? clearButton(form, saving)
          : nothing
        : html`<a class="button quiet" href=${tile.href(`auditlog/${resident.id}`)}>${icon(history)}Audit log</a>`,
  } satisfies Content<Resident>;
}

/** Offered only once the address has proved to be taken: nobody should come upon it by chance. */
const clearButton = (form: Form<Resident>, saving: Saving) => html`
  <button type="button" class="button quiet danger" @click=${(event: Event) => busy(event, () => clearAccount(form, saving))}>
    Clear account data
  </button>`;

async function clearAccount(form: Form<Resident>, saving: Saving) {
  const email = form.draft.related('member_id')?.get('email');
  const moving = 'If they only move here, change the property on their own page instead.';
  const question = `Are you sure you want to delete User, Member and Student data related to ${email}?\n${lossOfTickets}\n${moving}`;
  if (!email || !(await confirm(question, { title: 'Delete Account Data', warning: true }))) return;
  const { password: _, confirm_password: __, ...resident } = form.draft.toJSON();
  const isCleared = await clearExisting({ resident, email }).then(
    () => true,
    () => false,
  );
  if (isCleared) {
    saving.isEmailTaken = false;
    form.clearErrors();
  }
  await alert(isCleared ? 'Existing resident data has been cleared' : 'Failed to clear resident data');
}
