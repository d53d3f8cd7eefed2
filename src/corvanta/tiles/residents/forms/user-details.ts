import { html } from 'lit-html';
import { TextField } from '../../../../lib/controls';
import { recordOf, type AnyRecord } from '../../../../lib/data';
import { check, type Errors } from '../../../../lib/entity';
import { View } from '../../../../lib/views';
import { newPasswordNote } from '../../../management';
import type { Resident } from '../given';

interface Options {
  /** A form's draft: the fields write straight into it and its member. */
  model: Resident;
  fieldsDisabled?: boolean;
  /** Its address is shown, locked, in place of the member's. */
  customEmail?: AnyRecord;
}

const memberMessages: Errors = { firstname: 'Firstname is required', lastname: 'Lastname is required', email: 'Valid email is required' };

/** A resident's name and address, and the password of a new one. */
export class UserDetails extends View<Options> {
  static override className = 'user-details';

  private readonly member = this.model.related('member_id') ?? recordOf('Core.Member', { active: 1 });

  constructor(options: Options) {
    super(options);
    const { model, member } = this;
    // Where the person is gone, a new one joins the resident as soon as something is entered.
    if (!model.related('member_id')) this.el.addEventListener('written', () => model.set({ _member_id: member }), { once: true });
    // Somebody who was stored with one name only can still be put into another room.
    const storedFaults = member.isNew() ? {} : check(member.entity, member.attributes);
    member.checks = values => {
      const faults = check(member.entity, values);
      return Object.fromEntries(Object.entries(memberMessages).filter(([key]) => faults[key] && !storedFaults[key]));
    };
  }

  override template() {
    const {
      model,
      member,
      options: { customEmail },
    } = this;
    return html`
      ${this.field(member, 'firstname', 'First name')}
      ${this.field(member, 'lastname', 'Last name')}
      ${this.field(customEmail ?? member, 'email', 'Email address', { placeholder: 'Email', ...(customEmail && { disabled: true }) })}
      ${
        model.isNew()
          ? [
              this.field(model, 'password', 'Password', { required: true, autocomplete: 'new-password', notes: newPasswordNote }),
              this.field(model, 'confirm_password', 'Confirm password', { required: true, autocomplete: 'new-password' }),
            ]
          : []
      }`;
  }

  private field(model: AnyRecord, name: string, label: string, more: object = {}) {
    return this.place(
      name,
      () => new TextField({ model, name, label, placeholder: label, disabled: this.options.fieldsDisabled, ...more }),
    );
  }
}
