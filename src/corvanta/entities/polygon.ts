import { entity, many, one, text } from '../../lib/entity';

/** The outline of a sub region: its coordinates in their order, the last joined to the first. */
export const Polygon = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text({ required: true }),
    color: text({ pattern: /^#([\da-f]{3}){1,2}$/i, message: 'Please enter a valid hex colour value' }),
    coordinates: many('Corvanta.Coordinate', { owned: true, indivisible: true, control: 'InlineTable' }),
    sub_region_id: one('Corvanta.SubRegion', { far: 'polygon_id' }),
  },
  access: { read: ['propertyStaff'], write: { corporate: 'all' } },
  admin: { toldApartBy: ['sub_region_id.property_id'], list: false, filters: [], editCancel: false },
});
