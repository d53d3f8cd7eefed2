/*
 * Checks the tabs in a real page: which address a choice writes, which pane is up, what a refused
 * or late change does, and what goes when tabs go. Most cases start from `tabSet`, which shows
 * three tabs over a fake router. It records two things apart: the addresses the router was sent
 * to, and the names that came with the event of a chosen tab. A change can show up in one and not
 * in the other.
 */
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { tabs as examples } from '../../../gallery/examples/tables-and-tabs';
import { show } from '../../../gallery/testing';
import { HtmlView, TabCollectionView, Tabs, type TabsOptions } from '..';

const label = (name: string) => page.getByRole('tab', { name });
/**
 * The label of the input tells which pane is up, and the input can hold typed text.
 */
const pane = (name: string) => new HtmlView({ html: html`<input aria-label="In ${name}">` });

/**
 * The options come last, so a test can replace even the tabs. Those made here give their view as a
 * function; a test about ready views passes its own.
 */
function tabSet(options: Partial<TabsOptions> = {}) {
  const navigate = vi.fn();
  const chosen = vi.fn();
  const tabs = ['residents', 'registration', 'guardians'].map(name => ({ name, route: name, view: () => pane(name) }));
  const view = show(() => new Tabs({ tabs, appRouter: { navigate }, appRoute: 'house/4', ...options }));
  view.on('trigger:tabViewTabClicked', tab => chosen(tab.name));
  // An address that replaces the current one reads "=house/4/residents", one that adds a step for
  // Back reads "+house/4/residents".
  return { view, chosen, addresses: () => navigate.mock.calls.map(([address, { replace }]) => `${replace ? '=' : '+'}${address}`) };
}

test('the first tab replaces the address and a chosen one adds one, by keyboard too', async () => {
  const { view, chosen, addresses } = tabSet({ startingTab: 'registration' });
  // Kept now, because `currentView` will point to another view by the time the end of this one is
  // checked.
  const first = view.currentView!;
  // This tab is already shown, so the click writes no address and raises no event. It only puts
  // the focus where the arrow keys start.
  await label('registration').click();
  // From the second of three tabs the first press leads to guardians, and the next wraps round to
  // residents. Enter then chooses it.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{Enter}');
  await expect.element(page.getByLabelText('In residents')).toBeVisible();
  // A change made by code writes its address too, but raises no event: `chosen` has heard of
  // residents alone.
  view.showTabViewAt('guardians');
  expect(addresses()).toEqual(['=house/4/registration', '+house/4/residents', '+house/4/guardians']);
  expect([chosen.mock.calls, first.isDestroyed]).toEqual([[['residents']], true]);
});

test("an arrow key moves along the tabs, and with Alt or a Mac's Command it stays the browser's Back", () => {
  tabSet();
  const tab = label('residents').element();
  // `dispatchEvent` returns false once a listener has called `preventDefault`, so false means that
  // the tabs took the key. Without `cancelable` it would be true in all three cases.
  const isLeft = (held?: KeyboardEventInit) =>
    tab.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true, cancelable: true, ...held }));
  expect([isLeft(), isLeft({ altKey: true }), isLeft({ metaKey: true })]).toEqual([false, true, true]);
});

test('a starting tab that does not exist shows none', () => {
  const { view, addresses } = tabSet({ startingTab: 'gone' });
  // A wrong name does not fall back to the first tab, and leaves the address alone.
  expect([view.currentView, addresses()]).toEqual([undefined, []]);
});

test('a refused change leaves all as it is, and of two that wait the later choice counts', async () => {
  // One entry for each question, in the order of the clicks. The tab shown at the start is not
  // asked about, so `answers[0]` belongs to the first click.
  const answers: { resolve(value?: unknown): void; reject(): void }[] = [];
  const { view, chosen } = tabSet({ beforeTabChange: () => new Promise((resolve, reject) => answers.push({ resolve, reject })) });
  for (const name of ['registration', 'registration', 'guardians']) await label(name).click();
  answers[0]!.reject();
  // The last choice is let through before the second one. When `answers[1]` follows, registration
  // is out of date and must not take the place of guardians.
  answers[2]!.resolve();
  answers[1]!.resolve();
  await expect.element(label('guardians')).toHaveAttribute('aria-selected', 'true');
  await label('residents').click();
  answers[3]!.reject();
  // A refusal changes nothing that could be waited for, so a frame goes by in which a wrong change
  // would show.
  await new Promise(requestAnimationFrame);
  expect([view.activeTab?.name, chosen.mock.calls]).toEqual(['guardians', [['guardians']]]);
});

test('nothing stays in the document of a tab that was left, however long the page is open', async () => {
  const { view } = tabSet();
  const { length } = view.el.childNodes; // Comments count: some releases of lit-html leave one for each row that goes.
  // The round ends on the tab it began with, so both counts are of the same state.
  for (const name of ['registration', 'guardians', 'residents']) await label(name).click();
  expect(view.el.childNodes).toHaveLength(length);
});

test('a ready view keeps what was typed while another tab is shown', async () => {
  tabSet({ tabs: ['Event', 'Details'].map(name => ({ name, view: pane(name) })) });
  await page.getByLabelText('In Event').fill('Film night');
  await label('Details').click();
  await expect.element(page.getByLabelText('In Event')).not.toBeVisible();
  await label('Event').click();
  await expect.element(page.getByLabelText('In Event')).toHaveValue('Film night');
});

test('tabs in the query skip a default that is for administrators, and keep the other parameters', async () => {
  const router = { parseQuery: () => ({ house: '4' }), navigate: vi.fn() };
  const tabs = [
    { name: 'Open', slug: 'open' },
    { name: 'Audit', slug: 'audit', default: true },
  ];
  // Audit is marked as the default, yet Open is active. A click still reaches Audit.
  expect(show(() => new TabCollectionView({ tabs, router })).activeTab).toBe(tabs[0]);
  await label('Audit').click();
  expect(router.navigate).toHaveBeenCalledWith('/?house=4&tab=audit', { trigger: true });
});

test('the tabs of related records follow their pages', async () => {
  show(examples.examples['related records']);
  await expect.element(page.getByRole('link', { name: 'Floor reps' })).toHaveAttribute('href', '/core_group/details/2');
  await label('Member').click();
  await expect.element(label('Member')).toHaveAttribute('aria-selected', 'true');
  await expect.element(page.getByText('ava.cohen1@example.org')).toBeInViewport();
});

test('tabs that have gone take their ready views along, and write no address', () => {
  const tabs = ['residents', 'guardians'].map(name => ({ name, route: name, view: pane(name) }));
  const { view, addresses } = tabSet({ tabs });
  view.destroy();
  view.showTabViewAt('guardians');
  // The view of guardians was never shown and is destroyed all the same: ready views belong to the
  // tabs they were given to.
  expect([tabs.map(tab => tab.view.isDestroyed), addresses()]).toEqual([[true, true], ['=house/4/residents']]);
});
