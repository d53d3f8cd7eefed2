import { menuPages } from '../../pages';
import type { Caller, EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';

const productTourSlides = [
  '<h2>Welcome home</h2><p>Everything about your house, in your pocket.</p>',
  '<h2>Never miss a thing</h2><p>Events, notices and news from the people you live with.</p>',
  '<h2>We are here for you</h2><p>Day and night, somebody from the house is a tap away.</p>',
];

/** What the phone app's page says about this site. */
export function appConfig(caller: Caller) {
  const pages = menuPages(caller).filter(page => !page.home_page);
  return { productTourSlides, menu: pages.map(({ name, slug }) => ({ name, route: `core_app_page_tile/${slug}`, sortOrder: 5 })) };
}

export const appPageRules: EntityRules = {
  computed: { default_page: () => sql`(SELECT slug FROM ${tableOf('Core.Page')} WHERE home_page = 1 AND is_active = 1)` },
};
