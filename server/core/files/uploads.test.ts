/*
 * Follows uploads from the request that brings them to the address that serves them: their names,
 * sizes, readers, refusals and removal. Most tests save a picture as part of house 1 and share
 * `site`, which is built anew before each test. Who is signed in is state of that site, so the
 * order of `site.as` and the requests decides whose rights are tested.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { serverForTest } from '../../testing';
import { labEntity, laboratory } from '../../testing/laboratory';

let site: ReturnType<typeof laboratory>;
beforeEach(() => {
  site = laboratory();
});

/**
 * The address says `image/png` whatever the content, so a test can send bytes that belie their
 * label. Latin-1 makes each character one byte, so a string's length is its size.
 */
const picked = (name: string, content: string) => ({
  id: 0,
  name,
  data: `data:image/png;base64,${Buffer.from(content, 'latin1').toString('base64')}`,
});
const png = '\x89PNG\r\n\x1a\n and so on';
const north = '/feature/lab/labhouse/api/1';

it('a picture arrives with its record, is served with its thumbnail, and is seen by those who see the record', async () => {
  site.as('warden@example.org');
  // The name sent serves only as a base: its path and ending are dropped, and the `file` sent
  // along is ignored.
  const { _logo } = (await site.request('PUT', north, { logo: 0, _logo: { ...picked('../../Our Lögo.html', png), file: '../site.db' } }))
    .body;
  expect(_logo).toMatchObject({ file: expect.stringMatching(/^our-logo-[0-9a-f]{24}\.png$/), size: png.length });
  expect(_logo).not.toHaveProperty('data');

  for (const address of [_logo.file, `thumb_${_logo.file}`, `2/${_logo.file}`]) {
    expect((await site.request('GET', `/site/img/${address}`)).headers.get('content-type')).toBe('image/png');
  }
  // The array runs from left to right: it signs in first, then asks, and `[1]` picks the status.
  // Without an email nobody is signed in, and the picture is then not found.
  const status = async (email?: string) =>
    [site.as(email), (await site.request('GET', `/feature/core/coreimage/api/${_logo.id}`)).status][1];
  expect([await status('anna@example.org'), await status()]).toEqual([200, 404]);
});

// Each sample is 320 by 240. The JPEG has a segment of length 4 before its frame, so the reader
// must step from offset 2 to 8 to find the size. In the drawings, width and height win over the
// box when both are plain numbers or pixels; `100%` is neither, so there the box decides.
it.each([
  ['PNG', '\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x01\x40\0\0\0\xf0'],
  ['GIF', 'GIF89a\x40\x01\xf0\0'],
  ['JPEG', '\xff\xd8\xff\xe0\0\x04\0\0\xff\xc0\0\x11\x08\0\xf0\x01\x40'],
  ['WebP', 'RIFF\0\0\0\0WEBPVP8X\x0a\0\0\0\0\0\0\0\x3f\x01\0\xef\0\0'],
  ['drawing', '<svg width="320" height="240px" viewBox="0 0 8 6"/>'],
  ['drawing with an odd box', `<svg width="320" height="240" viewBox="${','.repeat(3000)}"/>`],
  ['drawing that names only its box', '<svg viewBox="0 0 320 240" width="100%"/>'],
])('knows the size and the type of a %s', async (_, content) => {
  site.as('warden@example.org');
  // The width of 9 is a false claim, which the size read from the content has to replace.
  const { _logo } = (await site.request('PUT', north, { _logo: { ...picked('a', content), width: 9 } })).body;
  expect(_logo).toMatchObject({ width: 320, height: 240, type: expect.stringMatching(/^image\/[a-z+]+$/) });
});

it('whoever sends a picture cannot publish it with a plugin, or have it fetched from elsewhere', async () => {
  site.as('warden@example.org');
  const elsewhere = { url: 'https://example.org/watching.png', image_host: 'example.org', link: 'https://example.org', plugin_id: 1 };
  const { _logo } = (await site.request('PUT', north, { _logo: { ...picked('a.png', png), ...elsewhere } })).body;
  expect(_logo).toMatchObject({ url: null, image_host: null, link: null, plugin_id: null });
});

it.each([
  ['what is no picture', picked('a.png', '<html><script>alert(1)</script>')],
  ['what is no data', { id: 0, data: 'https://example.org/a.png' }],
  ['what is too large', picked('a.png', png.padEnd(10_000_001))],
])('refuses %s', async (_, _logo) => {
  const { status, body } = await site.request('PUT', north, { _logo });
  // The error of a nested upload is reported under the relation that brought it, hence
  // `logo.file`.
  expect([status, Object.keys(body.errors)]).toEqual([422, ['logo.file']]);
});

it('keeps no content of a refused save, nor of a deleted picture, which nothing may show any more', async () => {
  // The spy still calls the real `put` and keeps the names it returned. That is how content can be
  // looked up after a refused save, whose answer names no picture.
  const put = vi.spyOn(site.server.files, 'put');
  expect((await site.request('PUT', north, { name: '', _logo: picked('a.png', png) })).status).toBe(422);
  const { logo } = (await site.request('PUT', north, { _logo: picked('b.png', png) })).body;
  const remove = () => site.request('DELETE', `/admin/core/coreimage/api/${logo}`);
  expect((await remove()).body.message).toBe('b.png cannot be deleted while houses show it, such as North.');
  // The house has to let go of the picture first, or the deletion would be refused again.
  await site.request('PUT', north, { logo: null });
  expect((await remove()).status).toBe(200);
  expect(put.mock.results.map(({ value }) => site.server.files.get('img', value))).toEqual([undefined, undefined]);
});

it('lets nothing that was uploaded run as a page', async () => {
  const served = async (entity: string, shelf: string, sent: object) => {
    const { file } = (await site.request('POST', `/admin/core/${entity}/api`, sent)).body;
    return Object.fromEntries((await site.request('GET', `/site/${shelf}/${file}`)).headers);
  };
  // A page among the files is sent as a download of no particular type. A drawing is still served
  // as an image, but with a sandbox policy.
  expect(await served('corefile', 'files', picked('Notes.html', '<script>'))).toMatchObject({
    'content-type': 'application/octet-stream',
    'content-disposition': 'attachment; filename="notes.html"',
  });
  expect((await served('coreimage', 'img', picked('a.svg', '<svg onload="alert(1)"/>')))['content-security-policy']).toContain('sandbox');
});

it('a record lets go of its picture when it is saved with "delete_image"', async () => {
  const site = serverForTest();
  const address = `/feature/core/coremember/api/${site.as('resident@example.com')!.member}`;
  const data = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg"/>')}`;
  const { image } = (await site.request('PUT', address, { image: 0, _image: { id: 0, name: 'me.svg', file: 'me.svg', data } })).body;
  expect(image).toBeGreaterThan(0);
  // The picture's id is sent both times, so the flag alone decides: 0 keeps the picture, 1 clears
  // it.
  expect((await site.request('PUT', address, { image, delete_image: 0 })).body.image).toBe(image);
  expect((await site.request('PUT', address, { image, delete_image: 1 })).body.image).toBeNull();
});

it('a picture that was replaced leaves the disk, unless another record shows it or an administrator brought it', async () => {
  const upload = async () => (await site.request('PUT', north, { logo: 0, _logo: picked('logo.png', png) })).body._logo;
  const ofLibrary = await upload();
  // From here on uploads are noted as attachments, because the warden may not write images on
  // their own. The one before was not noted, so the cleanup never considers it.
  site.as('warden@example.org');
  const [shared, replaced, present] = [await upload(), await upload(), await upload()];
  site.seed.save(labEntity('House'), { logo: shared.id }, 2);
  site.server.runScheduled();
  const isKept = ({ file }: { file: string }) => Boolean(site.server.files.get('img', file));
  // House 2 holds `shared` and house 1 holds `present`, which leaves `replaced` as the one noted
  // upload that no record points at.
  expect([ofLibrary, shared, replaced, present].map(isKept)).toEqual([true, true, false, true]);
});

it('a picture to which a text or a link leads stays there when its record gets another content, or is replaced', async () => {
  const upload = async () => (await site.request('PUT', north, { logo: 0, _logo: picked('plan.png', png) })).body._logo;
  site.as('warden@example.org');
  const [replaced, present] = [await upload(), await upload()];
  // The link names the picture inside a text, not through a relation. New content gets a new file
  // name, so the old file has to stay for the address to work.
  for (const { file } of [replaced, present])
    site.seed.insert(labEntity('Link'), { name: 'Plan', url: `https://example.org/site/img/${file}` });
  site.as('admin@example.com');
  const { file } = (await site.request('PUT', `/admin/core/coreimage/api/${present.id}`, { data: picked('newer.png', png).data })).body;
  site.server.runScheduled();
  expect([replaced.file, present.file, file].map(name => Boolean(site.server.files.get('img', name)))).toEqual([true, true, true]);
  expect(file).not.toBe(present.file);
});

it('a list of pictures keeps which is the default and where each leads, but changes no picture that another record shows', async () => {
  const saved = async (_pictures: object[]) => (await site.request('PUT', north, { _pictures })).body._pictures;
  site.as('warden@example.org');
  const [{ id }] = await saved([picked('hall.png', png)]);
  expect(await saved([{ id, _default: 1, link: '/hall' }])).toMatchObject([{ id, _default: 1, link: '/hall' }]);
  // Now a second house shows the picture. The next save is not refused, but the link stays
  // `/hall`.
  site.seed.save(labEntity('House'), { logo: id }, 2);
  expect(await saved([{ id, link: '/elsewhere' }])).toMatchObject([{ id, link: '/hall' }]);
});
