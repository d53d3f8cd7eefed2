import { html, nothing } from 'lit-html';
import { recordOf } from '../../../../lib/data';
import type { AddFormOptions, Guardian, Resident, RowFormOptions } from '../given';
import { AddForm, EditForm, type Content } from './frames';

const third = { width: 'medium-4', tooltip: '' };
const fields: Content<Guardian>['fields'] = {
  guardian_name: { ...third, label: 'Guardian Name' },
  guardian_email: { ...third, label: 'Guardian Email' },
  email_preference: { ...third, label: 'Email Preference', empty: 'Reporting Type' },
};

export class GuardianEditForm extends EditForm<Guardian> {
  constructor(options: RowFormOptions<Guardian>) {
    super(options, { formId: 'CorvantaResidentsTileGuardian', fields });
  }
}

export class GuardianAddForm extends AddForm<Guardian> {
  constructor(options: AddFormOptions<Guardian>) {
    // With ids of its own: a row's form may be open beneath it.
    super(options, recordOf('Corvanta.Guardian'), { formId: 'CorvantaResidentsTileNewGuardian', fields });
  }
}

/** Who to turn to, a line each. */
export const guardiansOf = (resident: Resident) =>
  (resident.related('guardians')?.models ?? []).map(guardian => {
    const email = guardian.get('guardian_email');
    return html`<p>${guardian.displayText} ${email ? html`<a href="mailto:${email}">${email}</a>` : nothing}</p>`;
  });
