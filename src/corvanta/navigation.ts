import { config } from '../lib/config';
import { serverAddress, type AnyRecord } from '../lib/data';
import { addressHistory, navigate } from '../lib/shell';
import { device } from '../platform/device';
import type { Portfolio, Property } from './places';
import { shared } from './state';

/** The page on which staff choose a portfolio or a property. */
export const portfolioMenuPath = '/portfolio-menu';

/** The staff's pages, each with its tile. Those below them are the tile's: "/events/corporate/portfolio/4". */
export const sections = {
  residents: 'corvanta_residents_tile',
  posts: 'corvanta_main_posts_tile',
  events: 'corvanta_main_events_tile',
  universities: 'corvanta_university_list_tile',
  corporate: 'corvanta_corp_portal_tile',
  'property-settings': 'corvanta_property_settings_tile',
  'property-panes': 'corvanta_property_settings_tile_tile',
  team: 'corvanta_team_management_tile',
  'property-lists': 'corvanta_property_lists_tile',
  'property-manager': 'corvanta_property_manager_tile',
  'admin-users': 'corvanta_admin_users_tile',
};

const userTypes: { [role: string]: string } = {
  CorporateManager: 'corporate',
  PropertyManager: 'property-manager',
  TeamMember: 'property-manager',
  PelbrookStaff: 'pelbrook-staff',
};

/** The word for the person's kind in the portal's addresses. Residents have none. */
export const userTypeOf = (user?: AnyRecord) => userTypes[user?.entity.entityName ?? ''];

/** A section of the portal for one place: "/events/corporate/portfolio/4". An administrator has no role, and sees what managers see. */
export const addressOf = (section: string, place: Portfolio | Property) =>
  `/${section}/${userTypeOf(shared.currentUser) ?? 'corporate'}/${place.entity.entityName.toLowerCase()}/${place.id}`;

/** What follows the section in a path. The residents' pages end in the name of a tab, which no other section has. */
export function makeSubRoutes(path = currentPath()) {
  const [section, ...further] = path.split('/').filter(Boolean);
  if (section !== 'residents') return further;
  return /^(portfolio|property)$/.test(further[1] ?? '') ? further.slice(0, 3) : [];
}

/** The browser's own address follows a moment later. */
export const currentPath = () => (config.historyRoot ? config.historyRoot + addressHistory.address.split('?')[0] : location.pathname);

/** Goes to a path of the portal. One that belongs to the page that is open is shown without loading the page again. */
export function navigateTo(path: string) {
  const root = config.historyRoot;
  // The app has no such page: in a packed one, following the path would end it.
  if (config.isApp) void device.openApp(new URL(serverAddress(path), location.href).href);
  else if (root && `${path}/`.startsWith(root)) navigate(path.slice(root.length), { trigger: true });
  else location.assign(path);
}

export const goToSubRoute = (subRoute: string) => navigateTo(`/${subRoute}`);
export const goToCorpPortal = () => navigateTo('/corporate');
export const goToPortfolioEvents = (portfolio: Portfolio) => navigateTo(addressOf('events', portfolio));
export const goToPropertyEvents = (property: Property) => navigateTo(addressOf('events', property));
