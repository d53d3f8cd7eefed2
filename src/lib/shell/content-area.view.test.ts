/*
 * Runs tiles in a real page element and checks what they show and when they start, stop and change
 * screens. `open` writes tile elements into `page` and starts them; the tiles report through the
 * text of their paragraphs and through the shared list `happened`. With `refusal` and `answers` a
 * test decides whether and when something that a tile waits for arrives. The portal is started
 * once for all tests, so each has to leave it without running tiles.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { configure } from '../config';
import { connect, draft, Refused, vent } from '../data';
import { Region, View } from '../views';
import { ArticleViewFrontendListTileSideForm } from '../views/articles';
import { destroyContentArea, feature, navigate, renderContentArea, screens, tileApplications, updateQuery } from '.';
import { startPortal } from './start-portal';
import { codeOf, happened, plainTile, Says, tileElement } from './testing/tiles';

class Broken extends View {
  override template() {
    throw new Error('A fault in a template');
  }
}

class Fetches extends View {
  override onShow() {
    happened.push('fetch');
  }
}

/**
 * Read anew whenever the needy tile asks, so a test can refuse one request and let the next
 * through. `afterEach` does not reset it; the tests do.
 */
let refusal: Refused | undefined;
/**
 * Holds the resolver of each pending answer by name. An entry exists only once a tile has asked,
 * and asking again under the same name replaces it.
 */
const answers = new Map<string, () => void>();
const answer = (name: string) => new Promise<void>(done => answers.set(name, done));

const tiles = {
  test_plain_tile: plainTile(),
  test_markup_tile: codeOf({}),
  test_wizard_tile: codeOf(screens({ start: ({ tile }) => void tile.on('route', route => happened.push(`step ${route}`)) })),
  test_broken_tile: codeOf(screens({ routes: { '': Broken } })),
  test_fetching_tile: codeOf(screens({ routes: { '': Fetches } })),
  test_needy_tile: codeOf(
    screens({
      needs: { name: async () => (refusal ? Promise.reject(refusal) : 'Mia') },
      routes: { '': ({ name }) => new Says({ text: `Hello, ${name}` }) },
    }),
  ),
  test_slow_tile: codeOf(
    screens({
      routes: { '': () => new Says({ text: 'start' }), ':name': ({ name }) => answer(name).then(() => new Says({ text: name })) },
    }),
  ),
  test_waiting_tile: codeOf(screens({ needs: { late: () => answer('need') }, start: () => happened.push('started too late') })),
};

const page = document.body.appendChild(document.createElement('main'));
const shown = () => [...page.querySelectorAll('p')].map(({ textContent }) => textContent);

/**
 * The caller's `colour` goes to every tile, for the test on which options win.
 */
function open(...elements: string[]) {
  page.innerHTML = elements.join('');
  return renderContentArea(page, { colour: 'of the caller' });
}

// Every request is answered with an empty object, so no test needs a server.
beforeAll(async () => {
  configure({ logLevel: 'off' });
  connect({ send: () => Response.json({}) });
  await startPortal([feature('Test', { tiles })]);
});

// The order counts: a plain tile adds its "stop" line while it is destroyed, so `happened` is
// emptied last.
afterEach(() => {
  destroyContentArea(page);
  navigate('', { replace: true });
  happened.length = 0;
});

test('a tile that fails says so in its own place, and the others run', async () => {
  await open(
    tileElement('test_broken_tile', 1),
    tileElement('of_another_feature_tile', 2),
    tileElement('test_markup_tile', 3, '<p>From the server</p>'),
    tileElement('test_plain_tile', 4, '', '{ not json'),
  );
  // Four elements give three texts: a slug that no feature knows starts nothing. Settings that are
  // not JSON count as none, so the fourth tile still shows its list.
  expect(shown()).toEqual(['This part of the page could not be opened.', 'From the server', 'test_plain_tile_4 list']);
});

test('what a tile needs is asked for again at "Try again"', async () => {
  refusal = new Refused(503);
  await open(tileElement('test_needy_tile', 1));
  refusal = undefined;
  page.querySelector('button')!.click();
  await expect.poll(shown).toEqual(['Hello, Mia']);
});

test('a tile that is closed to this person says so, and offers no further try', async () => {
  refusal = new Refused(403, { message: 'Not yours' });
  await open(tileElement('test_needy_tile', 1));
  // Reset before the expectations, since one that fails would otherwise leave the refusal to later
  // tests.
  refusal = undefined;
  expect(shown()).toEqual(['This part of the page could not be opened.\nNot yours']);
  expect(page.querySelector('button')).toBeNull();
});

test('the caller wins over the placement, and both over the settings in the element', async () => {
  // Listens before the tile is opened, as the trigger comes while it starts.
  const started = new Promise(done => vent.on('trigger:test_plain_tile:start', (_, options) => done(options)));
  await open(tileElement('test_plain_tile', 25, '', '{ "colour": "red", "featureTileId": 1, "size": 3 }'));
  // `featureTileId` 1 from the element gives way to the placement's 7 and "red" to the caller's
  // colour, while `size` stays because nobody else sets it.
  expect(await started).toMatchObject({ tileAppId: 25, featureTileId: 7, colour: 'of the caller', size: 3 });
});

test('a tile runs once, and anew after it was stopped', async () => {
  await open(tileElement('test_plain_tile', 1));
  // Finds the tile under its name in `tileApplications`, so no second "start" is recorded.
  await renderContentArea(page);
  destroyContentArea(page);
  expect(shown()).toEqual([]);
  await renderContentArea(page);
  expect(happened).toEqual(['start test_plain_tile_1', 'stop test_plain_tile_1', 'start test_plain_tile_1']);
});

test('a screen that was drawn while its tile was off the page begins its work when the tile is back', async () => {
  const opening = open(tileElement('test_fetching_tile', 1));
  const element = page.firstElementChild!;
  // The tile's start is already under way here, so it draws its screen in an element that is off
  // the page.
  element.remove();
  await opening;
  expect(happened).toEqual([]);
  page.append(element);
  // Starts nothing new: it tells the running tile's region that its element is back, and only then
  // does `onShow` run.
  await renderContentArea(page);
  expect(happened).toEqual(['fetch']);
});

test('a tile that is stopped while it waits never starts', async () => {
  const opening = open(tileElement('test_waiting_tile', 1));
  // Until the need is asked for there is no resolver to call, and stopping would not hit the tile
  // in the middle of its start.
  await expect.poll(() => answers.has('need')).toBe(true);
  destroyContentArea(page);
  answers.get('need')!();
  await opening;
  expect(happened).toEqual([]);
});

test('of two screens that take their time the one asked for last is shown', async () => {
  await open(tileElement('test_slow_tile', 1));
  const tile = tileApplications.test_slow_tile_1!;
  // Both are asked for before either is answered. The answers then come in reverse, so "first"
  // arrives last and must not replace "second".
  const [first, second] = [tile.open('first'), tile.open('second')];
  answers.get('second')!();
  await second;
  answers.get('first')!();
  await first;
  expect(shown()).toEqual(['second']);
});

test('a screen takes no presses while the same one of another record is on its way', async () => {
  await open(tileElement('test_slow_tile', 1));
  const rests = () => !!page.querySelector('p')!.closest('[inert]');
  // The first step leads from the start screen to the route `:name`, so the old screen stays
  // usable. The second keeps that route and changes only the name, so the old screen is inert
  // until the answer comes.
  for (const [name, isLike] of [
    ['one house', false],
    ['the next', true],
  ] as const) {
    const opening = tileApplications.test_slow_tile_1!.open(name);
    expect(rests()).toBe(isLike);
    answers.get(name)!();
    await opening;
    expect([shown(), rests()]).toEqual([[name], false]);
  }
});

test('only the tile that navigates changes its screen, and the browser leads back', async () => {
  await open(tileElement('test_plain_tile', 1), tileElement('test_plain_tile', 2));
  tileApplications.test_plain_tile_1!.navigate('edit/5?sort=name&page=1');
  await expect.poll(shown).toEqual(['test_plain_tile_1 edit 5', 'test_plain_tile_2 list']);
  // Replaces the entry of "edit/5" and keeps `sort`, so a single Back leads to the list.
  updateQuery({ page: 2 }, { replace: true });
  await expect.poll(() => location.hash).toBe('#edit/5?sort=name&page=2');
  history.back();
  await expect.poll(shown).toEqual(['test_plain_tile_1 list', 'test_plain_tile_2 list']);
});

test('Back also reaches what steps through a tile by itself, beside a tile with screens', async () => {
  await open(tileElement('test_wizard_tile', 1), tileElement('test_plain_tile', 2));
  const wizard = tileApplications.test_wizard_tile_1!;
  wizard.navigate('one', { trigger: false });
  wizard.navigate('two', { trigger: false });
  await expect.poll(() => location.hash).toBe('#two');
  // Drops whatever the wizard recorded on its way to "two", so that only the step caused by Back
  // counts.
  happened.length = 0;
  history.back();
  await expect.poll(() => happened).toEqual(['step one']);
  expect(shown()).toEqual(['test_plain_tile_2 list']);
});

test('two tiles of one kind open their own screens, also after a reload, and Back leads out of each', async () => {
  const both = () => open(tileElement('test_plain_tile', 1), tileElement('test_plain_tile', 2));
  await both();
  tileApplications.test_plain_tile_1!.navigate('edit/5');
  tileApplications.test_plain_tile_2!.navigate('edit/7');
  await expect.poll(shown).toEqual(['test_plain_tile_1 edit 5', 'test_plain_tile_2 edit 7']);
  // Stands for a reload: the tiles go, but the address stays and still names the second tile's
  // screen.
  destroyContentArea(page);
  await both();
  expect(shown()).toEqual(['test_plain_tile_1 list', 'test_plain_tile_2 edit 7']);
  // Only a part is compared: the second element of a slug is started with `isNamedInAddress`, so
  // its address may hold more than the route.
  await expect.poll(() => location.hash).toContain('edit/7');
  history.back();
  await expect.poll(shown).toEqual(['test_plain_tile_1 edit 5', 'test_plain_tile_2 list']);
  history.forward();
  await expect.poll(shown).toEqual(['test_plain_tile_1 list', 'test_plain_tile_2 edit 7']);
});

test('the form beside an article runs as a tile for as long as it is shown', async () => {
  const model = draft('Form', { fields: {} });
  const side = new ArticleViewFrontendListTileSideForm({
    tile: 'test_plain_tile',
    tileId: 4,
    data: { model },
    tileOptions: { label: 'Ask' },
  });
  page.replaceChildren();
  // Shown without `open`, so the view itself has to start its tile.
  new Region(page).show(side);
  await expect.poll(shown).toEqual(['test_plain_tile_4 list']);
  expect(tileApplications.test_plain_tile_4!.options.model).toMatchObject({ label: 'Ask', _form_id: model });
  side.destroy();
  // The earlier tests' tiles were stopped by `afterEach`, so this is empty only if destroying the
  // view stopped its tile.
  expect(tileApplications).toEqual({});
});
