import pencil from '@tabler/icons/outline/pencil.svg?raw';
import { html, nothing } from 'lit-html';
import type { Form } from '../../../../lib/controls';
import { recordOf, unlessMissing } from '../../../../lib/data';
import { icon, reportFailure } from '../../../../lib/views';
import { ManagedList, type InstanceView } from '../../../management';
import { nameAndPlace, shared } from '../../../state';
import type { Guardian, Resident } from '../given';

const third = { width: 'medium-4', tooltip: '' };

export const guardianList = () =>
  new ManagedList<Guardian>({
    superListCollection: shared.currentGuardians,
    superListColumns: [
      { heading: 'Name', key: 'guardian_name' },
      { heading: 'Email', key: 'guardian_email' },
    ],
    expandLabel: icon(pencil),
    superListExtendedView: () => new GuardianForm(),
  });

/** What is changed or removed here is so for everybody whom the guardian stands for, and the list does not show them. */
class GuardianForm implements InstanceView<Guardian> {
  readonly closesOnNo = true;
  /** Missing until they have been read. */
  private residents?: string;

  onOpen(form: Form<Guardian>) {
    if (!form.draft.isNew()) this.readResidents(form.draft).then(() => form.render(), reportFailure);
  }

  content(form: Form<Guardian>) {
    // A row's form may be open beneath a new guardian's.
    const idOf = (field: string) => `CorvantaResidentsTile${form.draft.isNew() ? 'New' : ''}Guardian${field}`;
    const fields = form.fields({
      guardian_name: { ...third, label: 'Guardian Name', fieldId: idOf('GuardianName') },
      guardian_email: { ...third, label: 'Guardian Email', fieldId: idOf('GuardianEmail') },
      email_preference: { ...third, label: 'Email Preference', empty: 'Reporting Type', fieldId: idOf('EmailPreference') },
    });
    const isNobodys = form.draft.isNew() || this.residents === '';
    const note = isNobodys ? 'An administrator has to choose whose guardian this is.' : this.residents && `Guardian of ${this.residents}`;
    return [fields, html`<p class="notes">${note}</p>`];
  }

  /** The form may have stood open for long. */
  async preDestroy(guardian: Guardian) {
    await this.readResidents(guardian);
    return true;
  }

  lossOf({ displayText }: Guardian) {
    return `${displayText} will be deleted${this.residents ? `, and is no longer the guardian of ${this.residents}` : ''}.`;
  }

  remove(guardian: Guardian) {
    return guardian.destroy();
  }

  private async readResidents({ id }: Guardian) {
    const stored = await recordOf('Corvanta.Guardian', { id })
      .fetch({ expand: ['students'] }, { suppressSpinner: true })
      .catch(unlessMissing); // The row of one whom a colleague has removed can still be cleared away.
    this.residents = (stored?.related('students')?.models ?? []).map(nameAndPlace).join('; ');
  }
}

/** Who to turn to, a line each. */
export const guardiansOf = (resident: Resident) =>
  (resident.related('guardians')?.models ?? []).map(guardian => {
    const email = guardian.get('guardian_email');
    return html`<p>${guardian.displayText} ${email ? html`<a href="mailto:${email}">${email}</a>` : nothing}</p>`;
  });
