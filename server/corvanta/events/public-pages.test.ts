/*
 * Checks over HTTP that an administrator can rename the seeded waiver page, but can neither move
 * it to another slug nor delete it.
 */
import { expect, test } from 'vitest';
import { firmForTest } from '../testing/small-firm';
import { seedPublicPages } from './public-pages';

test('the waiver can be rewritten, but stays where residents who book are led', async () => {
  const { site } = firmForTest('administrator');
  seedPublicPages(site.seed);
  const { id } = site.server.records('Core.Page').first({ slug: 'appwaiver' })!;
  const address = `/feature/core/corepage/api/${id}`;
  expect((await site.request('PUT', address, { slug: 'appwaiver', name: 'House rules' })).status).toBe(200);
  expect((await site.request('PUT', address, { slug: 'rules' })).body.errors).toHaveProperty('slug');
  // The first request renamed the page, so the message gives its new name.
  expect((await site.request('DELETE', address)).body.message).toMatch(/leads people to House rules/);
});
