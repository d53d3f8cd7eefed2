/*
 * Runs the tile administration against a small editor page with two tiles, in place of a real page
 * editor. `start` builds the page, opens the line and starts the administration; the tests then
 * answer requests by position, counted from 0, and look at the bodies sent, the order of the tiles
 * and the lightbox. The page, the spy on closing and the registered features are shared by all
 * tests, so `start` rewrites the page and the spy is cleared after each test.
 */
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../core/late';
import '../../../entities';
import { vent } from '../../data';
import { openLine } from '../../data/testing/line';
import { administerTilesWith, feature, features, TileApplication, tileTypeOf } from '../../shell';
import { tileElement } from '../../shell/testing/tiles';
import { LightboxRegion, View, type AnyView } from '../../views';
import { editorHooks, tileAdministrationOf, type TileAdminOptions } from '.';
import type { OwnFormOptions } from '..';

/**
 * Has nothing of its own, so that what the tests see of it comes from how the administration
 * treats a form it did not generate.
 */
class OwnForm extends View<OwnFormOptions> {}

const editorPage = document.body.appendChild(document.createElement('div'));
/**
 * Closing is counted and reduced to its event, on which the administration stops its tile.
 */
const closed = vi.spyOn(LightboxRegion, 'close').mockImplementation(() => void vent.trigger('trigger:coreLightboxClose'));
/**
 * The order is text here, so a copy has to parse it before adding one.
 */
const stored = { id: 7, page_tile_id: 1, _page_tile_id: { id: 1, order: '1', row: 2, column: 0, padding: 4, margin: 0, border: 0 } };
/**
 * The page tiles' ids in the order they stand: "veskaTile3" counts as 3. These are not the ids of
 * the tiles' own records.
 */
const listed = () => [...editorPage.querySelectorAll('ul > *')].map(({ id }) => Number(id.replace('veskaTile', '')));

beforeAll(() => {
  features.push(feature('Core', { forms: { 'VESKA.Core.View.OwnForm': async () => OwnForm } }), feature('Corvanta', {}));
  administerTilesWith(async entity => ({ default: tileAdministrationOf(entity) }));
});
afterEach(() => void closed.mockClear());

/** On a page as an editor from elsewhere would write it. */
function start(options: TileAdminOptions, order?: string | number, slug = 'core_html_tile_admin') {
  // Each tile gets a record id of its own: page tile 1 has record 7, page tile 2 has record 8.
  // Deletion goes by the record ids.
  const tiles = [1, 2].map(id => tileElement('core_html_tile', id).replace('tile-id="7"', `tile-id="${id + 6}"`));
  editorPage.innerHTML = `<ul id="0-0-2">${tiles.join('')}</ul><div id="veskaLightboxRegion"></div>`;
  Object.assign(window, {
    VESKA: { pageTile: { parent_id: 0, column: 0, row: 2, content_area_id: 5, order } },
  });
  const line = openLine();
  const admin = new TileApplication(tileTypeOf(slug)!, {
    ...options,
    regionId: '#veskaLightboxRegion',
    tileAppName: 'admin',
  });
  onTestFinished(() => admin.stop());
  // `started` is handed out without waiting, because the start itself waits for answers that the
  // test has yet to give.
  return { ...line, admin, started: admin.start() };
}

// Orders count from 1: "1" puts the new tile first, 2 between the others. With 0, none, or one
// beyond the end, it goes last.
test.each([
  ['1', [3, 1, 2]],
  [2, [1, 3, 2]],
  [0, [1, 2, 3]],
  [undefined, [1, 2, 3]],
  [8, [1, 2, 3]],
])('a new tile with order %j makes the list %j, and then the editor is called', async (order, expected) => {
  const called: string[] = [];
  // Each hook notes how many tiles are listed when it is called. A 3 proves that the new tile was
  // already in place.
  for (const hook of editorHooks) window[hook] = () => called.push(`${hook} ${listed().length}`);
  const { call, started } = start({ action: 'create', initialOptions: { html: 'Hello' } }, order);
  const request = await call(0);
  // The padding is passed neither by the test nor by the placement, so 10 is the new record's own
  // default.
  expect(request.json).toMatchObject({ html: 'Hello', _page_tile_id: { content_area_id: 5, row: 2, padding: 10 } });
  request.answer({ id: 9, page_tile_id: 3, html: tileElement('core_html_tile', 3) });
  await started;
  expect(listed()).toEqual(expected);
  expect(called).toEqual(['bindTileAnimations 3', 'bindImportAreas 3', 'linkListAreas 3', 'makeResizable 3']);
});

test('a copy that breaks a rule is not sent', async () => {
  const { call, calls, started } = start({ action: 'duplicate', id: 7 });
  expect((await call(0)).address).toMatch(/\/7\?action=duplicate&expand=page_tile_id\|children$/);
  // The empty padding is accepted as the copy is filled, since values from the server are taken as
  // they are. The check before saving then stops it, and the fetch stays the only request.
  calls[0]!.answer({ ...stored, _page_tile_id: { ...stored._page_tile_id, padding: '' } });
  await started;
  await expect.element(page.getByText('Unable to add tile!')).toBeVisible();
  expect(calls).toHaveLength(1);
});

// Without its type, the question is put through every kind of question there is, so its options
// are renewed either way.
test.each([
  ['with its type', { _tile_type_id: { plugin: 'Core', extends: 'RadioButtonQuestionTile' } }],
  ['without its type', { tile_type_id: '45' }],
])("a copy's children go back as they came, but for the ids of the originals: a question %s", async (_, type) => {
  const { call } = start({ action: 'duplicate', id: 7 });
  const _question_options = [{ id: 5, option: 'Under 18' }];
  const _children = [{ id: 4, parent_id: 3, row: 2, ...type, _question: { id: 9, name: 'Age', question_options: [5], _question_options } }];
  (await call(0)).answer({ ...stored, _page_tile_id: { ...stored._page_tile_id, children: [4], _children } });
  const { json } = await call(1);
  // The list of option ids is emptied and the options go along with null ids, so the copy does not
  // lay claim to the original's.
  const renewed = { question_options: [], _question_options: [{ id: null, option: 'Under 18' }] };
  const _question = { id: null, name: 'Age', page_tile_id: null, ...renewed };
  expect(json).toMatchObject({ _page_tile_id: { _children: [{ id: null, parent_id: null, row: 2, ...type, _question }] } });
  expect(json).not.toHaveProperty('_page_tile_id.children');
});

test("a copy has its original's areas", async () => {
  const { call } = start({ action: 'duplicate', id: 7 }, undefined, 'core_multi_area_builder_tile_admin');
  // Areas are records that the tile only points to, so unlike children they keep their ids. They
  // are unchanged in the copy and have to be added to the body expressly.
  const areas = { areas: [1], _areas: [{ id: 1, label: 'Left' }] };
  (await call(0)).answer({ ...stored, ...areas });
  expect((await call(1)).json).toMatchObject(areas);
});

// The original has order 1. The copy's place on the page is 1 + 1 = 2 in both cases, but a kind
// whose copies keep the order is stored with 1.
test.each([
  ['core_html_tile_admin', 2],
  ['corvanta_news_feed_tile_admin', 1],
])('a copy of %s stands behind its original, and is stored with the order %j', async (slug, order) => {
  const { call, started } = start({ action: 'duplicate', id: 7 }, undefined, slug);
  (await call(0)).answer(stored);
  const request = await call(1);
  expect(request.json).toMatchObject({ _page_tile_id: { order } });
  request.answer({ id: 9, page_tile_id: 3, html: tileElement('core_html_tile', 3) });
  await started;
  expect(listed()).toEqual([1, 3, 2]);
});

test("a form that the editor names is saved on its event: refused, it stays, and then the editor's own lightbox is closed", async () => {
  const { call, admin, started } = start({ action: 'edit', id: 7, customEditView: 'VESKA.Core.View.OwnForm' });
  (await call(0)).answer(stored);
  await started;
  const form: AnyView = admin.region.currentView!;
  expect(form).toBeInstanceOf(OwnForm);
  // The form only raises the event named after the entity and hands over its model; the saving is
  // the administration's part.
  form.trigger('trigger:editHtmlTileEventSubmit', form.model);
  (await call(1)).answer({ message: 'Please reload', version: 2 }, { status: 409 });
  await expect.element(page.getByText('Please reload')).toBeVisible();
  // The refused save throws before the end of the edit is reached, so nothing is closed and the
  // entries are kept.
  expect([closed.mock.calls.length, form.isDestroyed]).toEqual([0, false]);
  form.trigger('trigger:editHtmlTileEventSubmit', form.model);
  // The second attempt makes two requests, at positions 2 and 3.
  for (const position of [2, 3]) (await call(position)).answer(stored);
  await expect.poll(() => [closed.mock.calls.length, form.isDestroyed]).toEqual([1, true]);
});

test('several tiles leave the page once the server has deleted them', async () => {
  const { call, admin, started } = start({});
  await started;
  // Without an action the administration only listens on its bus. Record 8 belongs to page tile 2,
  // while 12 is on no tile of this page and must do no harm.
  admin.trigger('trigger:deleteHtmlTileMultiple', [8, 12]);
  // A refusal can come with an ordinary status: `success: false` alone has to keep the tiles on
  // the page.
  (await call(0)).answer({ success: false, message: 'Not now' });
  await expect.element(page.getByText('Not now')).toBeVisible();
  expect(listed()).toEqual([1, 2]);

  admin.trigger('trigger:deleteHtmlTileMultiple', [8, 12]);
  (await call(1)).answer({ success: true });
  await expect.element(page.getByText('Html Tile/s deleted')).toBeVisible();
  expect(listed()).toEqual([1]);
});

test('a form that the editor names is handed the records to choose from', async () => {
  const options = { action: 'edit', id: 7, customEditView: 'VESKA.Core.View.OwnForm' } as const;
  const { call, admin, started } = start(options, 1, 'core_multi_area_builder_tile_admin');
  (await call(0)).answer(stored);
  await started;
  // The form is already open before the areas are answered, so its collection fills later and the
  // check has to poll.
  (await call(1)).answer([{ id: 3, label: 'Reception' }]);
  const form: AnyView = admin.region.currentView!;
  await expect.poll(() => form.options.areaCollection.at(0)?.displayText).toBe('Reception');
});

test("a slide's form that is not ours finds the slides and questions of the document on the page", async () => {
  const { call, started } = start({ action: 'edit', id: 7, customEditView: 'VESKA.Core.View.OwnForm' }, 1, 'core_slide_builder_tile_admin');
  (await call(0)).answer({ ...stored, _page_tile_id: { ...stored._page_tile_id, content_area_id: 5 } });
  // "S2 - Q1) Age" is put together from the slide's order, 2, and the question's rank among the
  // questions. The text before it has `question: 0` and is not counted, so Age is the first.
  const question = { id: 4, _tile_type_id: { question: '1' }, _question: { name: 'Age' } };
  const text = { id: 3, _tile_type_id: { question: 0 } };
  (await call(1)).answer([{ id: 7, page_tile_id: 1, name: 'You', _page_tile_id: { order: '2' }, _slide_questions: [text, question] }]);
  await started;
  const { slides, conditions } = window.VESKA;
  expect(slides!.at(0)!.attributes).toMatchObject({ page_tile_id: 1, name: 'You' });
  // Conditions are found by the id of the question's tile, 4, not by that of the slide.
  expect(conditions!.get(4)!.attributes).toMatchObject({ name: 'S2 - Q1) Age', value_type: 2 });
  expect(conditions!.get(4)!.attributes.operators.at(-1)).toEqual({ value: '4', option: 'Does not contain' });
});
