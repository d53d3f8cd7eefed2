/*
 * Declares a team with its members and one property manager.
 */
import { entity, many, one, text } from '../../lib/entity';

/**
 * Access names corporate as readers and lists no writers, unlike Region or Role.
 */
export const Team = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text({ required: true, length: [1, 255], tip: 'The name for your team' }),
    property_manager_id: one('Corvanta.PropertyManager', { control: 'InlineTable', label: 'Property Managers' }),
    team_members: many('Corvanta.TeamMember', { control: 'InlineTable' }),
  },
  access: { read: ['corporate'] },
});
