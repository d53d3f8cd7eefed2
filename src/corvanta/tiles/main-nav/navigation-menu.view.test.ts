/*
 * Shows a menu inside a small host and checks what reaches the host's methods and which paths the
 * links get.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { View } from '../../../lib/views';
import { insertMenu } from './navigation-menu';

/**
 * One of each kind: a heading, a link with its own base route, and an entry that is a command
 * unless the menu supplies a base route.
 */
const entries = [
  { name: 'Staff', isSubTitle: true },
  { name: 'Posts', baseRoute: 'posts', subRoutes: ['corporate', '4'] },
  { name: 'Help' },
];

/**
 * The mocks are fields, so each host starts with no recorded calls.
 */
class Host extends View<{ baseRoute?: string }> {
  redirect = vi.fn();
  actions = vi.fn();
  override template() {
    return insertMenu(this, () => entries, 'menu', this.options.baseRoute);
  }
}

test('a menu hands its host the route of a link and the entry of a command', async () => {
  const host = show(() => new Host({}));
  await page.getByRole('navigation', { name: 'Staff' }).getByRole('link', { name: 'Posts' }).click();
  await page.getByRole('button', { name: 'Help' }).click();
  expect([host.redirect.mock.calls, host.actions.mock.calls]).toEqual([[['posts/corporate/4']], [[entries[2]]]]);
});

// "Help" has no sub-routes, so it becomes plain "/events", while "Posts" keeps its own base.
test('the menu’s base route serves the entries that have none', () => {
  const { el } = show(() => new Host({ baseRoute: 'events' }));
  expect([...el.querySelectorAll('a')].map(link => link.pathname)).toEqual(['/posts/corporate/4', '/events']);
});
