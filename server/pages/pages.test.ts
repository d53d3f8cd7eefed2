/*
 * Drives a complete test server from outside, by requests, and from inside, by its records, and
 * compares what the two show. A test seeds rows or saves records, may name the person who asks
 * with `site.as`, and then reads the drawn page, the status or the stored row. That name holds for
 * the requests after it, so it has to be set before them. The checks cover how a page is found and
 * guarded, what a change of it does to links, tiles and pictures, and what settings, outbox and
 * packed answers give away.
 */
import { gunzipSync } from 'node:zlib';
import { beforeEach, expect, it } from 'vitest';
import type { Row } from '../database';
import { serverForTest, type TestServer } from '../testing';

/**
 * Not a constant: it is filled anew before each test, and one test puts a server with other
 * options in its place.
 */
let site: TestServer;
beforeEach(() => {
  // Tests switch off, rename and delete seeded pages without putting anything back, so none may
  // inherit the server of another.
  site = serverForTest();
});

/**
 * With this header `isPageRequest` holds, as it does for a browser that follows an address.
 */
const open = (path: string) => site.request('GET', path, undefined, { accept: 'text/html' });
/**
 * `place` is spread beside `settings`, not into it: a row, a colour or a class belongs to the
 * tile's place, the text to the tile itself.
 */
const text = (html: string, place = {}) => ({ tile: 'Core.HtmlTile' as const, settings: { html }, ...place });

it('draws a page with its tiles in their order, for the portal and for the app', async () => {
  // The tile listed first stands in row 1, so it must come out last; the two without a row keep
  // the order given. The quote in the colour would end its attribute if it were written unescaped.
  const tiles = [text('third', { row: 1 }), text('<i>first</i>', { bgcolor: 'red" onclick="x' }), text('second')];
  // `<` must be escaped, and `$&` would bring back the matched title element if `documentOf`
  // passed `replace` a text instead of a function.
  site.seed.page({ name: '<b>$&', slug: 'news' }, tiles);
  // `pageAt` looks up `news`, then `news/2026`, and takes the last one found. The rest of the
  // address does not prevent the page from opening.
  const { body } = await open('/news/2026');
  expect(body).toMatch(/<title>&lt;b&gt;\$&amp; · Pelbrook.*data-tile-type="core_html_tile".*<i>first<\/i>.*second.*third/s);
  expect(body).not.toContain('onclick="');
  const page = '/feature/core/corepage/api/0?CorePage_slug=news';
  // The records answer with the same markup that the page holds, but just when `expand=html` asks
  // for it.
  expect(body).toContain((await site.request('GET', `${page}&expand=html`)).body.html);
  expect((await site.request('GET', page)).body).not.toHaveProperty('html');
});

// Somebody signed out is led to the login, hence 302 and not 401. A scheme that no feature knows
// is missing from the list in `publishedPages`, which gives 403. A page switched off is not even
// found by a resident, hence 404, while an administrator may look at it.
it.each([
  [{ security_scheme: 'members' }, undefined, 302],
  [{ security_scheme: 'members' }, 'resident@example.com', 200],
  [{ security_scheme: 'administrators' }, 'resident@example.com', 403],
  [{ security_scheme: 'mistyped' }, 'resident@example.com', 403],
  [{ is_active: 0 }, 'resident@example.com', 404],
  [{ is_active: 0 }, 'admin@example.com', 200],
])('a page with %j answers %s with %i, and its content goes no other way', async (values, email, status) => {
  // The same words stand in the tile's text and in the class of its place, so the lists of tiles
  // and of places are both put to the test.
  site.seed.page({ name: 'Inside', slug: 'inside', ...values }, [text('the door code', { custom_class: 'the door code' })]);
  site.as(email);
  expect((await open('/inside')).status).toBe(status);
  for (const way of ['corepage/api?expand=html', 'corehtmltile/api', 'corepagetile/api']) {
    // Whoever may open the page may also read its content here, so each way has to agree with the
    // status above. The second argument names the way that failed.
    expect(JSON.stringify((await site.request('GET', `/feature/core/${way}`)).body).includes('the door code'), way).toBe(status === 200);
  }
});

// Slashes at the ends are dropped, and a full address is cut down to its decoded path:
// `caf%C3%A9/50%25` is kept as `café/50%`. Opening works with `&` plain or as `%26`, with
// capitals, and with a further part such as `today` behind the slug.
it.each([
  ['/gym & pool/', 'gym & pool', ['/gym%20&%20pool', '/gym%20%26%20pool', '/Gym%20%26%20Pool/today']],
  ['https://larkfield.example/caf%C3%A9/50%25', 'café/50%', ['/caf%C3%A9/50%25', '/café/50%']],
])('a page opens at its address, typed or pasted as %s, and written with signs in whatever form', async (entered, slug, paths) => {
  expect(site.server.records('Core.Page').save({ name: 'Gym', slug: entered }).slug).toBe(slug);
  for (const path of paths) expect((await open(path)).status, path).toBe(200);
});

it('a page brings its description, and stands in the layout of the site unless it has its own', async () => {
  const { server } = site;
  server.records('Core.Page').save({ name: 'News', slug: 'news', meta_description: 'All that is "new"' });
  expect((await open('/news')).body).not.toContain('site-footer');
  // The page names no layout of its own, so `layoutOf` falls back on this setting and the footer
  // appears.
  server.records('Core.Setting').save({ layout_id: server.records('Core.Layout').first({ sort: 'id' })!.id }, server.settings().id);
  expect((await open('/news')).body).toMatch(/<meta name="description" content="All that is &quot;new&quot;">.*site-footer/s);
});

it('where the site stands and who helps there are told as its settings say', async () => {
  site = serverForTest({ isExposed: true });
  site.server
    .records('Core.Setting')
    .save({ site_url: 'https://pelbrook.example', support_email: 'help@pelbrook.example' }, site.server.settings().id);
  // Saved without a slash at its end, the address is told with one.
  expect((await site.request('GET', '/custom/core/core/settings')).body.settings.site_url).toBe('https://pelbrook.example/');
  expect((await open('/')).body).toContain('"supportEmail":"help@pelbrook.example"');
});

// Each row pairs the field expected in the errors with what is sent. For an empty list of tiles
// the two differ: the error is reported on `tile_type_id`.
it.each([
  ['plugin', { plugin: 'Website' }],
  ['extends', { extends: 'TextTile' }],
  ['type', { type: 'Text' }],
  ['tile_type_id', { tiles: [] }],
])('no page loses its texts by a change of their kind: %s', async (field, values) => {
  site.as('admin@example.com');
  const { id } = site.server.records('Core.TileType').first({ type: 'CoreHtmlTile' })!;
  const change = (sent: Row) => site.request('PUT', `/admin/core/coretiletype/api/${id}`, sent);
  expect(Object.keys((await change(values)).body.errors)).toEqual([field]);
  // The refusals hold for these fields, not for the whole record: a name can still be changed.
  expect((await change({ name: 'Text', add: 0 })).status).toBe(200);
});

it('the form of a content area does not empty its page', async () => {
  site.as('admin@example.com');
  const { content_area_id } = site.server.records('Core.Page').first({ slug: 'home' })!;
  const count = () => site.server.records('Core.PageTile').count({ content_area_id });
  const placed = count();
  // An empty list is refused, not read as a wish to remove every tile.
  expect((await site.request('PUT', `/admin/core/corecontentarea/api/${content_area_id}`, { tiles: [] })).status).toBe(422);
  expect(count()).toBe(placed);
});

it('the privacy policy is a page that everybody can open', async () => {
  site.as('admin@example.com');
  // The slug is made from the names of the values, so that the three pages do not share an
  // address: `policy-is_active`, `policy-security_scheme` and `policy-`.
  const page = (values: Row) => site.seed.page({ name: 'Policy', slug: `policy-${Object.keys(values)}`, ...values });
  const name = async (id: number) =>
    (await site.request('PUT', `/admin/core/coresetting/api/${site.server.settings().id}`, { site_privacy_policy: id })).status;
  expect([await name(page({ is_active: 0 })), await name(page({ security_scheme: 'staff' })), await name(page({}))]).toEqual([
    422, 422, 200,
  ]);
});

// A row without values stands for a deletion. `/rooms/` collides with `rooms` because the slashes
// are dropped before addresses are compared.
it.each([
  ['contact', { slug: 'contact?' }, 'Slug must not contain'],
  ['contact', { slug: '/rooms/' }, 'Rooms has this address already.'],
  ['contact', { slug: 'login' }, 'The system itself answers at /login.'],
  ['contact', { security_scheme: 'Staff only' }, 'Security scheme must be one of these: public, '],
  ['home', { is_active: 0 }, 'The home page cannot be switched off'],
  ['home', { security_scheme: 'residents' }, 'Everybody is led to the home page'],
  ['home', undefined, 'Home cannot be deleted while it is the home page.'],
  ['privacy', undefined, 'Privacy is the privacy policy'],
  ['privacy', { is_active: 0 }, 'Privacy is the privacy policy'],
  ['privacy', { security_scheme: 'members' }, 'Privacy is the privacy policy'],
])('no page gets lost: %s is not saved with %j', async (slug, values, reason) => {
  site.as('admin@example.com');
  const { id } = site.server.records('Core.Page').first({ slug })!;
  const { status, body } = await site.request(values ? 'PUT' : 'DELETE', `/admin/core/corepage/api/${id}`, values);
  // Status and reason are compared together, so a failure shows the answer's text as well.
  expect([status >= 400, JSON.stringify(body)]).toEqual([true, expect.stringContaining(reason)]);
});

it.each([{ slug: 'people' }, { is_active: 0 }, { security_scheme: 'members' }, undefined])(
  'a page to which the login or the navigation leads stays there: it is not saved with %j until somebody takes that mark from it',
  async values => {
    site.as('admin@example.com');
    // `system: 1` is the mark that holds the page in place. The scheme `staff` makes `members` a
    // real change.
    const address = `/admin/core/corepage/api/${site.seed.page({ name: 'Residents', slug: 'residents', security_scheme: 'staff', system: 1 })}`;
    const change = () => site.request(values ? 'PUT' : 'DELETE', address, values);
    expect((await change()).status).toBeGreaterThanOrEqual(400);
    // The mark can be taken off together with a new name, which is not among the guarded values.
    // After that the very change refused above goes through.
    expect((await site.request('PUT', address, { name: 'People', system: 0 })).status).toBe(200);
    expect((await change()).status).toBe(200);
  },
);

it('links that were entered follow a page to another address, but for those that only begin like it', async () => {
  // One link for each case: the page itself, a place within it, an address below it, and a longer
  // word with the same beginning. The first two are to follow, the others to stay.
  const links =
    '<a href=\'/rooms\'>Rooms</a> <a href="/rooms#prices">Prices</a> <a href="/rooms/old">Old</a> <a href="/roomservice">Food</a>';
  site.seed.page({ name: 'Arriving', slug: 'arriving' }, [text(links)]);
  // `/Rooms` shows that capitals do not keep a link from following.
  const quickLinks = ['/Rooms', '/rooms/old'].map(link_url => site.seed.insert('Corvanta.Link', { link_name: 'Room', link_url }));
  const inMenu = site.seed.insert('Core.SupermenuLink', { text: 'Prices', url: '/rooms#prices' });
  site.server.records('Core.Page').save({ slug: 'our rooms' }, site.server.records('Core.Page').first({ slug: 'rooms' })!.id);
  const { body } = await open('/arriving');
  // The lookbehind expects double quotes, yet it also finds the link entered with single ones: the
  // text is written anew before it is shown. The space in the slug arrives as `%20`.
  expect(body.match(/(?<=prose.*href=")[^"]*/g)).toEqual(['/our%20rooms', '/our%20rooms#prices', '/rooms/old', '/roomservice']);
  expect(quickLinks.map(id => site.server.records('Corvanta.Link').get(id).link_url)).toEqual(['/our%20rooms', '/rooms/old']);
  expect(site.server.records('Core.SupermenuLink').get(inMenu).url).toBe('/our%20rooms#prices');
});

it('a full address at this site follows its page as well: a picture and a property take no other', async () => {
  site.as('admin@example.com');
  // The same path at two hosts: the host decides whether a link is one of this site's.
  const [here, elsewhere] = ['http://localhost/rooms', 'https://example.org/rooms'];
  site.seed.page({ name: 'Arriving', slug: 'arriving' }, [text(`<a href="${here}#prices">Prices</a> <a href="${elsewhere}">Others</a>`)]);
  const property = site.seed.insert('Corvanta.Property', { name: 'Wattle House', url: 'https://localhost/rooms' });
  const picture = site.seed.insert('Image.ImageTile', { link: here });
  const { id } = site.server.records('Core.Page').first({ slug: 'rooms' })!;
  expect((await site.request('PUT', `/admin/core/corepage/api/${id}`, { slug: 'our rooms' })).status).toBe(200);
  expect((await open('/arriving')).body).toContain(`href="http://localhost/our%20rooms#prices">Prices</a> <a href="${elsewhere}"`);
  // The property was entered with `https` and keeps it; just the path is exchanged.
  expect(site.server.records('Corvanta.Property').get(property).url).toBe('https://localhost/our%20rooms');
  expect(site.server.records('Image.ImageTile').get(picture).link).toBe('http://localhost/our%20rooms');
});

it('a page opens with the photos that were pasted into its text, and ends what that leaves open', async () => {
  // Five letters three million times make 15 million characters, more than the `maxUpload` of
  // 10,000,000 that the settings tell.
  const photo = `data:image/jpeg;base64,${'photo'.repeat(3_000_000)}`;
  site.seed.page({ name: 'Arriving', slug: 'arriving' }, [text(`<b><img src="${photo}">`)]);
  const { status, body } = await open('/arriving');
  // The `</b>` was not entered and has to be added in drawing. Comparing a boolean keeps millions
  // of characters out of the message of a failure.
  expect([status, String(body).includes(`<img src="${photo}"></b>`)]).toEqual([200, true]);
});

it('a page is put neither inside itself nor inside what stands in it', () => {
  const pages = site.server.records('Core.Page');
  const [outer, inner] = ['rooms', 'contact'].map(slug => pages.first({ slug })!.id);
  pages.save({ parent_id: outer }, inner);
  // `contact` stands in `rooms` by now, so either parent would close a circle: `rooms` in itself,
  // or `rooms` in its own child.
  for (const parent_id of [outer, inner]) expect(() => pages.save({ parent_id }, outer)).toThrow();
  expect(pages.get(outer).parent_id).toBeNull();
});

it('a placed tile is answered with its element, marks its page as changed, and goes with its place', async () => {
  site.as('admin@example.com');
  // Dates every page before 2021, so that the question with `last_sync` below finds just what was
  // changed after this line.
  site.server.database.run(`UPDATE plugin_core_pages SET modified = '2020-01-01 00:00:00'`);
  const { content_area_id } = site.server.records('Core.Page').first({ slug: 'contact' })!;
  // The place travels inside the tile, so one request creates both.
  const { body: tile } = await site.request('POST', '/admin/core/coreappselectortile/api', { _page_tile_id: { content_area_id } });
  // The order was not sent: the server puts the new tile behind those already there.
  expect([tile.html, tile._page_tile_id.order]).toEqual([expect.stringContaining(`id="veskaTile${tile.page_tile_id}"`), 2]);
  const changed = await site.request('GET', `/feature/core/corepage/api?last_sync=${Date.UTC(2021, 0)}`);
  // Lists must also agree in length here, so a second changed page would fail the test.
  expect(changed.body).toMatchObject([{ slug: 'contact' }]);

  await site.request('DELETE', `/admin/ccore/corepagetile/api/${tile.page_tile_id}`);
  expect(site.server.records('Core.AppSelectorTile').count({ id: tile.id })).toBe(0);
});

it('a picture stays while a page, a text or the site shows it, and a tile goes without its picture', async () => {
  site.as('admin@example.com');
  const inText = site.seed.insert('Core.Image', { name: 'Yard', file: 'yard-1.jpg' });
  // The text names the picture by its full address and not by an id, so the refusal for `Yard`
  // depends on searching the text.
  site.seed.page({ name: 'Open house', slug: 'open-house' }, [text('<img src="http://localhost/site/img/yard-1.jpg">')]);
  const { image, page_tile_id } = site.server.records('Image.ImageTile').list()[0]!;
  const remove = (kind: string, id: number) => site.request('DELETE', `/admin/core/core${kind}/api/${id}`);
  const { site_logo } = site.server.settings();
  const refusals = await Promise.all([image, inText, site_logo].map(id => remove('image', id)));
  expect(refusals.map(({ status, body }) => [status, body.message])).toEqual([
    [409, 'House cannot be deleted while pages show it, such as Home.'],
    [409, 'Yard cannot be deleted while pages or links show it, such as Open house.'],
    [409, expect.stringContaining("cannot be deleted while the site's settings name it")],
  ]);
  // The order matters: while the tile is placed, the picture is refused as above. The list awaits
  // the first deletion before it asks for the second.
  expect([(await remove('pagetile', page_tile_id)).status, (await remove('image', image)).status]).toEqual([200, 200]);
});

it('tells the site settings without those of the mail server', async () => {
  // Both values contain the same word, so one search of the answer covers host and password.
  site.server.records('Core.Setting').save({ email_host: 'mail.internal', email_password: 'internal' }, 1);
  const { body } = await site.request('GET', '/custom/core/core/settings');
  expect(body).toMatchObject({ settings: { site_url: 'http://localhost/', register_status: 0 }, app: { maxUpload: 10_000_000 } });
  expect(JSON.stringify(body)).not.toContain('internal');
});

it('shows letters as text with their links, and none of a change that was taken back', async () => {
  const { outbox, database } = site.server;
  outbox.put({ kind: 'mail', to: 'a@example.org', subject: '<script>', body: 'Open http://localhost/reset?a=1&b=2.' });
  expect(() =>
    database.transaction(() => {
      // Put before the error is thrown, this letter has to vanish with the transaction.
      outbox.put({ kind: 'text', to: '0400', body: 'Never sent' });
      throw new Error('Taken back');
    }),
  ).toThrow();
  const { body } = await open('/outbox');
  // The full stop that ends the sentence stays outside the link, and `&` is escaped within it.
  expect(body).toMatch(/&lt;script&gt;.*<a href="http:\/\/localhost\/reset\?a=1&amp;b=2">/s);
  expect(body).not.toContain('Never sent');
});

it.each([
  [undefined, 401],
  ['resident@example.com', 403],
  ['admin@example.com', 200],
])('where other machines reach the server, the outbox answers %s with %i', async (email, status) => {
  const { as, request } = serverForTest({ isExposed: true });
  as(email);
  expect((await request('GET', '/outbox/')).status).toBe(status);
  // Those refused get the same status for posting as for looking; an administrator is sent on with
  // 303.
  expect((await request('POST', '/outbox/push', { member: 1 })).status).toBe(status === 200 ? 303 : status);
});

it.each([0, 76, 333])('packs an answer of %i more records for those who can unpack it', async count => {
  // The `á` takes two bytes in UTF-8, so a mix-up of characters and bytes in packing would show.
  for (let number = 0; number < count; number++) site.seed.insert('Core.Page', { name: `Página ${number}` });
  const address = '/feature/core/corepage/api?expand=html';
  // Asks the app directly, because the raw bytes are needed to unpack them here.
  const packed = await site.server.app.request(address, { headers: { 'accept-encoding': 'gzip' } });
  const { body } = await site.request('GET', address);
  expect(body.filter(({ name }: { name: string }) => name.startsWith('Página'))).toHaveLength(count);
  // `gunzipSync` throws on anything that is not gzip, so this also proves that the answer was
  // packed, even with no records added.
  expect(JSON.parse(String(gunzipSync(await packed.arrayBuffer())))).toEqual(body);
  expect(packed.headers.get('cache-control')).toBe('no-store');
});
