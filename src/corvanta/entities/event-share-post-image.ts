import { entity, flag, image, one } from '../../lib/entity';

/** A photo of an event that has taken place. */
export const EventSharePostImage = entity({
  display: 'image',
  fields: {
    event_id: one('Corvanta.Event'),
    image: image(),
    delete_image: flag({ transient: true, control: false }),
  },
  access: { read: ['propertyStaff', 'author', 'audience', 'visitor'], write: { author: 'all' } },
  admin: { columns: ['event_id', 'image'], toldApartBy: ['event_id', 'event_id.property_id', 'event_id.portfolio_id'] },
});
