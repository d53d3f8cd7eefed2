/*
 * Draws the views in a real browser page and checks what a person would read or could press there.
 * Most tests build records in memory, mount a view with `show` and compare its texts through
 * `textsOf`; the one about failed reading also answers requests by hand through `openLine`.
 * Several change the globals behind `shared`, so they call `initialiseGlobals` before they rely on
 * them. Where a view redraws later than the change that caused it, the test polls instead of
 * reading once.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../gallery/testing';
import { configure } from '../../lib/config';
import { draft, Emitter, listOf, recordOf, Refused } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import { flag, text, timestampOf } from '../../lib/entity';
import { hideMessage, View, type AnyView } from '../../lib/views';
import { device } from '../../platform/device';
import { nonPortfolioProperty } from '../places';
import { initialiseGlobals, shared } from '../state';
import { CorvantaListTileUniversityView } from '../tiles/list/university-view';
import {
  EventSnippets,
  HomeMenuItems,
  ItemLinkListView,
  MarketplaceStreamCollectionView,
  PostsItemView,
  PropertyItemView,
  saveFailure,
  StreamActionCollectionView,
  tabEntries,
} from '.';
import { lockedNote } from './locked-note';
import { EventTargetCheckboxes, NestedPortfolioPropertyMultiSelect } from './pickers';
import { closeSideMenu, sideMenu } from './side-menu';

/**
 * Gives the trimmed texts in document order, so a comparison with it checks order and number as
 * well as wording.
 */
const textsOf = (view: { el: Element }, selector: string) => [...view.el.querySelectorAll(selector)].map(found => found.textContent.trim());

class Card extends View<{ text: unknown }> {
  static override tag = 'article';
  override template() {
    return this.options.text;
  }
}

/**
 * Makes a new list at each call, so tests do not share records. Portfolio 1 has two properties,
 * portfolio 2 has one, and portfolio 9 is there for tests that leave it out of their portfolios or
 * give it no name.
 */
const properties = () =>
  listOf('Corvanta.Property').reset([
    { id: 1, name: 'Wattle House', portfolio_id: 1 },
    { id: 2, name: 'Banksia Court', portfolio_id: 1 },
    { id: 3, name: 'Myrtle Row', portfolio_id: 2 },
    { id: 4, name: 'Not listed', portfolio_id: 9 },
  ]);

test.each([
  [0, ['Explore', 'Events', 'Notices']],
  [1, ['Explore', 'Portal', 'Events', 'Notices']],
] as const)('with show_starrez_section %i the tabs are %j, and the last counts the notices', async (show_starrez_section, titles) => {
  const { currentProperty, noticeNotifications } = initialiseGlobals();
  currentProperty.set({ show_starrez_section });
  const bar = show(() => new StreamActionCollectionView({ entries: tabEntries() }));
  expect(textsOf(bar, 'span')).toEqual(titles);
  noticeNotifications.add({ type: 'Post', subType: 'ad', id: '1', title: '', content: '', timestamp: new Date() });
  // The count is drawn some time after the notice is added, hence the poll. With no notices left
  // the `sup` is gone altogether, rather than showing 0.
  await expect.poll(() => textsOf(bar, 'li:last-child sup')).toEqual(['1']);
  noticeNotifications.reset();
  await expect.poll(() => textsOf(bar, 'sup')).toEqual([]);
});

test('quick links are grouped by their category, closed at first, and a tap runs the action', async () => {
  const action = vi.fn();
  const menu = show(
    () =>
      new HomeMenuItems({
        sidemenuItems: [],
        // The place in the array numbers the links, so category A holds links 0 and 2, B holds 1,
        // and the one without a category, 3, stands by itself. The `<b>` must come out as plain
        // text: were it taken for markup, the expected texts would lack it.
        quickLinks: () => ['A', 'B', 'A', null].map((category, place) => ({ category, left: `<b>link ${place}`, action })),
        property: recordOf('Corvanta.Property', { show_community_button: 1, location_tracking: 0 }),
        actions: { community: action, welfareApp: action, logout: action },
      }),
  );
  expect(textsOf(menu, '.home-menu-detail small')).toEqual(['', '<b>link 0, <b>link 2', '<b>link 1', '<b>link 3']);
  // Three actions are given but two buttons are expected: this property has `location_tracking` 0,
  // and nothing is offered for `welfareApp`.
  expect(textsOf(menu, '.rows button')).toEqual(['My Community', 'Logout']);
  await page.getByRole('button', { name: 'Quick Links' }).click();
  await page.getByRole('button', { name: '<b>link' }).click();
  expect(action).toHaveBeenCalledOnce();
});

test('"SOS" says the number on a device that cannot call it', async () => {
  initialiseGlobals();
  configure({ emergencyNumber: '000' });
  // Answering `false` plays a device that opens no app, and keeps the test from really following
  // the `tel:` link.
  const openApp = vi.spyOn(device, 'openApp').mockResolvedValue(false);
  // Runs even when an expectation fails, so neither the number nor the spy reaches a later test.
  onTestFinished(() => {
    configure({ emergencyNumber: '' });
    openApp.mockRestore();
  });
  // The menu opens in the lightbox and not through `show`, so the test closes it itself at the
  // end, after dismissing the message that lies over it.
  sideMenu({ collectionView: new Card({ text: '' }) });
  await page.getByRole('link', { name: 'SOS' }).click();
  await expect.element(page.getByText('No app was opened for 000')).toBeVisible();
  expect(openApp).toHaveBeenCalledExactlyOnceWith('tel:000');
  await page.getByRole('button', { name: 'OK' }).click();
  closeSideMenu();
});

test('an event stays in the stream for a day after its end, and without one for as long as the server names it', () => {
  // The hours serve as the id too, and the card shows the id, so the texts tell which events are
  // left: 23 is within the day, 25 is past it. Event 1 has no end and stays.
  const endedBefore = (hours: number) => ({ id: hours, end: timestampOf(new Date(Date.now() - hours * 3_600_000)) });
  const collection = listOf('Corvanta.Event').reset([endedBefore(23), endedBefore(25), { id: 1, end: null }]);
  expect(
    textsOf(
      show(() => new EventSnippets({ collection, card: ({ id }) => new Card({ text: id }) })),
      'article',
    ),
  ).toEqual(['23', '1']);
});

test.each([
  ['events', 'Corvanta.Event', (collection: any, card: any) => new EventSnippets({ collection, card })],
  [
    'posts',
    'Corvanta.Post',
    (list: any, postCard: any) =>
      new MarketplaceStreamCollectionView({
        // The stream takes entries rather than records, so each post is wrapped. The array is made
        // anew at every drawing and thus follows the list.
        entries: () => [...list].map(post => ({ post })),
        lists: [list],
        postCard,
        eventCard: postCard,
      }),
  ],
] as const)('%s that could not be read do not look like none', async (_, name, make) => {
  // The line is opened before the list is refreshed, so that the test holds the requests: call 0
  // is dropped to make the reading fail, and call 1 is the one that "Try again" sends.
  const line = openLine();
  const list = listOf(name);
  const stream = show(() => make(list, () => new Card({ text: 'card' })));
  void list.refresh();
  (await line.call(0)).drop();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // Both empty notes begin with these words, so one check serves both views.
  expect(stream.el).not.toHaveTextContent('There are no');
  await page.getByRole('button', { name: 'Try again' }).click();
  (await line.call(1)).answer([{ id: 1, end: timestampOf() }]);
  await expect.poll(() => textsOf(stream, 'article')).toEqual(['card']);
  await expect.poll(() => stream.el.querySelector('[role=alert]')).toBeNull();
});

test('a post and an event with the same id are two cards', () => {
  const list = show(
    () =>
      new MarketplaceStreamCollectionView({
        // With the bare id as key, both entries would be 1 and could not be told apart in the
        // stream.
        entries: () => [{ post: recordOf('Corvanta.Post', { id: 1 }) }, { event: recordOf('Corvanta.Event', { id: 1 }) }],
        postCard: () => new Card({ text: 'post' }),
        eventCard: () => new Card({ text: 'event' }),
      }),
  );
  expect(textsOf(list, 'article')).toEqual(['post', 'event']);
});

// An undefined `property_manager_id` leaves the manager's name in the post, while 0 takes it away.
// The date is written day first and without the time: 2021-03-07 14:05 reads 07/03/21.
test.each([
  [undefined, ['Lift', 'Alert', '07/03/21', 'Ann Day']],
  [0, ['Lift', 'Alert', '07/03/21']],
])('with the property manager %s a post reads %j', (property_manager_id, said) => {
  const _corporate_manager_id = { id: 3, member_name: 'Ann Day' };
  const model = recordOf('Corvanta.Post', { title: 'Lift', type: 'alert', _corporate_manager_id });
  model.set({ modified: '2021-03-07 14:05:00', property_manager_id }, { fromServer: true });
  expect(
    textsOf(
      show(() => new PostsItemView({ model })),
      'span',
    ),
  ).toEqual(said);
});

// Errors under `email` are joined with a comma, while under `member_id_email` the first alone is
// said. An answer without errors gets the general sentence.
test.each([
  [{ errors: { email: ['Taken', 'Too long'] } }, 'Taken,Too long'],
  [{ errors: { member_id_email: ['Taken', 'Too long'] } }, 'Taken'],
  [{}, 'Saving unexpectedly failed'],
])('a save refused with %j says "%s"', async (answer, said) => {
  saveFailure(new Refused(422, answer));
  // The match must be exact: "Taken,Too long" contains "Taken", so a loose one would pass in the
  // second row even if both errors were said.
  await expect.element(page.getByText(said, { exact: true })).toBeVisible();
  // The message would otherwise still be on the page when the next row looks for its own.
  hideMessage();
});

test('links are those of the places that the person has, and mark the present one', () => {
  const { currentProperty } = initialiseGlobals();
  currentProperty.set({ id: 1 });
  const linksOf = (view: AnyView) => [...show(() => view).el.querySelectorAll('a')].map(one => [one.pathname, one.className]);
  // Draws the first two properties afresh at each call, because the links depend on who
  // `shared.currentUser` is at that time.
  const houses = () =>
    properties()
      .models.slice(0, 2)
      .map(model => linksOf(new PropertyItemView({ model })));
  shared.currentUser = recordOf('Corvanta.PropertyManager');
  expect(houses()).toEqual([[['/events/property-manager/property/1', 'active']], [['/events/property-manager/property/2', '']]]);
  shared.currentUser = recordOf('Corvanta.Student');
  expect(houses()).toEqual([[], []]);

  const collection = listOf('Core.Page', [{ name: 'All events', href: 'events' }]);
  expect(linksOf(new ItemLinkListView({ collection }))).toEqual([['/events', '']]);
  // Without a current property the link to all events is the present place. While property 1 was
  // chosen, the same link was unmarked.
  currentProperty.set({ id: null });
  expect(linksOf(new ItemLinkListView({ collection }))).toEqual([['/events', 'active']]);
});

test('a property belongs to no portfolio where that has no name', () => {
  // Portfolio 2 is known but nameless, so Myrtle Row counts as having none. Portfolio 9 is not in
  // the list at all, and that does not count: Not listed gives false.
  initialiseGlobals().currentPortfolios.reset([{ id: 1, name: 'Harbour' }, { id: 2 }]);
  expect(properties().models.map(nonPortfolioProperty)).toEqual([false, false, true, false]);
});

test('the property filter says each choice once, and finds names in any case', async () => {
  const vent = new Emitter();
  const said: unknown[] = [];
  // Listening to `all` puts the event's name before its details, so the list records both what was
  // said and in which order.
  vent.on('all', (...details) => said.push(details));
  const portfolioCollection = listOf('Corvanta.Portfolio').reset([
    { id: 1, name: 'Harbour' },
    { id: 2, name: 'South' },
  ]);
  const filter = show(() => new NestedPortfolioPropertyMultiSelect({ portfolioCollection, propertyCollection: properties(), vent }));
  await page.getByRole('button', { name: 'All properties' }).click();
  // Everything is chosen at first. Unticking Harbour takes out properties 1 and 2 in a single
  // event, and ticking Wattle House brings 1 back, which leaves it and Myrtle Row: "2 properties".
  // Not listed is not counted, as portfolio 9 is not among those given.
  for (const name of ['Harbour', 'Wattle House']) await page.getByRole('checkbox', { name }).click();
  await expect.element(page.getByRole('button', { name: '2 properties' })).toBeVisible();
  await page.getByRole('checkbox', { name: 'Select all' }).click();
  expect(said).toEqual([
    ['eventfilter:trigger:portfolio', [{ value: 1 }, { value: 2 }], false],
    ['eventfilter:trigger:property', 1, true],
    ['eventfilter:trigger:all', true],
  ]);
  await page.getByRole('searchbox').fill('MYRT');
  expect(textsOf(filter, 'li')).toEqual(['Myrtle Row']);
  await expect.element(page.getByRole('status')).toHaveTextContent('1 property');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('searchbox')).not.toBeInTheDocument();
});

test('the property filter has one heading for all properties without a portfolio, each of which has a nameless one', async () => {
  // Portfolios 1 and 9 both lack a name, so their three properties come under one "No portfolio"
  // heading, after the named South.
  const portfolioCollection = listOf('Corvanta.Portfolio').reset([{ id: 1 }, { id: 9 }, { id: 2, name: 'South' }]);
  const filter = show(
    () => new NestedPortfolioPropertyMultiSelect({ portfolioCollection, propertyCollection: properties(), vent: new Emitter() }),
  );
  expect(textsOf(filter, 'section label')).toEqual(['South', 'Myrtle Row', 'No portfolio', 'Wattle House', 'Banksia Court', 'Not listed']);
});

test('the box for the whole portfolio hides those of its properties', async () => {
  const eventSetting = draft('Setting', { fields: { name: text(), checked: flag() } }, { name: 'Harbour' });
  show(() => new EventTargetCheckboxes({ eventSetting, eventTargets: properties() }));
  // The rows are steps of one run, not separate cases. The first click ticks Harbour and leaves
  // its box alone; the second unticks it and brings back the four of the properties, making five.
  for (const [checked, boxes] of [
    [1, 1],
    [0, 5],
  ]) {
    await page.getByRole('checkbox', { name: 'Harbour' }).click();
    expect([eventSetting.get('checked'), page.getByRole('checkbox').all().length]).toEqual([checked, boxes]);
  }
});

test("of a university's card only the properties can be changed", async () => {
  initialiseGlobals().currentProperties.reset(properties().models);
  const model = recordOf('Corvanta.University', { id: 1, name: 'Ferngate', _propertys: [shared.currentProperties.get(1)] });
  const card = show(() => new CorvantaListTileUniversityView({ model }));
  await page.getByLabelText('Reporting Properties').first().fill('bank');
  await page.getByRole('option', { name: 'Banksia Court' }).click();
  expect(model.get('propertys')).toEqual([1, 2]);
  // Counts the fields that still take input: the property search is the one.
  expect(card.el.querySelectorAll(':is(input, select):not([readonly], :disabled)')).toHaveLength(1);
});

// The author is named beside head office while `pelbrook_staff_id` is there. In the last row it is
// there too, but `corporate_manager_id` outweighs it.
test.each([
  ['a colleague', { pelbrook_staff_id: 8 }, 'its author or head office'],
  ['somebody who has been deleted', { pelbrook_staff_id: null }, 'head office'],
  ['head office', { pelbrook_staff_id: 8, corporate_manager_id: 1 }, 'head office'],
])('whoever opens an event by %s reads who can change it', (_, creators, who) => {
  const { el } = show(() => lockedNote(recordOf('Corvanta.Event', creators)));
  expect(el.textContent).toContain(`Only ${who} can change this event.`);
});
