/*
 * Runs the tile's linked boxes in a real browser against a line on which requests wait until the
 * test answers them. The tests trigger the initialise event on Core's vent with the groups, then
 * choose options and check what is asked, listed and reported. Requests are numbered from zero in
 * the order they are made, so `call(2)` is right only while the steps before it make exactly two.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../entities';
import { listOf, recordOf } from '../../../../lib/data';
import { openLine } from '../../../../lib/data/testing/line';
import { TileApplication } from '../../../../lib/shell';
import { Core } from '../../../feature';

const box = (name: string) => page.getByRole('combobox', { name });
const initialise = (...details: unknown[]) => Core.vent.trigger('trigger:multiGroupSelectorInitialise', ...details);

async function start() {
  const regionId = document.body.appendChild(document.createElement('div'));
  const tile = new TileApplication(Core.tileTypes.core_multi_group_selector_tile!, { regionId, tileAppName: 'selector' });
  // Set up before the start is awaited, so the tile is stopped and its region removed even where
  // starting fails.
  onTestFinished(() => {
    tile.stop();
    regionId.remove();
  });
  await tile.start();
  return { tile, ...openLine() };
}

test('a choice narrows the next box, empties the others, and is reported; setting a box only shows the record', async () => {
  const { tile, call, calls } = await start();
  const reported = vi.fn();
  tile.listenTo(Core.vent, 'trigger:multiGroupSelectorFilter', reported);
  // The links begin with an old entry, so that a length of 0 further down shows that the choice
  // emptied them.
  const [pages, links] = [listOf('Core.Page'), listOf('Core.SupermenuLink', [{ id: 9, text: 'Old' }])];
  initialise([listOf('Core.Layout'), pages, links]);
  (await call(0)).answer([{ id: 2, name: 'Public' }]);
  await expect.element(box('Layout')).toHaveDisplayValue('-- Select a Layout Name --');

  await box('Layout').selectOptions('Public');
  expect((await call(1)).address).toBe('/feature/core/corepage/api?CorePage_layout_id=2');
  calls[1]!.answer([{ id: 5, name: 'Rooms' }]);
  expect([links.length, reported.mock.calls.map(([record]) => record.id)]).toEqual([0, [2]]);

  // Rooms is shown, yet the counts stay at two requests and one report: setting the model does not
  // pass for a choice.
  Core.vent.trigger('trigger:multiGroupSelectorSetModel', recordOf('Core.Page', { id: 5 }));
  await expect.element(box('Page')).toHaveDisplayValue('Rooms');
  expect([calls.length, reported.mock.calls.length]).toEqual([2, 1]);

  // Brings a third request under way and takes the choice back before its answer, which must then
  // not refill the box.
  await box('Layout').selectOptions('-- Select a Layout Name --');
  await box('Layout').selectOptions('Public');
  const late = await call(2);
  await box('Layout').selectOptions('-- Select a Layout Name --');
  late.answer([{ id: 5, name: 'Rooms' }]);
  // Before the answer has arrived the list is empty anyway, so a length of 0 would prove nothing
  // without this wait.
  await new Promise(resolve => void pages.on('sync', resolve));
  await expect.poll(() => pages.length).toBe(0);

  tile.stop();
  initialise([listOf('Core.Layout')]);
  expect(calls).toHaveLength(3);
});

test('a selected record is chosen once the first group is there, a function gives the next, and the callback stays', async () => {
  const { call } = await start();
  const callback = vi.fn();
  // Gives the callback without groups. The second initialise passes undefined in its place, and
  // the reports must still reach the first one.
  initialise([], callback);
  // The function hands over a list that is already filled, so the pages need no answer from the
  // server.
  const kept = listOf('Core.Page', [{ id: 5, name: 'Page of 2' }]);
  const pages = (layout?: { id: number }) => (layout?.id === 2 ? kept : listOf('Core.Page'));
  initialise([listOf('Core.Layout'), pages], undefined, recordOf('Core.Layout', { id: 2 }));
  (await call(0)).answer([
    { id: 2, name: 'Public' },
    { id: 3, name: 'Staff' },
  ]);
  await expect.element(box('Layout')).toHaveDisplayValue('Public');
  await box('Layout').selectOptions('Staff');
  await box('Layout').selectOptions('Public');
  await box('Page').selectOptions('Page of 2');

  await box('Layout').selectOptions('-- Select a Layout Name --');
  await expect.element(box('Page')).not.toHaveTextContent('Page of 2');
  // The preselected 2 is reported as well. Clearing the box reports a record without an id, for
  // which `??` reads the empty layout instead.
  expect(callback.mock.calls.map(([record]) => record.id ?? record.get('layout'))).toEqual([2, 3, 2, 5, '']);
});
