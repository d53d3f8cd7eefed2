import { one, text, type Entity, type Row } from '../lib/entity';

export { person } from '../core/role-fields';

/** What everybody may change of their own record. Their member, which travels along, has rights of its own. */
export const ownAccount = ['password', 'confirm_password'] as const;

/** Where reports about minors go. One that was chosen without an address would reach nobody, and its list would go on naming it. */
export const reportAddress = (tip?: string) =>
  text({ pattern: 'email', tip, required: ({ email_preference: report }: Row) => !!report && report !== 'none' });

/** Who made an event or a post: one of them, by the kind of person. */
export const creators = {
  property_manager_id: one('Corvanta.PropertyManager', { label: 'Property Manager' }),
  corporate_manager_id: one('Corvanta.CorporateManager', { label: 'Corporate Manager' }),
  pelbrook_staff_id: one('Corvanta.PelbrookStaff', { label: 'Pelbrook Staff' }),
  team_member_id: one('Corvanta.TeamMember', { label: 'Team Member' }),
};
export const creatorKeys = Object.keys(creators) as (keyof typeof creators)[];

/** The one in which this person stands. */
export const creatorKeyOf = (user?: { entity: Entity }) => creatorKeys.find(key => creators[key].to === user?.entity.name);
