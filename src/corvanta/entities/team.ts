import { entity, many, one, text } from '../../lib/entity';

export const Team = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255], tip: 'The name for your team' }),
    property_manager_id: one('Corvanta.PropertyManager', { control: 'InlineTable', label: 'Property Managers' }),
    team_members: many('Corvanta.TeamMember', { control: 'InlineTable', label: 'Team Members' }),
  },
  access: { read: ['corporate'] },
});
