import iconArrowLeft from '@tabler/icons/outline/arrow-left.svg?raw';
import iconEvents from '@tabler/icons/outline/calendar-event.svg?raw';
import checkedIn from '@tabler/icons/outline/check.svg?raw';
import iconArrowDown from '@tabler/icons/outline/chevron-down.svg?raw';
import iconPlusCircle from '@tabler/icons/outline/circle-plus.svg?raw';
import iconCloseCircle from '@tabler/icons/outline/circle-x.svg?raw';
import iconCloseCircleFull from '@tabler/icons/filled/circle-x.svg?raw';
import iconHome from '@tabler/icons/outline/home.svg?raw';
import dashboard from '@tabler/icons/outline/layout-dashboard.svg?raw';
import checkin from '@tabler/icons/outline/login-2.svg?raw';
import iconMessages from '@tabler/icons/outline/message.svg?raw';
import iconEdit from '@tabler/icons/outline/pencil.svg?raw';
import iconRefresh from '@tabler/icons/outline/refresh.svg?raw';
import iconCheckedBox from '@tabler/icons/outline/square-check.svg?raw';
import iconUser from '@tabler/icons/outline/user.svg?raw';
import residentGhostIcon from '@tabler/icons/outline/user-search.svg?raw';
import iconGlobe from '@tabler/icons/outline/world.svg?raw';
import { brandImages } from './marks';
import defaultProfile from './pictures/default-profile.svg';

/** The markup of one element each, for `icon(…)`. */
export const ProjectIcons = {
  brandImage: brandImages.PELBROOK,
  genericBrandImage: brandImages.FENMARCH,
  quillonBrandImage: brandImages.QUILLON,
  defaultProfileImage: `<img class="default-profile-image" src="${defaultProfile}" alt="">`,
  iconPlusCircle,
  iconEdit,
  iconCloseCircleFull,
  iconCloseCircle,
  iconUser,
  iconArrowLeft,
  iconArrowDown,
  iconRefresh,
  iconGlobe,
  iconHome,
  iconEvents,
  iconMessages,
  iconCheckedBox,
  checkin,
  checkedIn,
  residentGhostIcon,
  dashboard,
};
