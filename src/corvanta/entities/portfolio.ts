import { entity, many, number, one, text } from '../../lib/entity';

/** A group of properties in one region. Without a name it is a ghost: it stands for one property that belongs to no real portfolio. */
export const Portfolio = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text({ length: [1, 255] }),
    has_propertys: many('Corvanta.Property', { label: 'Has property' }),
    team_members: many('Corvanta.TeamMember', { label: 'Team Member' }),
    property_manager_id: one('Corvanta.PropertyManager', { far: 'manages_portfolios' }),
    general_manager_id: one('Corvanta.PropertyManager', { far: 'general_managers', keeps: 'portfolios have them as General Manager' }),
    pelbrook_staff_id: one('Corvanta.PelbrookStaff'),
    events: many('Corvanta.Event', { label: 'Event' }),
    posts: many('Corvanta.Post', { label: 'Post' }),
    region_id: one('Corvanta.Region', { keeps: 'portfolios or properties lie in it' }),
    team_id: number({ control: false }),
  },
  access: { read: ['propertyStaff', { outsider: ['name', 'region_id', 'has_propertys'] }], write: { corporate: 'all' } },
  admin: { requires: ['name'] },
});
