import { one, secret, text, validators, type Rule } from '../lib/entity';

/** A promoted member has a login already, and some forms put the password on the new member. */
const passwordOfNewLogin: Rule = (value, about) => {
  const { member_id: id, _member_id: member } = about.values;
  const isNewMember = !id && (id === 0 || !!member);
  return isNewMember && validators.requiredPasswordIfNew(value || (member?.attributes ?? member)?.password, about);
};

/** The first fields of every record that stands on a member. The password is the login's. */
export const person = {
  member_id: one('Core.Member', {
    owned: true,
    far: false,
    expand: 'member_id',
    required: true,
    min: 0,
    message: 'Please add a member',
    control: 'MemberFields',
  }),
  member_name: text({ label: 'Name', computed: true }),
  password: secret({ transient: true, on: 'create', rules: [passwordOfNewLogin] }),
  confirm_password: secret({ transient: true, on: 'create', equalTo: 'password', label: 'Confirm Password' }),
};
