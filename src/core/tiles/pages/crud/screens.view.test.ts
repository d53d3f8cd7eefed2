/*
 * Runs the CRUD tile in a browser against a line to the server that each test answers by hand.
 * Requests are numbered from zero in the order in which they go out, so an awaited number stands
 * for a certain request and its place. One feature, added before the tests, supplies the currency
 * administration and the form that the tiles' settings name.
 */
import { html } from 'lit-html';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../entities';
import type { AdminExtension, OwnFormOptions } from '../../../../lib/admin';
import { blank, type AnyList, type AnyPagedList } from '../../../../lib/data';
import { openLine } from '../../../../lib/data/testing/line';
import { entityOf } from '../../../../lib/entity';
import { feature, features, TileApplication, tileTypeOf } from '../../../../lib/shell';
import { View } from '../../../../lib/views';

class Names extends View<{ collection: AnyPagedList }> {
  override template() {
    return html`<p>Only ${this.collection.at(0)?.text('name')}</p>`;
  }
}

class GroupForm extends View<OwnFormOptions & { userCollection: AnyList }> {}

let given = {};
/**
 * Its start keeps the options that the administration was given, for the test of the named views
 * to look at.
 */
const extension: AdminExtension = { customCollectionView: Names, start: admin => (given = admin.tile.options) };

beforeAll(() => {
  const administrations = async () => ({ Currency: async () => ({ default: extension }) });
  features.push(feature('Core', { administrations, forms: { 'VESKA.Own.View.GroupForm': async () => GroupForm } }));
});

/**
 * The settings go in as the model, so the tile reads them without a request and call 0 already
 * belongs to the administration. The tile comes back unstarted; each test starts it once its line
 * is open.
 */
function startCrud(model: object, options = {}) {
  const regionId = document.body.appendChild(document.createElement('div'));
  const tile = new TileApplication(tileTypeOf('core_crud_tile')!, { regionId, tileAppName: 'crud', model, ...options });
  onTestFinished(() => tile.stop());
  return tile;
}

test('a form that the tile names has all records to choose from, and saves with its submit event', async () => {
  const { call } = openLine();
  const tile = startCrud({ plugin: 'Core', entity: 'Group', custom_edit_view: 'VESKA.Own.View.GroupForm' });
  await tile.start();
  const opened = tile.open('edit/5');
  // Call 0, made at the start, stays unanswered here; the record for "edit/5" is the next request.
  (await call(1)).answer({ id: 5, name: 'Buyers', setting_id: 1 });
  await opened;
  const form = tile.region.currentView as GroupForm;
  expect(form.options).toMatchObject({ vent: tile, layoutId: 'CoreGroup', label: 'Edit Group' });
  // The form is on screen before its choices are answered, so its collections fill while it stands
  // there.
  (await call(2)).answer([]);
  (await call(3)).answer([{ id: 3, email: 'noa@example.com' }]);
  await expect.poll(() => form.options.userCollection.at(0)?.displayText).toBe('noa@example.com');

  form.trigger('trigger:editGroupEventSubmit', form.model.set({ name: 'Sellers' }));
  // Call 4 brings the group under its stored name once more, and the PUT after it must still carry
  // the new one.
  (await call(4)).answer({ id: 5, name: 'Buyers', setting_id: 1 });
  const save = await call(5);
  expect(save).toMatchObject({ method: 'PUT', json: { id: 5, name: 'Sellers' } });
  save.answer(save.json);
  await expect.element(page.getByText('The group has been saved.')).toBeVisible();
});

test('such a form finds its choices by the part that they play, and each kind is asked for once', async () => {
  const { call, calls } = openLine();
  const tile = startCrud({ plugin: 'Core', entity: 'Tile', custom_create_view: 'VESKA.Own.View.GroupForm' });
  await tile.start();
  await tile.open('create');
  // Once call 4 is out, all four requests for choices can be compared.
  await call(4);
  const kinds = ['tile', 'tiletype', 'contentarea', 'image'].map(kind => expect.stringContaining(`/core${kind}/api`));
  // The slice drops the request from the start. Five collections are expected below but only four
  // requests here, so a kind asked for twice would fail the comparison.
  expect(calls.slice(1).map(({ address }) => address)).toEqual(kinds);
  const names = ['tileType', 'instance', 'parent', 'contentArea', 'image'].map(name => `${name}Collection`);
  expect(Object.keys(tile.region.currentView!.options)).toEqual(expect.arrayContaining(names));
});

test('an administration gets the views that its tile names, and may show a list of its own', async () => {
  const { call } = openLine();
  const model = { plugin: 'Core', entity: 'Currency', custom_layout_view: 'Own.Layout', custom_list_view: '' };
  // The tile's own setting for the list view is empty, and an empty setting must not overwrite an
  // option given at the start. The layout view has a value and is copied.
  const tile = startCrud(model, { customListView: 'Given.List' });
  await tile.start();
  expect(given).toMatchObject({ customLayoutView: 'Own.Layout', customListView: 'Given.List' });

  (await call(0)).answer({ items: [{ id: 1, name: 'Shilling' }], state: { total: 1 } });
  await expect.element(page.getByText('Only Shilling')).toBeVisible();
  // The administration's own list view takes the place of the usual table and doesn't stand beside
  // it.
  expect(document.querySelector('table')).toBeNull();
});

test('another tile of the page lists what it searches for by a filter of its own', async () => {
  const { call } = openLine();
  const tile = startCrud({ plugin: 'Core', entity: 'LayoutFile' });
  await tile.start();
  (await call(0)).answer({ items: [], state: { total: 0 } });
  // The filter is set to layout 2, and the next list request must carry that in its address.
  tile.trigger('trigger:showListLayoutFile', blank.filter(entityOf('Core.LayoutFile')).set({ CoreLayoutFile_layout_id: 2 }));
  expect((await call(1)).address).toContain('CoreLayoutFile_layout_id=2');
});
