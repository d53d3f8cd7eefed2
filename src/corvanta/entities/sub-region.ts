import { entity, one, text } from '../../lib/entity';

/** An area inside a property, outlined on its map. */
export const SubRegion = entity({
  display: 'name',
  fields: {
    name: text({ required: true }),
    polygon_id: one('Corvanta.Polygon', { owned: true, far: 'sub_region_id', control: 'InlineTable', label: 'Polygons' }),
    property_id: one('Corvanta.Property'),
  },
  access: { read: ['propertyStaff'], write: { corporate: 'all' } },
  admin: { list: false, columns: ['name', 'property_id'], toldApartBy: ['property_id'] },
});
