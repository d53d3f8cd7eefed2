import hash from '@tabler/icons/outline/hash.svg?raw';
import user from '@tabler/icons/filled/user.svg?raw';
import dots from '@tabler/icons/outline/dots-vertical.svg?raw';
import magnifier from '@tabler/icons/outline/search.svg?raw';
import { html, nothing } from 'lit-html';
import { icon, Menu } from '../../views';
import { getAvatarSrc } from '../formatting';
import { isPerson, type Target } from '../records';

export interface MenuEntry {
  picture: string;
  label: string;
  run(): unknown;
  /** Whether it is offered; unless given, it is. */
  when?: boolean;
}

export const searchIcon = () => icon(magnifier);

/** A channel is a rounded square, a person a circle. The default picture lies behind their own. */
export function chatAvatar(target?: Target, size: 'small' | '' = '') {
  const address = getAvatarSrc(target);
  const isRound = !target || isPerson(target) || target.get('type') === 'direct';
  return html`<i class="veska-chat-avatar ${size} ${isRound ? 'person' : ''}" aria-hidden="true">${icon(isRound ? user : hash)}${
    address ? html`<img src=${address} loading="lazy" alt="">` : nothing
  }</i>`;
}

export const menuButton = (label: string, open: (event: Event) => void) =>
  html`<button type="button" class="round controls" aria-label=${label} aria-haspopup="menu" @click=${open}>${icon(dots)}</button>`;

/** A menu is made when it is opened, so it offers what is true then, and a long list carries none. */
export function openMenu(event: Event, title: string | undefined, entries: readonly MenuEntry[]) {
  const offered = entries.filter(({ when = true }) => when);
  const items = offered.map(({ picture, label, run }) => ({ label: html`${icon(picture)}${label}`, callback: run }));
  new Menu({ title, items, customClassName: 'veska-chat-menu' }).open(event);
}

export const classes = (states: { [name: string]: unknown }) =>
  Object.keys(states)
    .filter(name => states[name])
    .join(' ');
