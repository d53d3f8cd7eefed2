import { html } from 'lit-html';
import type { Control, Form } from '../../../lib/controls';
import { recordOf, unlessMissing, type RecordOf } from '../../../lib/data';
import { compareIds, type Row } from '../../../lib/entity';
import { getLogger } from '../../../lib/log';
import { alert, confirm } from '../../../lib/views';
import { memberFields, MemberForm, passwordFields } from '../../management';
import { destroyWithLogin } from '../../records/leaving';
import { memberOf } from '../../records/members';
import type { Property } from '../../places';

export type TeamMember = RecordOf<'Corvanta.TeamMember'>;

export const worksAt = (member: TeamMember, property: Property) => !!member.get('propertys')?.some(id => compareIds(id, property.id));

const expand = ['member_id', 'propertys'] as const;

/** A member of one property's team. An address that belongs to somebody elsewhere in the portfolio brings that person here. */
export class TeamMemberForm extends MemberForm<TeamMember> {
  readonly closesOnNo = true;
  /** The latest lookup, and whether it lets the address through. */
  private lookup = Promise.resolve(true);
  private reused?: TeamMember;

  constructor(
    private readonly member: TeamMember,
    private readonly property: Property,
  ) {
    super();
  }

  override content(form: Form<TeamMember>) {
    const { firstname, lastname } = memberFields;
    const email = { ...memberFields.email, fieldId: this.member.isNew() ? 'CorvantaTeamManagementTileTeamMembersEmail' : undefined };
    const fields = {
      member_id: { fields: { email, firstname, lastname } },
      roletitle: { label: 'Role', width: 'medium-4' },
      ...passwordFields(form.draft),
    };
    return html`${form.fields(fields)}<div role="status" class="found">${this.reused && html`<p>${this.introduce(this.reused)}</p>`}</div>`;
  }

  override modelExpand() {
    return { ...super.modelExpand(), portfolio_id: this.property.get('portfolio_id'), propertys: [this.property.id] };
  }

  onChange({ name }: Control, form: Form<TeamMember>) {
    if (name === 'email') this.lookup = this.lookupEmail(form);
  }

  override async preSave(draft: TeamMember, form: Form<TeamMember>) {
    if (!(await this.lookup)) return false;
    // In the row of somebody else, "Update" may have been pressed before it could be read who was found.
    const isMeant = !this.reused || this.member.isNew() || (await confirm(this.introduce(this.reused), { title: 'Add to the team' }));
    return isMeant && super.preSave(draft, form);
  }

  override save(draft: TeamMember) {
    return this.reused ? this.addReused(this.reused) : super.save(draft);
  }

  protected override endOf(member: TeamMember) {
    return `${member.displayText} leaves the team of ${this.property.displayText}, and can no longer log in without another team or role.`;
  }

  /** Takes the person off this property, or deletes them with their login if it was their last. Only the server knows for sure. */
  async remove(member: TeamMember) {
    const latest = await recordOf('Corvanta.TeamMember', { id: member.id })
      .fetch({ expand: ['propertys'] })
      .catch(unlessMissing);
    const others = latest?.get('propertys')?.filter(id => !compareIds(id, this.property.id)) ?? [];
    if (!others.length) return destroyWithLogin(member);
    return member.update({ propertys: others }, { amend: withoutPerson });
  }

  private async lookupEmail(form: Form<TeamMember>) {
    const person = memberOf(form.draft)!;
    const email = person.text('email').trim();
    person.set({ email });
    this.reuse(undefined, form);
    if (!email || email.toLowerCase() === memberOf(this.member)?.text('email').toLowerCase()) return true;

    const query = { params: { CoreUser_email: email, expand: ['member_id', 'portfolio', 'propertys'] } };
    const found = await recordOf('Corvanta.TeamMember')
      .fetch(query, { suppressSpinner: true })
      .catch(() => undefined);
    if (email !== person.get('email') || form.isDestroyed) return false;

    const objection = found ? this.objectionTo(found) : 'something went wrong fetching the team member ';
    if (objection) void this.refuse(objection, form);
    else if (Number(found!.id) > 0) this.reuse(found, form);
    else getLogger('VESKA.Corvanta').info('New email address used.');
    return !objection;
  }

  private objectionTo(found: TeamMember) {
    if (!(Number(found.id) > 0)) return;
    // Whose properties have gone is free to work anywhere. Of those whom this person may not see, the server does not name any.
    const isFree = found.get('propertys')?.length === 0;
    const isOurs = compareIds(found.get('portfolio_id'), this.property.get('portfolio_id'));
    if (!isFree && !isOurs) return 'Team member belongs to another portfolio';
    if (worksAt(found, this.property)) return 'Team member already exists in this property';
  }

  private async refuse(objection: string, form: Form<TeamMember>) {
    await alert(objection, { title: 'Email exists', warning: true });
    memberOf(form.draft)!.set({ email: '' });
    this.lookup = Promise.resolve(true); // From here on the form itself says that the address is missing.
    form.control('email')?.focus();
  }

  /** Shows the person who was found, or forgets them again when the address has changed. Only the address can be changed meanwhile. */
  private reuse(found: TeamMember | undefined, form: Form<TeamMember>) {
    if (found === this.reused) return;
    this.reused = found;
    const others = form.controls.filter(({ name }) => name !== 'email');
    for (const control of others) void control.settle(); // What is half typed would stand there in place of what was found.
    const shown = found ?? this.member;
    const { id = null, firstname = null, lastname = null } = memberOf(shown)?.attributes ?? {};
    memberOf(form.draft)!.set({ id, firstname, lastname }, { fromServer: true }); // A name that they lack cannot be asked for here.
    // With an id the form asks for no password. Only `addReused` sends anything then.
    form.draft.set({ id: shown.id ?? null, roletitle: shown.get('roletitle'), password: null, confirm_password: null });
    for (const control of others) control.setReadOnly(!!found);
    form.render();
  }

  private introduce(found: TeamMember) {
    const former = this.member.isNew() ? '' : ` ${this.member.displayText} stays as they are.`;
    return `${found.displayText} has a login already, and joins this team with it.${former}`;
  }

  private addReused(reused: TeamMember) {
    const propertys = [...(reused.get('propertys') ?? []), this.property.id!];
    return reused.update({ portfolio_id: this.property.get('portfolio_id'), propertys }, { expand });
  }
}

/** The person keeps their account as it is. */
function withoutPerson(body: Row) {
  const { member_id: _, _member_id: __, ...membership } = body;
  return membership;
}
