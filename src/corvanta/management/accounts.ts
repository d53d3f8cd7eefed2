import { html, nothing } from 'lit-html';
import type { Form, FormField } from '../../lib/controls';
import { recordOf, type AnyRecord, type ListOf } from '../../lib/data';
import { isOn } from '../../lib/entity';
import { isOwnAccount } from '../../lib/session';
import { busy, showMessage, type Column } from '../../lib/views';
import { livesHere, lossOfLogin } from '../records/leaving';
import { expandCoreMemberName, memberOf, resendRegistrationEmail } from '../records/members';
import { shared } from '../state';
import { switchLogin } from '../views';
import { ManagedList } from './managed-list';
import type { InstanceView } from './frames';

const expand = ['member_id'];
const cannotInvite = 'Cannot send activation email to active members';

/** What goes on without somebody who works here. Calls for help, and who has answered "Poor", would reach only them. */
const goesOn = "Any scheduled posts still go out, and any alerts and reports still go to them until you change the property's settings.";

/** Their app goes silent with the login, and nobody who ends a job thinks of that. */
const asResident = 'They live here, too, and would get no more welfare checks. To end only their work, remove them from this list instead.';

export const memberFields = {
  firstname: { label: 'First Name', width: 'medium-4' },
  lastname: { label: 'Last Name', width: 'medium-4' },
  email: { label: 'Email', width: 'medium-4' },
} satisfies { [name: string]: FormField };

/** "Re-invite" sounds as if a first letter had gone out by itself. */
export const newPasswordNote = 'At least 12 characters. Please give it to them yourself.';

export function passwordFields(account: AnyRecord): { [name: string]: FormField } {
  const both = { width: 'medium-4', autocomplete: 'new-password', required: account.isNew() };
  const notes = () => (account.isNew() ? newPasswordNote : 'Left empty, it stays as it is');
  return { password: { ...both, notes }, confirm_password: both };
}

/** Name, address and password of an account. */
export class MemberForm<R extends AnyRecord> implements InstanceView<R> {
  content(form: Form<R>): unknown {
    return form.fields({ member_id: { fields: memberFields }, ...passwordFields(form.draft) });
  }

  /** Where the person behind an account is gone, it gets a new one. */
  onOpen({ draft }: Form<R>) {
    if (!memberOf(draft)) draft.set({ _member_id: recordOf('Core.Member') }, { silent: true });
  }

  modelExpand(): object {
    return { _member_id: recordOf('Core.Member') };
  }

  preSave(draft: R, _form: Form<R>): boolean | Promise<boolean> {
    return expandCoreMemberName(draft);
  }

  async save(draft: R) {
    const stored = await draft.save({}, { expand });
    const own: AnyRecord | undefined = shared.currentUser;
    if (own && isOwnAccount(stored) && own.entity === stored.entity) own.take(stored); // The bar shows the name.
    return stored;
  }

  lossOf(account: R) {
    return `${this.endOf(account)}\n${goesOn}`;
  }

  /** What the removal ends for the person. */
  protected endOf(account: R) {
    return lossOfLogin(account);
  }
}

export const accountList = <R extends AnyRecord>(accounts: ListOf<R>, form: () => InstanceView<R> = () => new MemberForm()) =>
  new ManagedList<R>({
    superListCollection: accounts,
    superListColumns: [{ heading: 'Name', cell: account => account.text('member_name') }, ...accountColumns<R>()],
    superListExtendedView: form,
  });

export const accountColumns = <R extends AnyRecord>(): Column<R>[] => [
  { heading: 'Invite', order: false, cell: account => (memberOf(account) ? inviteButton(account) : nothing) },
  {
    heading: 'Change Status',
    order: false,
    cell: account => (memberOf(account) && !isOwnAccount(account) ? statusButton(account) : nothing),
  },
];

const isActive = (account: AnyRecord) => isOn(memberOf(account)?.get('active'));

/** The "Re-invite" button. For an active person it says why there is nothing to send, so it can still be pressed. */
function inviteButton(account: AnyRecord) {
  const isBarred = isActive(account);
  const press = (event: Event) => (isBarred ? showMessage('message', cannotInvite) : busy(event, () => invite(account)));
  return html`
    <button type="button" class="button small quiet resend-button ${isBarred ? 'disabled' : ''}" aria-disabled=${isBarred}
      title=${isBarred ? cannotInvite : nothing} @click=${press}>Re-invite</button>`;
}

function statusButton(account: AnyRecord) {
  const [label, className] = isActive(account) ? ['Deactivate', 'deactivate-button'] : ['Activate', 'activate-button'];
  const press = (event: Event) => busy(event, () => setActive(account, !isActive(account)));
  return html`<button type="button" class="button small quiet ${className}" @click=${press}>${label}</button>`;
}

async function invite(account: AnyRecord) {
  await resendRegistrationEmail({ member_id: memberOf(account)!.id! });
  showMessage('success', `The registration email has been sent to ${account.displayText} again.`);
}

async function setActive(account: AnyRecord, active: boolean) {
  const save = async () => {
    const sent = account.copy();
    memberOf(sent)!.set({ active: active ? 1 : 0 });
    account.take(await sent.save({}, { expand }));
  };
  // The button stands in a row that says no more than a name.
  const who = [account.displayText, memberOf(account)!.get('email')].filter(Boolean).join(', ');
  return switchLogin(who, active, save, !active && (await livesHere(account)) ? asResident : goesOn);
}
