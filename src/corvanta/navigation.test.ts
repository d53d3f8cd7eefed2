import { expect, test } from 'vitest';
import { makeSubRoutes } from './navigation';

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
