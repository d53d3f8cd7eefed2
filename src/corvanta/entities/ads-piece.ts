/*
 * Describes an advertisement with its image, texts, link and coupon code, tied to one property
 * manager; no field is required, and the hyperlink has to fit the link pattern.
 */
import { entity, image, one, text } from '../../lib/entity';

export const AdsPiece = entity({
  display: 'title',
  fields: {
    cover_image: image(),
    title: text({ tip: 'The title for your ads piece' }),
    link_title: text({ tip: 'The link title for your ads piece' }),
    hyperlink: text({ pattern: 'link', tip: 'The hyperlink for your ads piece' }),
    details: text({ tip: 'The details for your ads piece' }),
    coupon_code: text({ tip: 'The coupon code for your ads piece' }),
    property_manager_id: one('Corvanta.PropertyManager', { label: 'Property Manager' }),
  },
});
