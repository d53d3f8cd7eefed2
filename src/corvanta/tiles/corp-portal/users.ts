/*
 * Builds the Users screen with one tab for Pelbrook staff and one for corporate admins, both
 * listing accounts from shared collections. Staff accounts get a form of their own, which extends
 * the common member form with properties and a contact number.
 */
import { html } from 'lit-html';
import type { Form } from '../../../lib/controls';
import type { RecordOf } from '../../../lib/data';
import { compareIds } from '../../../lib/entity';
import { Tabs } from '../../../lib/views';
import { accountList, MemberForm, titled } from '../../management';
import { realPortfoliosOnly } from '../../places';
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
          // A new form is made on each call, so no two edits share one.
          view: () => accountList<Staff>(shared.currentPelbrookStaff, () => new StaffForm()),
        },
        {
          name: 'Corporate Admins.',
          route: 'corporate-admins.',
          view: () => accountList(shared.currentCorporateAdmins),
        },
      ],
    }),
  );

class StaffForm extends MemberForm<Staff> {
  override content(form: Form<Staff>) {
    // Unnamed portfolios that belong to a single property are left out, since they would add
    // nothing readable to the note below.
    const portfolios = shared.currentPortfolios.models.filter(realPortfoliosOnly);
    const led = portfolios.filter(portfolio => compareIds(portfolio.get('pelbrook_staff_id'), form.draft.id));
    // Stays an empty string when the person leads no portfolio, and the note then has no text. Two
    // portfolios read as "North, South".
    const names = led.map(portfolio => portfolio.get('name')).join(', ');
    const own = form.fields({
      manage_propertys: {
        label: 'Assigned Properties',
        placeholder: 'Add a property',
        control: 'ChipsView',
        collection: shared.currentProperties,
        displayLimit: 10,
        addCustomChipItem: false,
        // A property that is taken off here would otherwise seem to be out of their sight.
        notes: names && `Also looks after every property in these portfolios: ${names}. To change that, edit the portfolio.`,
        width: 'medium-8',
      },
      contact_number: { label: 'Contact number', fieldId: 'CorvantaStaffContact', placeholder: 'e.g. +61XXXXXXXXX', width: 'medium-4' },
    });
    // The common member fields come first, followed by those for staff.
    return html`${super.content(form)}${own}`;
  }

  override modelExpand() {
    // Extends the relations of the base class. Without the spread, those that the common fields
    // rely on would no longer be asked for.
    return { ...super.modelExpand(), manage_propertys: [] };
  }
}
