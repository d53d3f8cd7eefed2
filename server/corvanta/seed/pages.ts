/*
 * Seeds the staff portal's layout and the pages for staff and residents. `seedPages` stores the
 * layout first, because the content area and the staff pages refer to its id, then adds each list
 * of pages with the defaults it shares.
 */
import type { PlacedTile, Seed } from '../../seed/seed';

/** A page of one tile. */
type TilePage = Partial<PlacedTile> & { name: string; slug: string };

/**
 * What an entry states beats the defaults for staff pages: the corporate portal has the scheme
 * `corporate` instead of `staff`. Portfolios names no tile and becomes a page without any.
 */
const staffPages: TilePage[] = [
  { name: 'Portfolios', slug: 'portfolio-menu', show: 1 },
  { name: 'Residents', slug: 'residents', tile: 'Corvanta.ResidentsTile' },
  { name: 'Posts', slug: 'posts', tile: 'Corvanta.MainPostsTile' },
  { name: 'Events', slug: 'events', tile: 'Corvanta.MainEventsTile' },
  { name: 'Universities', slug: 'universities', tile: 'Corvanta.UniversityListTile' },
  { name: 'Corporate portal', slug: 'corporate', tile: 'Corvanta.CorpPortalTile', security_scheme: 'corporate' },
  { name: 'Property settings', slug: 'property-settings', tile: 'Corvanta.PropertySettingsTile' },
  { name: 'Branding and links', slug: 'property-panes', tile: 'Corvanta.PropertySettingsTileTile' },
  { name: 'Team', slug: 'team', tile: 'Corvanta.TeamManagementTile' },
  { name: 'Property manager', slug: 'property-manager', tile: 'Corvanta.PropertyManagerTile' },
  { name: 'Property lists', slug: 'property-lists', tile: 'Corvanta.PropertyListsTile', security_scheme: 'corporate' },
  { name: 'Admin users', slug: 'admin-users', tile: 'Corvanta.AdminUsersTile', security_scheme: 'corporate' },
  { name: 'My account', slug: 'account', tile: 'Corvanta.AccountSettingTile', security_scheme: 'members', system: 0 },
];

/** The app's screens for a resident at a desk. The first leads to all others. */
const residentPages: TilePage[] = [
  { name: 'My home', slug: 'my-home', tile: 'Corvanta.HomeTile', show: 1, security_scheme: 'residents', system: 1 },
  { name: 'Event board', slug: 'event-board', tile: 'Corvanta.StudentStreamTile', security_scheme: '' },
  { name: 'Market place', slug: 'market-place', tile: 'Corvanta.MarketPlaceTile' },
  { name: 'Profile', slug: 'profile', tile: 'Corvanta.StudentProfileTile' },
  { name: 'Settings', slug: 'settings', tile: 'Corvanta.StudentSettingsTile' },
  { name: 'Resident ID', slug: 'resident-id', tile: 'Corvanta.StudentIdCardTile' },
];

export function seedPages(seed: Seed) {
  const layout = seed.save('Core.Layout', { name: 'Staff portal', description: 'The main navigation around the page' });
  const area = seed.save('Core.ContentArea', { name: layout.name, layout_id: layout.id });
  // The navigation is placed once, in the layout's area, and not on the single pages.
  seed.place(area.id, [{ tile: 'Corvanta.MainNavTile', row: 1 }]);
  const add = (pages: TilePage[], usual: object) => {
    // Later spreads win: My home ends with `show` 1 and the scheme `residents`, although the
    // defaults say 0 and `members`. The tile is taken out first, since it is passed separately and
    // is no field of the page.
    for (const { tile, ...page } of pages) seed.page({ show: 0, ...usual, ...page }, tile ? [{ tile }] : []);
  };
  add(staffPages, { security_scheme: 'staff', layout_id: layout.id, system: 1 });
  // These pages are given no layout, so they are not tied to the staff navigation.
  add(residentPages, { security_scheme: 'members' });
  add([{ name: 'Confirmation', slug: 'confirmation', tile: 'Corvanta.ConfirmationTile' }], {});
}
