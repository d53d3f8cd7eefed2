/*
 * Describes one point of a polygon; both numbers are required, property staff may read it, and
 * corporate may write it.
 */
import { entity, number, one } from '../../lib/entity';

export const Coordinate = entity({
  display: 'longitude',
  fields: {
    longitude: number({ required: true }),
    latitude: number({ required: true }),
    polygon_id: one('Corvanta.Polygon'),
  },
  access: { read: ['propertyStaff'], write: { corporate: 'all' } },
  admin: { list: false, columns: ['longitude', 'latitude', 'polygon_id'], toldApartBy: ['latitude', 'polygon_id'] },
});
