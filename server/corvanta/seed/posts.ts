/*
 * Writes the notice boards of all houses, three library templates and the pieces of advertising,
 * all from one list of ten texts. Every house starts at a different place in that list, so that
 * neighbouring boards do not look alike. It needs world.corporateManager, the hosts of the houses
 * and at least one property manager, so seedStaff has to run first.
 */
import type { PostType } from '../../../src/corvanta/values';
import type { Row } from '../../database';
import { at, minutesAgo } from './clock';
import type { House, World } from './world';

/**
 * The last element holds columns that only some texts have, such as a link or a coupon. It is
 * spread over the common ones.
 */
type Text = [type: PostType, title: string, details: string, picture: string, more?: Row];

/**
 * Positions matter here: seedPosts takes templates from 0, 5 and 7, and the first text is the
 * newest post of the first house, which a test expects by its title.
 */
const texts: Text[] = [
  ['alert', 'Fire alarm test at 10:00', 'It lasts ten minutes. You can stay in your room.', 'alarm'],
  ['notice', 'The parcel lockers have moved', 'They now stand beside the bike shed. Your code stays the same.', 'package'],
  [
    'ad',
    'Two for one at Milo’s Noodle Bar',
    'Show your resident ID at the counter until Sunday. Vegetarian and gluten-free bowls count too.',
    'dumplings',
    { link_title: 'See the menu', hyperlink: 'https://milos.example.org/menu', coupon_code: 'WATTLE2' },
  ],
  ['alert', 'Lift B stands still on Thursday', 'It gets new cables from 8 am to 4 pm. Lift A runs as usual.', 'elevator'],
  [
    'ad',
    'Ten dollars off your first haircut',
    'Walk in at The Corner Chair on any weekday and show your resident ID.',
    'scissors',
    { link_title: 'Opening hours', hyperlink: 'https://cornerchair.example.org', coupon_code: 'FRESH10' },
  ],
  [
    'notice',
    'Quiet hours before the exams',
    'For the next two weeks the house is quiet from 8 pm. The study rooms stay open all night.',
    'moon-stars',
  ],
  ['notice', 'New opening hours of the gym', 'From Monday it opens at 5:30 am and closes at 11 pm, every day of the week.', 'barbell'],
  ['alert', 'Hot water back by noon', 'The plumber is replacing a valve. Cold water runs on all floors.', 'droplet'],
  [
    'ad',
    'Bike hire for residents',
    'Five dollars a day with helmet and lock. The first day is free.',
    'bike',
    { link_title: 'Book a bike', hyperlink: 'https://spokes.example.org/residents' },
  ],
  [
    'notice',
    'Lost: one grey cat, answers to Biscuit',
    'Our neighbour’s cat was last seen in the courtyard. Please tell the front desk.',
    'cat',
  ],
];

/** How many minutes old the published posts of a house are, newest first. */
const ages = [5, 180, 1500, ...[4, 9, 15, 24, 40, 70, 110, 160, 220, 290].map(days => days * 1440)];

export function seedPosts(world: World) {
  const { seed, houses, picture, corporateManager } = world;
  for (const [index, house] of houses.entries()) seedHousePosts(world, house, index);
  // Fire alarm, quiet hours and hot water. The template columns are spread last, and these posts
  // get no house, portfolio or host.
  for (const text of [texts[0]!, texts[5]!, texts[7]!]) {
    const template = { is_library: 1, corporate_manager_id: corporateManager, created: at(-300, '10:00') };
    seed.insert('Corvanta.Post', { ...valuesOf(world, text), ...template });
  }
  // Throws if there is no property manager yet. The lowest id is the general manager whom
  // seedStaff inserts before the others.
  const { id: property_manager_id } = seed.server.records('Corvanta.PropertyManager').first({ sort: 'id' })!;
  for (const [, title, details, drawing, more] of texts.filter(([type]) => type === 'ad')) {
    seed.insert('Corvanta.AdsPiece', { title, details, ...more, cover_image: picture(drawing), property_manager_id });
  }
}

/**
 * Turns a text into post columns. Only alerts get push_to_mobile_os 1; a key in more would replace
 * a common one.
 */
const valuesOf = ({ picture }: World, [type, title, details, drawing, more]: Text) => ({
  type,
  title,
  details,
  feature_image: picture(drawing),
  push_to_mobile_app: 1,
  push_to_mobile_os: Number(type === 'alert'),
  ...more,
});

function seedHousePosts(world: World, house: House, offset: number) {
  // The text index wraps around: in house 3, post 8 uses text 11 % 10 = 1. There are thirteen ages
  // for ten texts, so the three oldest posts repeat the texts of the three newest. The values
  // passed in are spread last.
  const post = (index: number, values: Row) =>
    world.seed.insert('Corvanta.Post', {
      ...valuesOf(world, texts[(index + offset) % texts.length]!),
      propertys: [house.id],
      portfolios: [house.portfolio],
      pelbrook_staff_id: house.host,
      ...values,
    });
  // The houses' posts are minutes apart: however slow the machine is, the newest is that of the first house.
  for (const [index, age] of [...ages.entries()].reverse()) post(index, { is_published: 1, created: minutesAgo(age + offset) });
  // Three posts without is_published, created one, two and three days ago: 6 - 7 = -1, and so on.
  for (const index of [7, 8, 9]) post(index, { created: at(6 - index, '14:10') });
  // One post that waits: it was written yesterday, is due in three days and ends two weeks after
  // that.
  post(5, { is_scheduled: 1, schedule_date: at(3, '09:00'), end_date: at(17, '21:00'), created: at(-1, '16:20') });
}
