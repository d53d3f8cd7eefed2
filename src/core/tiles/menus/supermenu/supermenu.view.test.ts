import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../entities';
import '../../../../styles/index.css';
import { recordOf, vent, type Emitter } from '../../../../lib/data';
import { Region } from '../../../../lib/views';
import { SupermenuView } from './view';

test('a narrow menu unfolds step by step, in order, and a changeable link follows its event', async () => {
  const _supermenu_links = [
    { id: 1, text: 'Cart', url: '/cart', order: 0, changeable: 1, change_view_event: 'cart:changed' },
    { id: 2, text: 'Hidden', url: '/hidden', is_active: '0' },
    { id: 3, text: 'Rooms', url: 'rooms', order: 1, collapse_child: '1', _childs: [{ id: 4, text: 'Studios', url: '/studios' }] },
  ];
  const model = recordOf('Core.SupermenuTile', { menu_type: 'Vertical', collapse: 1, header_plugin: 'For residents', _supermenu_links });
  const region = new Region(document.body.appendChild(document.createElement('div')));
  region.el.style.cssText = 'container-type: inline-size; width: 20rem';
  onTestFinished(() => region.destroy());
  region.show(new SupermenuView({ model }));
  const links = () =>
    page
      .getByRole('link')
      .elements()
      .map(({ textContent }) => textContent);

  await expect.element(page.getByText('For residents')).not.toBeVisible();
  expect(links()).toEqual([]);
  await page.getByRole('button', { name: 'Menu' }).click();
  expect(links()).toEqual(['Rooms', 'Cart']);
  await expect.element(page.getByText('For residents')).toBeVisible();
  await page.getByRole('button', { name: 'More under Rooms' }).click();
  (vent as Emitter).trigger('cart:changed', 'Cart (2)');
  await expect.poll(links).toEqual(['Rooms', 'Studios', 'Cart (2)']);
});
