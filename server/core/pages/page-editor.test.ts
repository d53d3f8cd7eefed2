/*
 * Drives the page editor through its HTTP addresses, against a server that is made anew for each
 * test. Signed in as an administrator, a test places tiles in the content area of a trial page,
 * then reads the area back and compares orders and markup. Some pages and areas are changed
 * through the server's records instead. The helpers share the area's id, which is set before each
 * test, so they read it when they are called.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Row } from '../../database';
import { serverForTest, type TestServer } from '../../testing';

let site: TestServer;
let content_area_id: number;
beforeEach(() => {
  site = serverForTest();
  site.as('admin@example.com');
  content_area_id = site.server.records('Core.Page').save({ name: 'Trial', slug: 'trial' }).content_area_id;
});

const ask = async (method: string, path: string, body?: object) => (await site.request(method, path, body)).body;
/**
 * What `placement` holds is laid over the trial page's area, so a test can name a parent, an order
 * or another area. Tile and placement are saved by one request.
 */
const place = (tile: string, values: Row, placement?: Row) =>
  ask('POST', `/admin/core/core${tile}tile/api`, { ...values, _page_tile_id: { content_area_id, ...placement } });
const tiles = () => `/admin/pages/tiles/${content_area_id}`;
const orders = async () => (await ask('GET', tiles())).map(({ order, html }: Row) => `${order} ${/text \w/.exec(html)}`);

it('keeps the orders of a cell without gaps and doubles', async () => {
  const first = await place('html', { html: 'text a' });
  await place('html', { html: 'text b' }, { order: 9 });
  // Asks for 2 and gets it; the tile that asked for 9 ends up right behind it, at 3.
  await place('html', { html: 'text c' }, { order: 2 });
  expect(await orders()).toEqual(['1 text a', '2 text c', '3 text b']);
  await ask('DELETE', `/admin/core/corehtmltile/api/${first.id}`);
  expect(await orders()).toEqual(['1 text c', '2 text b']);
  const [{ id }] = await ask('GET', tiles());
  // Takes "text c" out of the first row: "text b" closes up to 1 there, and "text c" is number 1
  // of its new cell.
  await ask('PUT', tiles(), { tiles: [{ id, row: 1, column: 0, order: 1 }] });
  expect(await orders()).toEqual(['1 text b', '1 text c']);
});

it('gives a copy rows and inner tiles of its own', async () => {
  const source = await place('login', { _redirects: [{ group: 2 }, { group: 0 }] });
  const inner = await place('html', { html: 'text a' }, { parent_id: source.page_tile_id });
  await place('html', { html: 'text b' }, { parent_id: inner.page_tile_id });

  const address = '/admin/core/corelogintile/api';
  const read = await ask('GET', `${address}/${source.id}?expand=page_tile_id|children|redirects&action=duplicate`);
  // Without ids, what was read is saved as a new tile with a new placement. The `children` that
  // came with it bring the inner tiles along.
  const copy = await ask('POST', address, { ...read, id: null, page_tile_id: null, _page_tile_id: { ...read._page_tile_id, id: null } });
  expect(copy).toMatchObject({ module: true, html: expect.stringMatching(/text a.*text b/s) });
  expect(copy.redirects).not.toContain(source.redirects[0]);

  // With the source gone, whatever the copy shared with it would now be missing.
  await ask('DELETE', `${address}/${source.id}`);
  expect(await ask('GET', `${address}/${copy.id}?expand=redirects`)).toMatchObject({ _redirects: [{ group: 2 }, { group: 0 }] });
  expect(await ask('GET', tiles())).toMatchObject([{ id: copy.page_tile_id, html: expect.stringMatching(/text a.*text b/s) }]);
});

it('a tile goes to another page with all that stands in it', async () => {
  const outer = await place('html', {});
  const inner = await place('html', {}, { parent_id: outer.page_tile_id });
  const elsewhere = await place('html', {}, { content_area_id: 1 });
  // Read afresh at each call. The inner tile is never sent itself, so its area shows whether it
  // went along.
  const areas = () => [outer, inner].map(({ page_tile_id }) => site.server.records('Core.PageTile').get(page_tile_id).content_area_id);
  const put = (values: Row) => ask('PUT', `/admin/core/coretile/api/${outer.page_tile_id}`, values);
  await put({ content_area_id: 1 });
  expect(areas()).toEqual([1, 1]);
  await put({ content_area_id });
  // Names a parent and no area: the tile takes over the area of that parent, which is 1.
  await put({ parent_id: elsewhere.page_tile_id });
  expect(areas()).toEqual([1, 1]);
});

it('whoever still edits a page that was deleted is told so, and another page can show its tiles', async () => {
  await place('html', { html: 'text a' });
  const { id } = site.server.records('Core.Page').first({ slug: 'trial' })!;
  await ask('DELETE', `/admin/core/corepage/api/${id}`);
  for (const method of ['GET', 'PUT']) {
    // An empty list is a valid body, so the PUT is refused because of the deleted page and not
    // because of what it sends.
    const { status, body } = await site.request(method, tiles(), method === 'PUT' ? { tiles: [] } : undefined);
    expect([status, body.message]).toEqual([409, expect.stringContaining('Somebody has deleted')]);
  }
  site.server.records('Core.Page').save({ name: 'Again', slug: 'again', content_area_id });
  expect(await orders()).toEqual(['1 text a']);
});

it('says on which other pages the same tiles stand', async () => {
  const pages = site.server.records('Core.Page');
  const editor = async () => (await site.request('GET', `/admin/pages/page/${pages.first({ slug: 'trial' })!.id}`)).body;
  expect(await editor()).not.toContain('These tiles also stand on');
  pages.save({ name: 'Prueba', slug: 'es/trial', content_area_id });
  expect(await editor()).toContain('These tiles also stand on Prueba.');
});

it("a page's content area is renamed with it, unless it has a name of its own", () => {
  const { server } = site;
  const [pages, areas] = [server.records('Core.Page'), server.records('Core.ContentArea')];
  const { id, content_area_id } = pages.save({ name: 'Flats', slug: 'flats' });
  pages.save({ name: 'Rooms' }, id);
  expect(areas.get(content_area_id).name).toBe('Rooms');
  // From here on the two names differ, so the next renaming of the page leaves the area alone.
  areas.save({ name: 'Ground floor' }, content_area_id);
  pages.save({ name: 'Studios' }, id);
  expect(areas.get(content_area_id).name).toBe('Ground floor');
});

it('moves all tiles or none, and only for administrators', async () => {
  const { page_tile_id: id } = await place('html', {});
  const moved = { id, row: 3, column: 0, order: 1 };
  // The first move is valid, the second names a tile that is not in the area. Row 0 afterwards
  // shows that the first was taken back too.
  expect((await site.request('PUT', tiles(), { tiles: [moved, { ...moved, id: id + 1 }] })).status).toBe(409);
  expect(await ask('GET', tiles())).toMatchObject([{ row: 0 }]);
  site.as('resident@example.com');
  expect((await site.request('PUT', tiles(), { tiles: [moved] })).status).toBe(403);
});
