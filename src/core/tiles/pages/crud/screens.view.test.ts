import { html } from 'lit-html';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../entities';
import type { AdminExtension } from '../../../../lib/admin';
import type { AnyPagedList } from '../../../../lib/data';
import { openLine } from '../../../../lib/data/testing/line';
import { feature, features, TileApplication, tileTypeOf } from '../../../../lib/shell';
import { View } from '../../../../lib/views';

class Names extends View<{ collection: AnyPagedList }> {
  override template() {
    return html`<p>Only ${this.collection.at(0)?.text('name')}</p>`;
  }
}

test('an administration gets the views that its tile names, and may show a list of its own', async () => {
  let given = {};
  const extension: AdminExtension = { customCollectionView: Names, start: admin => (given = admin.tile.options) };
  features.push(feature('Core', { administrations: { Currency: async () => ({ default: extension }) } }));
  const { call } = openLine();
  const tile = new TileApplication(tileTypeOf('core_crud_tile')!, {
    regionId: document.body.appendChild(document.createElement('div')),
    tileAppName: 'crud',
    customListView: 'Given.List',
    model: { plugin: 'Core', entity: 'Currency', custom_layout_view: 'Own.Layout', custom_list_view: '' },
  });
  onTestFinished(() => tile.stop());
  await tile.start();
  expect(given).toMatchObject({ customLayoutView: 'Own.Layout', customListView: 'Given.List' });

  (await call(0)).answer({ items: [{ id: 1, name: 'Shilling' }], state: { total: 1 } });
  await expect.element(page.getByText('Only Shilling')).toBeVisible();
  expect(document.querySelector('table')).toBeNull();
});
