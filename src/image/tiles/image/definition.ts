import { check, derive, flag, image, number, text, tile, type Options, type Rule } from '../../../lib/entity';
import { labelFormOf } from '../../values';

/** Rules that hold only while a type is chosen: the settings of another type are out of sight, and could not be mended. */
const whileType = (typeKey: string, type: string, options: Options): Rule[] => [
  (value, { key, label, values }) =>
    labelFormOf(values[typeKey]) === type &&
    check(derive('', 'Setting', { fields: { [key]: number({ ...options, label }) } }), { [key]: value })[key],
];

const lightboxSize = (initial: number) => number({ initial, rules: whileType('link_type', 'Lightbox', { min: 0, pattern: 'digits' }) });

/** A stored picture, perhaps with a link. */
export const ImageTile = tile({
  fields: {
    image: { ...image(), initial: 0 },
    link: text({ pattern: 'url', tip: 'The web address that the image leads to' }),
    nofollow: flag({ initial: 0, tip: 'Asks search engines not to follow the link' }),
    link_type: text({ initial: 'New Tab', required: true }),
    lightbox_width: lightboxSize(500),
    lightbox_height: lightboxSize(300),
    width_type: text({ initial: 'Stretch', required: true }),
    width: number({
      initial: 100,
      tip: "In percent of the image's own width",
      rules: whileType('width_type', 'Manual', { between: [0, 100], pattern: 'digits' }),
    }),
    alterative_text: text({ label: 'Alternative text', tip: 'What the image shows, for people who cannot see it' }),
  },
  load: () => import('./screens'),
  admin: { extension: () => import('./administration') },
});
