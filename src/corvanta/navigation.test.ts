/*
 * Checks which place is carried over from a path to another section, and how the packed app opens
 * a page of the portal.
 */
import { expect, test, vi } from 'vitest';
import { configure } from '../lib/config';
import { connect } from '../lib/data';
import { device } from '../platform/device';
import { goToSubRoute, makeSubRoutes } from './navigation';

// In '/residents/property-manager/property/5/registration' the second part after the section is
// 'property', so three parts are kept and the tab is dropped. After '/residents/edit/12' it is
// '12', and nothing is kept.
test.each([
  ['/', ''],
  ['/residents', ''],
  ['/posts/corporate/portfolio/4', 'corporate/portfolio/4'],
  ['/residents/property-manager/property/5/registration', 'property-manager/property/5'],
  ['/residents/corporate/property/5', 'corporate/property/5'],
  ['/residents/edit/12', ''],
])('from %s another section opens for "%s"', (path, scope) => {
  expect(makeSubRoutes(path).join('/')).toBe(scope);
});

test('from the app, a section of the portal opens at the site and in a window of its own', () => {
  const openApp = vi.spyOn(device, 'openApp').mockResolvedValue(true);
  const location = { href: 'https://localhost/', assign: vi.fn() };
  // The stub replaces the real location, so a wrong turn into `assign` is recorded and loads no
  // page.
  vi.stubGlobal('location', location);
  configure({ isApp: true });
  connect({ session: { origin: () => 'https://site.example', headers: () => ({}) } });
  goToSubRoute('events/corporate');
  expect(openApp).toHaveBeenCalledExactlyOnceWith('https://site.example/events/corporate');
  expect(location.assign).not.toHaveBeenCalled();
});
