import bike from '@tabler/icons/outline/bike.svg?raw';
import book from '@tabler/icons/outline/book-2.svg?raw';
import bus from '@tabler/icons/outline/bus.svg?raw';
import card from '@tabler/icons/outline/id.svg?raw';
import talk from '@tabler/icons/outline/message-heart.svg?raw';
import parcel from '@tabler/icons/outline/package.svg?raw';
import school from '@tabler/icons/outline/school.svg?raw';
import settings from '@tabler/icons/outline/settings.svg?raw';
import tool from '@tabler/icons/outline/tool.svg?raw';
import meal from '@tabler/icons/outline/tools-kitchen-2.svg?raw';
import laundry from '@tabler/icons/outline/wash-machine.svg?raw';
import wifi from '@tabler/icons/outline/wifi.svg?raw';
import { gotoPage } from '../../../lib/shell';
import { alert, isSafeAddress } from '../../../lib/views';
import { device } from '../../../platform/device';
import type { Property } from '../../places';
import { ProjectIcons, type HomeMenuEntry } from '../../views';

export const goToStudentId = () => gotoPage('corvanta_student_id_card_tile');
export const logOut = () => gotoPage('logout');

const category = 'Personal details';

export const personalDetails: readonly HomeMenuEntry[] = [
  { category, left: 'Profile', icon: ProjectIcons.iconUser, action: () => gotoPage('corvanta_student_profile_tile') },
  { category, left: 'Settings', icon: settings, action: () => gotoPage('corvanta_student_settings_tile') },
  { category, left: 'Resident ID', icon: card, action: goToStudentId },
];

/** Staff give a link only a name. Where it holds one of these words the link gets a sign, by which the eye finds it again. */
const signs: [RegExp, string][] = [
  [/\b(rules?|handbook|guide)\b/i, book],
  [/\b(repairs?|maintenance)\b/i, tool],
  [/\b(laundry|washing)\b/i, laundry],
  [/\b(parcels?|packages?)\b/i, parcel],
  [/\b(bus|shuttle|transport)\b/i, bus],
  [/\bbikes?\b/i, bike],
  [/\b(talk|counselling|wellbeing)\b/i, talk],
  [/\b(study|library)\b/i, school],
  [/\b(meals?|dining|kitchen)\b/i, meal],
  [/\b(wi-?fi|internet)\b/i, wifi],
];

export const quickLinksOf = (property: Property): HomeMenuEntry[] => (property.related('links')?.models ?? []).map(link => ({
  category: link.get('link_category'),
  left: link.displayText,
  icon: signs.find(([words]) => words.test(link.displayText))?.[1],
  action: () => openLink(link.get('link_url')),
}));

const openLink = (address: string | null) =>
  isSafeAddress(address) ? device.openWindow(address) : alert('This link cannot be opened. Please tell the team at your property.');
