/*
 * Shows the menu in a real browser, in a container 20rem wide, and checks what a visitor can see
 * and reach there. The records are made from plain rows, so the view is tested without its screens
 * and without a server.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../entities';
import '../../../../styles/index.css';
import { recordOf, vent, type Emitter } from '../../../../lib/data';
import type { Row } from '../../../../lib/entity';
import { Region } from '../../../../lib/views';
import { SupermenuView } from './view';

function show(menu: Row, style = '') {
  const region = new Region(document.body.appendChild(document.createElement('div')));
  region.el.style.cssText = `container-type: inline-size; width: 20rem; ${style}`;
  onTestFinished(() => region.destroy());
  region.show(new SupermenuView({ model: recordOf('Core.SupermenuTile', menu) }));
  return region.el;
}

test('a narrow menu unfolds step by step, in order, and a changeable link follows its event', async () => {
  // Cart names no is_active and is still expected to show, while the string '0' hides its link.
  // Rooms has order 1 and Cart order 0, and Rooms is expected first: the higher number leads.
  const _supermenu_links = [
    { id: 1, text: 'Cart', url: '/cart', order: 0, changeable: 1, change_view_event: 'cart:changed' },
    { id: 2, text: 'Hidden', url: '/hidden', is_active: '0' },
    { id: 3, text: 'Rooms', url: 'rooms', order: 1, collapse_child: '1', _childs: [{ id: 4, text: 'Studios', url: '/studios' }] },
  ];
  show({ menu_type: 'Vertical', collapse: 1, header_plugin: 'For residents', _supermenu_links });
  const links = () =>
    page
      .getByRole('link')
      .elements()
      .map(({ textContent }) => textContent);

  await expect.element(page.getByText('For residents')).not.toBeVisible();
  // The role query passes over what is not displayed, so an empty list means that the popover is
  // still closed.
  expect(links()).toEqual([]);
  await page.getByRole('button', { name: 'Menu' }).click();
  expect(links()).toEqual(['Rooms', 'Cart']);
  await expect.element(page.getByRole('link', { name: 'Rooms' })).toHaveAttribute('href', '/rooms'); // Also on the page "/events/corporate".
  await expect.element(page.getByText('For residents')).toBeVisible();
  await page.getByRole('button', { name: 'More under Rooms' }).click();
  // The event's name is data of the link, and the view listens for it on this same shared bus.
  (vent as Emitter).trigger('cart:changed', 'Cart (2)');
  // Studios comes before Cart because its list stands inside the item of Rooms.
  await expect.poll(links).toEqual(['Rooms', 'Studios', 'Cart (2)']);
});

test('at the foot of a page long names are whole, and the links under them stay in the window', async () => {
  // Far wider than the container, so that the name has to wrap.
  const text = 'What to do when you have lost your key in the middle of the night';
  const menu = show(
    { _supermenu_links: [{ id: 1, text, _childs: [{ id: 2, text: `${text}?`, url: '/key' }] }] },
    'position: fixed; bottom: 0',
  );
  await page.getByRole('button', { name: `More under ${text}` }).click();
  const { top, bottom } = page
    .getByRole('link', { name: `${text}?` })
    .element()
    .getBoundingClientRect();
  expect([top > 0, bottom < innerHeight]).toEqual([true, true]);
  // The two widths are equal only as long as nothing sticks out sideways.
  expect(menu.scrollWidth).toBe(menu.clientWidth);
});
