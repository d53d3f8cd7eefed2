/*
 * Shows the team of one property and opens a form for whichever member is picked. The scope
 * supplies the property, the property its portfolio, and the members of that whole portfolio are
 * fetched before the view is built. The view then narrows them to the people who work at the
 * property, and hands the same property on to the form.
 */
import { html } from 'lit-html';
import { listOf, type EntityList } from '../../../lib/data';
import { screens } from '../../../lib/shell';
import { EmptyView, Tabs, View } from '../../../lib/views';
import { accountColumns, ManagedList, propertyTitle } from '../../management';
import { memberOf } from '../../records/members';
import type { Property } from '../../places';
import { redirectToMenu, scopeRoutes, type Scope } from '../../scope';
import { allPromise } from '../../state';
import { TeamMemberForm, worksAt, type TeamMember } from './member-form';

export default screens({
  title: 'Team',
  needs: { allPromise },
  routes: {
    '': redirectToMenu,
    ':userType/property/:id': scopeRoutes(showTeamMembers)[':userType/property/:id'],
    ':userType/property/:id/roles': () => undefined,
  },
});

async function showTeamMembers({ scopedProperties }: Scope) {
  // The `!` takes for granted that the scope holds at least one property; the next line reads from
  // it at once.
  const property = scopedProperties[0]!;
  const portfolio_id = property.get('portfolio_id');
  // Asked with an empty filter, the server would answer with everybody's team.
  if (!portfolio_id) return new EmptyView({ text: `${property.displayText} needs a portfolio before it can have a team.` });

  const teamMembers = await listOf('Corvanta.TeamMember').fetch({ expand: ['member_id', 'propertys'], params: { portfolio_id } });
  return new TeamView({ property, teamMembers });
}

class TeamView extends View<{ property: Property; teamMembers: EntityList<'Corvanta.TeamMember'> }> {
  override template() {
    const tabs = () => new Tabs({ tabs: [{ name: 'Members', view: () => this.makeList() }] });
    return html`${propertyTitle(this.options.property)}${this.place('tabs', tabs)}`;
  }

  private makeList() {
    const { property, teamMembers } = this.options;
    return new ManagedList<TeamMember>({
      superListCollection: teamMembers,
      // The fetch asks by portfolio, so its answer can include people from sister properties.
      // Without this filter they would be listed here as well.
      superListFilter: member => worksAt(member, property),
      superListColumns: [
        { heading: 'First Name', cell: member => memberOf(member)?.get('firstname') ?? member.get('member_name') },
        { heading: 'Last Name', cell: member => memberOf(member)?.get('lastname') },
        { heading: 'email', cell: member => memberOf(member)?.get('email') },
        { heading: 'Role', key: 'roletitle' },
        ...accountColumns<TeamMember>(),
      ],
      superListExtendedView: member => new TeamMemberForm(member, property),
    });
  }
}
