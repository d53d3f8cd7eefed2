/*
 * Runs the phone shell in a real browser, with small tiles made up for it, and checks what is on
 * the page, in the address and in the list "happened". The app is started once and shared by the
 * tests, so each begins with a fresh start on the tile "one" and an emptied list. Tests ask for
 * pages directly, or through the bus as menus and buttons do. Pages are drawn asynchronously, so
 * many checks poll until the expected text is there.
 */
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { device } from '../../../platform/device';
import '../../../styles/index.css';
import { configure } from '../../config';
import { DatePicker } from '../../controls/dates/date-picker';
import { connect, vent } from '../../data';
import { authoredMarkup, dialog, hideMessage, holdWork, LightboxRegion, Region, showMessage, touch, View } from '../../views';
import { destroyContentArea, feature, mobileApp, navigate, renderContentArea, screens, showBars, syncWith, tileApplications } from '..';
import { startApp } from '../start-app';
import { MobileAppLayoutFull } from './full-layout';
import { MobileAppLayout, type Bars } from './layout';
import { codeOf, happened, plainTile, Says, tileElement } from '../testing/tiles';

/**
 * A page with nothing on it but a placed tile. That tile goes by the name "three_9", made of its
 * slug and the number given here. The page has to start it when shown and end it when destroyed.
 */
class PageWithTile extends View {
  override template() {
    return authoredMarkup(tileElement('three', 9));
  }
  override onShow() {
    void renderContentArea(this.el);
  }
  override onDestroy() {
    destroyContentArea(this.el);
  }
}

const tiles = {
  one: plainTile('One'),
  two: plainTile('Two'),
  three: plainTile(),
  login: plainTile('Login'),
  host: codeOf(screens({ routes: { '': PageWithTile } })),
  adorned: codeOf(screens({ start: () => showBars({ titleBar: new Says({ text: 'Own title' }), tabBar: false }) })),
  stubborn: codeOf(
    screens({
      stop() {
        throw new Error('A fault while stopping');
      },
    }),
  ),
};

/**
 * Joins the texts of all matches, and gives an empty text where nothing matches. While one page
 * slides over another there are two main elements, so a test that waits for "three list" alone
 * also waits for the end of the slide.
 */
const textOf = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) => innerText).join(' | ');
const shown = () => textOf('main');
const go = (address: string, animation?: string) => mobileApp!.getPage(address, { animation });
/**
 * Without "hard-back" the app never asks whether it should end, even when nothing is left to go
 * back to.
 */
const back = () => vent.trigger('trigger:app:back');
const button = (name: string) => page.getByRole('button', { name, exact: true });

// The element, the stored user, the connection and the settings are in place before the app
// starts, and mobileApp can be used only after that. The empty allowedTiles matters to the logout
// test: there, "two" must lead to the login.
beforeAll(async () => {
  document.body.innerHTML = '<div id="veskaMobileLayout"></div>';
  localStorage.setItem('VESKA.user', '{ "id": 1 }');
  connect({ send: () => Response.json({}) });
  const tabs = [{ name: 'Second', route: 'two', html: 'Second' }];
  configure({ logLevel: 'off', defaultTile: 'one', loginTile: 'login', allowedTiles: [], tabs });
  await startApp([
    feature('Test', {
      tiles,
      menu: [
        { name: 'Late', route: 'two', sortOrder: 98 },
        { name: 'Early', route: 'three' },
      ],
    }),
  ]);
});

// Starting over without an address leads to the default tile "one". That itself stops and starts
// tiles, so the list is emptied afterwards.
beforeEach(async () => {
  await mobileApp!.startOver();
  happened.length = 0;
});

afterEach(() => {
  hideMessage();
  syncWith(undefined);
  vi.restoreAllMocks();
});

test('two quick Backs lose no page, and the browser ends at the same address', async () => {
  for (const address of ['two', 'two/edit/5', 'three']) await go(address);
  // The history now holds one, two, two/edit/5 and three. The second Back comes before the first
  // has been waited for, and both must count: from three past two/edit/5 to two.
  back();
  back();
  await expect.poll(shown).toBe('two list');
  await expect.poll(() => location.hash).toBe('#two');
  await button('Back').click();
  await expect.poll(shown).toBe('one list');
  await expect.element(button('Back')).not.toBeInTheDocument();
});

test('a route of the running tile changes its screen without starting it again', async () => {
  await go('one/edit/5');
  // "one" is already running, so getPage only opens the route in it, and the list stays empty.
  expect([shown(), happened]).toEqual(['one edit 5', []]);
  // With force the tile is started anew even at the same route. Despite "left" nothing slides, as
  // two pages of the same tile cannot stand side by side: the old one stops before the new one
  // starts.
  await mobileApp!.getPage('one/edit/5', { force: true, animation: 'left' });
  expect([shown(), happened]).toEqual(['one edit 5', ['stop one', 'start one']]);
});

test('a sliding page runs beside the last one, and a switch in between is not lost', async () => {
  const leaving = document.querySelector('main[data-tile=one]')!;
  // The page may still be fading in from the fresh start, which would blur the opacity measured
  // below.
  for (const fade of leaving.getAnimations()) fade.finish();
  window.VESKA.nextAnimation = 'left';
  vent.trigger('trigger:menu:gotoRoute', 'two');
  // This can be checked without waiting: for a known tile, and with no unsaved work in the way,
  // everything up to these marks runs within the trigger.
  expect(document.body.dataset).toMatchObject({ tile: 'two', animateIn: 'two', animateOut: 'one', authenticated: 'true' });
  await new Promise(requestAnimationFrame);
  expect(document.querySelector('main[data-tile=two]')!.getBoundingClientRect().x).toBeLessThan(0);
  expect(Number(getComputedStyle(leaving).opacity)).toBeGreaterThan(0);
  // The leaving tile is stopped only when the slide ends, or when the next switch ends it early,
  // as the following line does.
  expect(happened).not.toContain('stop one');
  await go('three', 'up-nofade');
  await expect.poll(shown).toBe('three list');
  expect(document.body.dataset.animateIn).toBeUndefined();
});

// The old tile is stopped before the next page is entered, so an error that got out of its stop
// would keep "two" from appearing at all.
test('a tile that throws while stopping does not block the next page', async () => {
  await go('stubborn');
  await go('two');
  expect([shown(), textOf('#veskaTitle'), textOf('.veska-tab-bar .active')]).toEqual(['two list', 'Two', 'Second']);
});

test('a tile inside a page changes its screens there, and Back leads to its first one', async () => {
  await go('host');
  await expect.poll(shown).toBe('three_9 list');
  tileApplications.three_9!.navigate('edit/1');
  // The page "host" stays. The address names a tile placed on it, so the route is handed to that
  // tile instead of starting "three" as a page of its own.
  await go('three/edit/2');
  await expect.poll(shown).toBe('three_9 edit 2');
  back();
  await expect.poll(shown).toBe('three_9 edit 1');
  back();
  await expect.poll(shown).toBe('three_9 list');
});

test('the bars that a page brings go with it', async () => {
  await go('adorned');
  expect(textOf('.veska-title-bar')).toBe('Own title');
  await expect.element(page.getByRole('link', { name: 'Second' })).not.toBeInTheDocument();
  await go('two');
  expect(textOf('.veska-title-bar')).toBe('Two');
  await expect.element(page.getByRole('link', { name: 'Second' })).toBeVisible();
});

test('an own tab bar stands without any tabs, keeps what a feature shows in it, and goes where a page has none', () => {
  configure({ customTabs: true });
  onTestFinished(() => void configure({ customTabs: false }));
  const layout = new MobileAppLayout({ app: { id: '1', name: 'App', menu: [], tabs: [] } });
  new Region(document.body).show(layout);
  onTestFinished(() => layout.destroy());
  const bar = layout.el.querySelector<HTMLElement>('.veska-tab-bar')!;
  new Region(bar).show(new Says({ text: 'Own tabs' }));
  // True only if the bar has text, can be seen and the pages make room for it. An emptied bar
  // would give an empty text instead of false, so the false in the middle also proves that the
  // text was kept while hidden.
  const shownFor = (bars: Bars) => {
    layout.showBars(bars);
    return bar.innerText.trim() && bar.checkVisibility() && layout.pages.el.classList.contains('tabs');
  };
  expect([shownFor({}), shownFor({ tabBar: false }), shownFor({})]).toEqual([true, false, true]);
});

test('the menu keeps its order and works by keyboard', async () => {
  await button('Menu').click();
  expect(textOf('#veskaMobileMenu a')).toBe('Dashboard | Early | Support | Late | Logout');
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Menu')).toHaveFocus();
  // Enter opens the menu with the focus on its Close button. The first Tab reaches Dashboard, the
  // second Early, and Enter follows that to "three".
  await userEvent.keyboard('{Enter}{Tab}{Tab}{Enter}');
  await expect.poll(shown).toBe('three list');
});

test("Back closes a lightbox first, and the phone's own button asks before it ends the app", async () => {
  // The question is asked only where the device offers exitApp, so the test has to supply one.
  const exitApp = (device.exitApp = vi.fn());
  await go('two');
  LightboxRegion.show(new Says({ text: 'In front' }));
  back();
  expect([LightboxRegion.currentView, shown()]).toEqual([undefined, 'two list']);
  // This Back leads from "two" to "one" and uses up the history. Only then does the phone's button
  // find nothing to go back to, and ask.
  back();
  vent.trigger('trigger:app:back', 'hard-back');
  await expect.element(page.getByText('Are you sure you want to exit?')).toBeVisible();
  expect(exitApp).not.toHaveBeenCalled();
  await button('Yes').click();
  await expect.poll(() => exitApp).toHaveBeenCalledOnce();
});

test.each([
  ['an address', () => navigate('three', { trigger: true })],
  ['a press on a message', () => vent.trigger('trigger:menu:gotoRoute', 'three')],
])('what stands open goes with its page at %s; a question that has come meanwhile stays', async (_, lead) => {
  await go('two');
  LightboxRegion.show(new Says({ text: 'Side menu' }));
  const notice = dialog({ message: 'The lift stands still.', buttons: false, showClose: true });
  const asked = dialog({ message: 'Are you all right?' });
  lead();
  await expect.poll(shown).toBe('three list');
  expect([LightboxRegion.currentView, notice.el.open, asked.el.open]).toEqual([undefined, false, true]);
  // Moving on leaves a question open, so it is closed by hand, or it would stand in front of the
  // next test.
  asked.close();
});

test('what is being written in a lightbox is not lost by a press on a message, also where the page stays the same', async () => {
  await go('two');
  const form = new Says({ text: 'In front' });
  LightboxRegion.show(form);
  holdWork(form.el);
  touch(form.el);
  // "two" is already on screen, yet following the route would close the lightbox. The held form
  // must therefore be asked about first.
  vent.trigger('trigger:menu:gotoRoute', 'two');
  await button('Keep editing').click();
  expect(LightboxRegion.currentView).toBe(form);
  LightboxRegion.close();
});

// Offline and a running sync are each refused before sync is called, whatever "succeeds" says.
// After a success the page is shown again without being waited for, which is why onDone falls
// between "stop one" and "start one".
test.each([
  { isOnline: false, isRunning: false, succeeds: true, calls: ['onOffline'], says: 'Sorry, syncing is unavailable while offline!' },
  { isOnline: true, isRunning: true, succeeds: true, calls: ['onInProgress'], says: 'Syncing is already in progress.' },
  { isOnline: true, isRunning: false, succeeds: false, calls: ['onDone false'], says: '' },
  { isOnline: true, isRunning: false, succeeds: true, calls: ['stop one', 'onDone true', 'start one'], says: '' },
])('a sync request ends in $calls', async ({ isOnline, isRunning, succeeds, calls, says }) => {
  vi.spyOn(device, 'isOnline').mockReturnValue(isOnline);
  syncWith({ isRunning, sync: async () => succeeds, open: vi.fn(), abort: vi.fn(), carryOn: vi.fn(), resync: vi.fn() });
  vent.trigger('trigger:app:sync', undefined, {
    onOffline: () => happened.push('onOffline'),
    onInProgress: () => happened.push('onInProgress'),
    onDone: hasSucceeded => happened.push(`onDone ${hasSucceeded}`),
  });
  await expect.poll(() => happened).toEqual(calls);
  await expect.poll(() => textOf('.veska-message')).toBe(says);
});

test.each([
  ['leaves a page alone in which somebody is typing', () => userEvent.type(page.getByLabelText('Day'), '1'), []],
  ['leaves a page alone in which a day was picked', () => page.getByRole('option', { name: '5 May 2026', exact: true }).click(), []],
  ['shows a page again whose form was only looked at', () => {}, ['stop one', 'start one']],
])('a sync %s', async (_, fillIn, changes) => {
  new Region(document.querySelector('main')!).show(new DatePicker({ label: 'Day', value: '2026-05-01' }));
  await page.getByLabelText('Day').click();
  await fillIn();
  syncWith({ isRunning: false, sync: async () => true, open: vi.fn(), abort: vi.fn(), carryOn: vi.fn(), resync: vi.fn() });
  // Waits for the end of the sync. Otherwise an expected empty list would match before anything
  // could have happened.
  await new Promise<unknown>(onDone => void vent.trigger('trigger:app:sync', undefined, { onDone }));
  await expect.poll(() => happened).toEqual(changes);
});

test('a tap anywhere takes a message away, but not the one that it brings', async () => {
  await go('two');
  // The message appears during the very click that takes older messages away, and must survive it.
  document.querySelector('main p')!.addEventListener('click', () => showMessage('success', 'Saved', 0));
  await page.getByText('two list').click();
  await expect.element(page.getByText('Saved')).toBeVisible();
  document.querySelector('main')!.click(); // The message stands over the title.
  await expect.element(page.getByText('Saved')).not.toBeInTheDocument();
});

test('the frame without bars gives its page the whole screen', () => {
  const layout = new MobileAppLayoutFull();
  new Region(document.body).show(layout);
  expect(layout.content.el.offsetHeight).toBe(window.innerHeight);
  layout.destroy();
});

// Stays last: it leaves the person signed out, and a fresh start does not sign anybody in again.
test('after a logout neither Back nor an address shows anything but the login, and the menu only what opens without one', async () => {
  await go('two');
  // Set as if typed into the browser, so the logout arrives through the address history and not
  // from the menu.
  location.hash = 'logout';
  await expect.poll(shown).toBe('login list');
  back();
  await go('two');
  expect(shown()).toBe('login list');
  await expect.poll(() => location.hash).toBe('#login');
  await button('Menu').click();
  expect([textOf('#veskaMobileMenu a'), textOf('.veska-tab-bar')]).toEqual(['Support', '']);
});
