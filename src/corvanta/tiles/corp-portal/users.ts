import { html } from 'lit-html';
import type { Form } from '../../../lib/controls';
import type { RecordOf } from '../../../lib/data';
import { Tabs } from '../../../lib/views';
import { accountList, MemberForm, titled } from '../../management';
import { shared } from '../../state';

type Staff = RecordOf<'Corvanta.PelbrookStaff'>;

export const usersTabs = () =>
  titled(
    'Users',
    new Tabs({
      tabs: [
        {
          name: 'Pelbrook Staff',
          route: 'pelbrook-staff',
          view: () => accountList<Staff>(shared.currentPelbrookStaff, () => new StaffForm()),
        },
        { name: 'Corporate Admins.', route: 'corporate-admins.', view: () => accountList(shared.currentCorporateAdmins) },
      ],
    }),
  );

class StaffForm extends MemberForm<Staff> {
  override content(form: Form<Staff>) {
    const own = form.fields({
      manage_propertys: {
        label: 'Assigned Properties',
        placeholder: 'Add a property',
        control: 'ChipsView',
        collection: shared.currentProperties,
        displayLimit: 10,
        addCustomChipItem: false,
        width: 'medium-8',
      },
      contact_number: { label: 'Contact number', fieldId: 'CorvantaStaffContact', placeholder: 'e.g. +61XXXXXXXXX', width: 'medium-4' },
    });
    return html`${super.content(form)}${own}`;
  }

  override modelExpand() {
    return { ...super.modelExpand(), manage_propertys: [] };
  }
}
