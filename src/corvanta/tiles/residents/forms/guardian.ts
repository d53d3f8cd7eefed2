import pencil from '@tabler/icons/outline/pencil.svg?raw';
import { html, nothing } from 'lit-html';
import { icon } from '../../../../lib/views';
import { ManagedList } from '../../../management';
import { shared } from '../../../state';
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
    superListExtendedView: () => ({
      content(form) {
        // A row's form may be open beneath a new guardian's.
        const idOf = (field: string) => `CorvantaResidentsTile${form.draft.isNew() ? 'New' : ''}Guardian${field}`;
        return form.fields({
          guardian_name: { ...third, label: 'Guardian Name', fieldId: idOf('GuardianName') },
          guardian_email: { ...third, label: 'Guardian Email', fieldId: idOf('GuardianEmail') },
          email_preference: { ...third, label: 'Email Preference', empty: 'Reporting Type', fieldId: idOf('EmailPreference') },
        });
      },
      remove: guardian => guardian.destroy(),
      closesOnNo: true,
    }),
  });

/** Who to turn to, a line each. */
export const guardiansOf = (resident: Resident) =>
  (resident.related('guardians')?.models ?? []).map(guardian => {
    const email = guardian.get('guardian_email');
    return html`<p>${guardian.displayText} ${email ? html`<a href="mailto:${email}">${email}</a>` : nothing}</p>`;
  });
