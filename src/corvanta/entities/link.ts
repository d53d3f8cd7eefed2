import { entity, one, text } from '../../lib/entity';

/** One of a property's quick links. */
export const Link = entity({
  display: 'link_name',
  fields: {
    link_name: text({ required: true, length: [1, 255], tip: 'The link name for your link' }),
    link_url: text({ required: true, pattern: 'link', tip: 'The link url for your link' }),
    link_category: text({ tip: 'The link category for your link' }),
    property_id: one('Corvanta.Property'),
  },
  access: { read: ['propertyStaff', 'ownProperty'], write: { propertyStaff: 'all' } },
  admin: { toldApartBy: ['property_id'] },
});
