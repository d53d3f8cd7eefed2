/*
 * Builds the rows of navigation around the home screen as plain data: a label, an action and,
 * where there is one, an icon and a category. `sidemenuItems` picks the rows by `shared.resident`
 * at each call, so an array that is kept also keeps the role it was built for. The fixed rows hand
 * an address to `gotoPage`, except Support; a property's own links go through `openLink`.
 */
import market from '@tabler/icons/outline/building-store.svg?raw';
import card from '@tabler/icons/outline/id.svg?raw';
import lifebuoy from '@tabler/icons/outline/lifebuoy.svg?raw';
import logout from '@tabler/icons/outline/logout.svg?raw';
import settings from '@tabler/icons/outline/settings.svg?raw';
import { gotoPage, showSupport } from '../../../lib/shell';
import { openLink } from '../../links';
import type { Property } from '../../places';
import { shared } from '../../state';
import { ProjectIcons, type HomeMenuEntry } from '../../views';

/**
 * Gives back a function instead of navigating, so the tables below can be filled while the module
 * loads and no page opens before a press.
 */
const opens = (address: string) => () => gotoPage(address);

export const goToStudentId = opens('corvanta_student_id_card_tile');
export const goToAccount = opens('corvanta_account_setting_tile');
export const logOut = opens('logout');

/**
 * The category decides more than a heading: `portalItems` keeps just the resident rows without
 * one, which of these four is Market place.
 */
const category = 'Personal details';

const ofResidents: readonly HomeMenuEntry[] = [
  { category, left: 'Profile', icon: ProjectIcons.iconUser, action: opens('corvanta_student_profile_tile') },
  { category, left: 'Settings', icon: settings, action: opens('corvanta_student_settings_tile') },
  { category, left: 'Resident ID', icon: card, action: goToStudentId },
  { left: 'Market place', icon: market, action: opens('corvanta_market_place_tile') },
];

const ofStaff: readonly HomeMenuEntry[] = [
  { category, left: 'My account', icon: ProjectIcons.iconUser, action: goToAccount },
  { category, left: 'Settings', icon: settings, action: opens('corvanta_account_setting_tile/settings') },
];

/** The side menu shows all of them, the home screen those that have a category. */
export const sidemenuItems = (): HomeMenuEntry[] => [
  ...(shared.resident ? ofResidents : ofStaff),
  { left: 'Support', icon: lifebuoy, action: showSupport },
  { left: 'Logout', icon: logout, action: logOut },
];

/** A page of the portal has neither the tab bar nor the menu that lead there in the app. Notices are what was pushed to the phone. */
export const portalItems = (): HomeMenuEntry[] => [
  { left: 'Events', icon: ProjectIcons.iconEvents, action: opens('corvanta_student_stream_tile') },
  ...ofResidents.filter(entry => !entry.category),
];

/**
 * A property without its `links` relation gives an empty list, not an error. These rows carry no
 * icon.
 */
export const quickLinksOf = (property: Property): HomeMenuEntry[] =>
  (property.related('links')?.models ?? []).map(link => ({
    category: link.get('link_category'),
    left: link.displayText,
    // The address is read at the press, so a link that has changed since the row was built opens
    // at its new address.
    action: () => openLink(link.get('link_url')),
  }));
