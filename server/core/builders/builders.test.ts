/*
 * Checks on a test server how builders lay out, copy and guard the tiles in them, and how menu
 * links follow the pages they lead to. Each test gets a new server, signed in as an admin, and
 * `site.as()` without an address makes later requests those of a visitor. `pageWith` seeds a page
 * to work on, while `ask` returns only the body of an answer, so a test that needs the status
 * calls `site.request` itself.
 */
import { beforeEach, expect, it } from 'vitest';
import type { Row } from '../../database';
import type { PlacedTile } from '../../seed/seed';
import { serverForTest, type TestServer } from '../../testing';

let site: TestServer;
beforeEach(() => {
  site = serverForTest();
  site.as('admin@example.com');
});

const ask = async (method: string, path: string, body?: object) => (await site.request(method, path, body)).body;
const text = (letter: string, row = 0, column = 0): PlacedTile => ({
  tile: 'Core.HtmlTile',
  settings: { html: `text ${letter}` },
  row,
  column,
});

function pageWith(...tiles: PlacedTile[]) {
  const id = site.seed.page({ name: 'Trial', slug: 'trial' }, tiles);
  const { content_area_id } = site.server.records('Core.Page').get(id);
  // `drawn` is a function so that it shows the page as it is at the time of the call, after a test
  // has changed it.
  return { editor: `/admin/pages/tiles/${content_area_id}`, drawn: (): string => site.server.records('Core.Page').get(id, 'html').html };
}

// The tiles stand at a (0, 0), b (1, 1) and c (2, 0). With two rows and one column, b and c lack a
// cell of their own and both show in the last row. Without rows and columns all three share one
// cell.
it.each<[Row, string]>([
  [{ rows: 3, columns: 2, header: 1, footer: 1 }, 'thead th a th tbody td td b tfoot td c td'],
  [{ rows: 2, columns: 1 }, 'tbody td a td b c'],
  [{ rows: 0, columns: 0 }, 'tbody td a b c'],
])('a table with %j shows all its tiles as "%s"', (settings, expected) => {
  const { drawn } = pageWith({ tile: 'Core.TableBuilderTile', settings, inside: [text('a'), text('b', 1, 1), text('c', 2)] });
  // Reduces the markup to opening tags and letters in their order. A header cell with "text a" and
  // an empty one after it give "th a th".
  const outline = [...drawn().matchAll(/<(t(?:head|body|foot|h|d))\b|text (\w)/g)].map(([, tag, letter]) => tag ?? letter);
  expect(outline.join(' ')).toBe(expected);
});

it('refuses to put a builder into itself, however deep', async () => {
  const { editor } = pageWith({ tile: 'Core.TwoColumnBuilderTile', inside: [{ tile: 'Core.OneColumnBuilderTile' }] });
  const [outer, inner] = await ask('GET', editor);
  // Tries the outer builder as its own parent first, then as the child of the builder inside it.
  // The tiles are read again afterwards to show that neither attempt left a trace.
  for (const { id } of [outer, inner])
    expect((await site.request('PUT', editor, { tiles: [{ ...outer, parent_id: id }] })).status).toBe(422);
  expect(await ask('GET', editor)).toMatchObject([{ parent_id: 0 }, { parent_id: outer.id }]);
});

it('copies a builder with all in it: schedules and links of its own, and the same areas', async () => {
  const areas = site.server
    .records('Core.Area')
    .list()
    .map(({ id }) => id);
  const { drawn } = pageWith({
    tile: 'Core.OneColumnBuilderTile',
    inside: [
      {
        tile: 'Core.SheetBuilderTile',
        settings: { name: 'Trial', _schedules: [{ label: 'Mondays', time: '09:00', emails: 'a@example.org' }] },
      },
      { tile: 'Core.SupermenuTile', settings: { _supermenu_links: [{ text: 'Above', _childs: [{ text: 'Below' }] }] } },
      { tile: 'Core.MultiAreaBuilderTile', settings: { areas }, inside: [text('a', 0, 1)] },
    ],
  });
  const address = '/admin/core/coreonecolumnbuildertile/api';
  const { id } = (await ask('GET', address)).at(-1);
  const read = await ask('GET', `${address}/${id}?expand=page_tile_id|children&action=duplicate`);
  // Empty ids make both the builder and its place on the page new records, while the parts that
  // were read along with them are sent as they came.
  await ask('POST', address, { ...read, id: null, page_tile_id: null, _page_tile_id: { ...read._page_tile_id, id: null } });
  // With the original gone, whatever the copy had merely shared with it would be missing from the
  // page.
  await ask('DELETE', `${address}/${id}`);

  expect(drawn()).toMatch(/Trial.*"Above".*"Below".*Reception.*After hours.*text a/s);
  expect(site.server.records('Core.SheetBuilderTile').list({ name: 'Trial', expand: 'schedules' })).toMatchObject([
    { _schedules: [{ label: 'Mondays' }] },
  ]);
  // Two links and not four: those of the original went with it, and the copy has its own.
  expect(site.server.records('Core.SupermenuLink').count({ text: 'Above|Below' })).toBe(2);
});

it('shows a visitor neither hidden links, nor those to pages that are closed to them, nor the schedules of a sheet', async () => {
  const page_id = site.server.records('Core.Page').first({ slug: 'menus' })!.id;
  const secret = [
    { text: 'Hidden link', is_active: 0 },
    { text: 'Closed link', page_id },
  ];
  // The links to be kept back stand on both levels, under "Above" and beside it, so a filter for
  // only one level would fail.
  const above = { text: 'Above', _childs: [{ text: 'Open link' }, ...secret] };
  pageWith({ tile: 'Core.SupermenuTile', settings: { _supermenu_links: [above, ...secret] } });
  site.as();
  const menus = '/feature/core/coresupermenutile/api?expand=supermenu_links';
  for (const address of ['/trial', `${menus}_recursive`, `${menus}.child`, '/feature/core/coresupermenulink/api']) {
    expect(JSON.stringify(await ask('GET', address)).match(/\w+ link\b/g)).toEqual(['Open link']);
  }
  expect(await ask('GET', '/feature/core/coresheetbuildertile/api?expand=schedules')).toMatchObject([{ _schedules: [] }]);
});

it("keeps a page's link from leading elsewhere when the page takes it, gets another slug or is deleted", async () => {
  const { id } = site.server.records('Core.Page').first({ slug: 'rooms' })!;
  // Looks the link up afresh by its text, which stays the same here while its address and page
  // change.
  const link = () => site.server.records('Core.SupermenuLink').first({ text: 'Rooms' });
  await ask('PUT', `/admin/core/corepage/api/${id}`, { slug: 'our-rooms' });
  expect(link()).toMatchObject({ url: '/our-rooms', is_active: 1 });
  const { id: gym } = await ask('POST', '/admin/core/corepage/api', { name: 'Gym', slug: 'gym', supermenu_links: [link()!.id] });
  expect(link()).toMatchObject({ url: '/gym', page_id: gym });
  await ask('PUT', `/admin/core/corepage/api/${id}`, { supermenu_links: [link()!.id] });
  expect(link()).toMatchObject({ url: '/our-rooms', page_id: id });
  await ask('DELETE', `/admin/core/corepage/api/${id}`);
  expect(link()).toBeUndefined();
});

it('menus call a page as it is called now, unless its link was given a name of its own', async () => {
  const pages = ['rooms', 'contact'].map(slug => site.server.records('Core.Page').first({ slug })!.id);
  const [, contact] = pages.map(page_id => site.server.records('Core.SupermenuLink').first({ page_id })!.id);
  // Only this link gets a text that differs from the name of its page, so renaming both pages must
  // change the other one alone.
  await ask('PUT', `/admin/core/coresupermenulink/api/${contact}`, { text: 'Write to us' });
  for (const id of pages) await ask('PUT', `/admin/core/corepage/api/${id}`, { name: 'Renamed' });
  expect(pages.map(page_id => site.server.records('Core.SupermenuLink').first({ page_id })!.text)).toEqual(['Renamed', 'Write to us']);
});

it('the link to the home page stays in the menu when another page takes its place, and is the link of neither', async () => {
  const pageAt = (slug: string) => `/admin/core/corepage/api/${site.server.records('Core.Page').first({ slug })!.id}`;
  await ask('PUT', pageAt('rooms'), { home_page: 1 });
  await ask('PUT', pageAt('home'), { is_active: 0 });
  site.as();
  expect(await ask('GET', '/feature/core/coresupermenulink/api?CoreSupermenuLink_text=Home')).toMatchObject([{ url: '/', page_id: null }]);
});

it.each([undefined, { is_active: 0 }, { security_scheme: 'members' }])(
  'what stands under a link stays in the menu when the page of that link is deleted, or saved with %j',
  async values => {
    const { id } = site.server.records('Core.Page').first({ slug: 'contact' })!;
    // The case without values deletes the page, and the others save it as inactive or for members
    // only.
    await ask(values ? 'PUT' : 'DELETE', `/admin/core/corepage/api/${id}`, values);
    site.as();
    const [{ _supermenu_links }] = await ask('GET', '/feature/core/coresupermenutile/api?expand=supermenu_links_recursive&sort=id');
    const contact = _supermenu_links.find(({ text }: Row) => text === 'Contact');
    expect(contact).toMatchObject({ _childs: [{ text: 'Write to reception' }, { text: 'Call the adviser on duty' }] });
    expect(contact.url ?? null).toBeNull();
    expect(await ask('GET', '/')).toContain('<a>Contact</a>'); // It would push the others aside once the scripts have come.
  },
);

it('a device fetches the pages with a menu again when a page has moved or gone: they would lead on to where it was', async () => {
  const { id } = site.server.records('Core.Page').first({ slug: 'rooms' })!;
  const addresses = async () => {
    // Asks as a device that last synchronised at the start of 2021. The update below then dates
    // all pages back to 2020, so the next call gets only what has been touched since.
    const [siteMap] = await ask('GET', `/feature/core/corepage/api?last_sync=${Date.UTC(2021, 0)}&expand=html&CorePage_slug=site-map`);
    site.server.database.run(`UPDATE plugin_core_pages SET modified = '2020-01-01 00:00:00'`);
    return siteMap?.html.match(/(?<=href=")[^"]*rooms/g);
  };
  await addresses();
  // `undefined` means that the site map was not sent at all, and `null`, as at the end, that it
  // was sent without a link to the rooms.
  expect(await addresses()).toBeUndefined();
  await ask('PUT', `/admin/core/corepage/api/${id}`, { slug: 'our-rooms' });
  expect(await addresses()).toEqual(['/our-rooms', '/our-rooms']);
  await ask('DELETE', `/admin/core/corepage/api/${id}`);
  expect(await addresses()).toBeNull();
});
