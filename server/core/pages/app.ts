import bell from '@tabler/icons/outline/bell.svg?raw';
import calendar from '@tabler/icons/outline/calendar-event.svg?raw';
import care from '@tabler/icons/outline/heart-handshake.svg?raw';
import home from '@tabler/icons/outline/home-heart.svg?raw';
import key from '@tabler/icons/outline/key.svg?raw';
import message from '@tabler/icons/outline/message-circle.svg?raw';
import moon from '@tabler/icons/outline/moon-stars.svg?raw';
import parcel from '@tabler/icons/outline/package.svg?raw';
import ticket from '@tabler/icons/outline/ticket.svg?raw';
import { menuPages } from '../../pages';
import type { Caller, EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

/** A large sign between two small ones, above the words. */
const slide = (signs: string[], title: string, text: string) => `<figure>${signs.join('')}</figure><h2>${title}</h2><p>${text}</p>`;

const productTourSlides = [
  slide([home, key, parcel], 'Welcome home', 'Everything about your house, in your pocket.'),
  slide([calendar, ticket, bell], 'Never miss a thing', 'Events, notices and news from the people you live with.'),
  slide([care, moon, message], 'We are here for you', 'Day and night, somebody from the house is a tap away.'),
];

/** What the phone app's page says about this site. */
export function appConfig(caller: Caller) {
  const pages = menuPages(caller).filter(page => !page.home_page);
  // By its id the app finds every page. Of an address it reads only the part before a slash, and takes a number for an id.
  return { productTourSlides, menu: pages.map(({ id, name }) => ({ name, route: `core_app_page_tile/${id}`, sortOrder: 5 })) };
}

export const appPageRules: EntityRules = {
  computed: { default_page: () => sql`(SELECT id FROM ${tableOf('Core.Page')} WHERE home_page = 1 AND is_active = 1)` },
};
