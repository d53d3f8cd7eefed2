/*
 * Runs Core's records against a test server, from the query that a relation produces to what a
 * plain member may read or store. The tests share one server, and each starts signed in as the
 * administrator; those about members switch with `site.as`. Importing `./late` brings in the late
 * records, without which the lists of entities would be incomplete. The last two tests work on
 * records built in place and fetch nothing.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { testServer } from '../../server/testing';
import { blank, listOf, Refused, searchOf, send } from '../lib/data';
import { allEntities, entityOf, filterEntityOf } from '../lib/entity';
import './late';
import { Model } from './model';
import { findByIdRecursive, setTileTypeModels } from './records';

const site = testServer();
afterAll(() => site.server.close());
beforeEach(() => void site.as('admin@example.com'));

const dot = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const picked = (name: string) => ({ id: 0, file: name, name, type: 'image/png', size: 70, data: `data:image/png;base64,${dot}` });

describe('what the server is asked', () => {
  test.each([
    ['Core.User', 'member|groups'],
    ['Core.Member', 'image|member_addresss|user'],
    ['Core.Page', 'child|supermenu_links|parent_id|layout|content_area'],
    ['Core.Plugin', 'plugins|tile_types|emails|files|images|content_area|dependancys'],
    ['Core.Setting', 'site_country|layout|site_logo|site_favicon|group|country'],
    ['Core.Submission', 'user_id|all|linked_submissions|submissions|content_area'],
    ['Core.Tile', 'child_instance|child|tile_type|instance_id|parent_id|content_area|image'],
  ] as const)('the relations of %s go by the names that the server knows', (name, names) => {
    const entity = entityOf(name);
    // Expanding all relations of an entity joins their names with "|": the two of `Core.User` give
    // `?expand=member|groups`. A renamed or reordered relation fails here.
    expect(searchOf(entity, { expand: entity.relations.map(({ key }) => key) })).toBe(`?expand=${names}`);
  });

  const administered = allEntities().filter(entity => entity.featureName === 'Core' && entity.admin);

  test.each(administered.map(entity => [entity.name, entity] as const))(
    'every search and relation of %s is answered',
    async (_, entity) => {
      // Gives each filter field the value 1, so that a single request exercises all searches of
      // the entity together. Only an answer counts, not which rows it holds.
      const params = Object.fromEntries(Object.keys(filterEntityOf(entity).fields).map(name => [name, 1]));
      await expect(blank.list(entity).fetch({ params, expand: entity.relations.map(({ key }) => key) })).resolves.toBeDefined();
    },
  );
});

describe('a picked image', () => {
  test('is stored with its record, served, found by its name, and not sent a second time', async () => {
    const setting = await new Model.Setting({ id: 1 }).fetch();
    await setting.save({ _site_logo: new Model.Image(picked('Harbour Logo.png')) });
    const logo = setting.related('site_logo')!;
    // Saving the setting also stores the picture under `_site_logo`: `site_logo` then holds the
    // new id, and the picture's `data` is null.
    expect([setting.get('site_logo'), logo.get('data')]).toEqual([logo.id, null]);
    expect((await site.request('GET', `/site/img/thumb_${logo.get('file')}`)).headers.get('content-type')).toBe('image/png');

    // The search takes part of a name in any case: "harbour lo" finds "Harbour Logo.png".
    const found = await listOf('Core.Image').fetch({ params: { Images_name: 'harbour lo' } });
    expect(found.models.map(({ id }) => id)).toEqual([logo.id]);

    await setting.save();
    // Looks at the body of the latest request, which must no longer carry the picture's content.
    expect(JSON.stringify(site.requests.at(-1)!.body)).not.toContain(dot);
  });

  test('can be uploaded by itself, by administrators only', async () => {
    const body = new FormData();
    body.append('files[]', new Blob([Buffer.from(dot, 'base64')]), 'roof.png');
    await expect(send('POST', '/admin/core/coreimage/upload', body)).resolves.toMatchObject({ id: expect.any(Number), name: 'roof.png' });
    site.as('resident@example.com');
    await expect(send('POST', '/admin/core/coreimage/upload', body)).rejects.toMatchObject({ status: 403 });
  });
});

describe('a plain member', () => {
  test('changes their own details and picture, and nothing that makes them more', async () => {
    const { user, member } = site.as('resident@example.com')!;
    const own = await new Model.Member({ id: member }).fetch();
    // The save succeeds although `user_id` and `token` are not the member's to change. Those two
    // are dropped without an error, while the phone number and picture are kept.
    await own.save({ phone: '0400 000 000', user_id: 1, token: 'of another phone', _image: new Model.Image(picked('me.png')) });
    expect(own.attributes).toMatchObject({ phone: '0400 000 000', user_id: user, token: null, image: expect.any(Number) });

    const login = await new Model.User({ id: user }).fetch();
    await login.save({ groups: [1, 2], facebook_id: 'of somebody else' });
    // Asks the server, not the record, since the record could still show the groups that were just
    // sent.
    expect(site.server.describe({ user }).isAdministrator).toBe(false);
    expect(login.get('facebook_id')).toBeNull();
  });

  test.each(['Core.Setting', 'Core.Group', 'Core.Email', 'Core.Layout', 'Core.SubmissionData'] as const)('reads no %s', async name => {
    site.as('resident@example.com');
    // The list must be refused outright; an empty one would not pass.
    await expect(listOf(name).fetch()).rejects.toBeInstanceOf(Refused);
  });
});

test('the questions of page tiles become records of their kind, once', () => {
  const type = { id: 2, plugin: 'Core', extends: 'HtmlTile' };
  const tiles = listOf('Core.PageTile', [
    { id: 1, _tile_type_id: type, _question: { id: 9, html: 'Hello' } },
    { id: 2, _tile_type_id: type },
  ]);
  // The second tile has no `_question`, yet it gets an `HtmlTile` too, chosen by its type.
  setTileTypeModels(tiles);
  const [first, second] = tiles.models.map(({ question }) => question);
  // A second run must keep the same objects: `toBe` below fails if a question is built anew.
  setTileTypeModels(tiles);
  expect([first, second]).toEqual([expect.any(Model.HtmlTile), expect.any(Model.HtmlTile)]);
  expect(first).toMatchObject({ id: 9 });
  expect(tiles.at(0)!.question).toBe(first);
});

test('a link is found at any depth of its menu, also by an id in text', () => {
  // Link 42 stands two levels below link 2 and is asked for as the text '42'; the unknown id 7
  // gives undefined.
  const links = new Model.SupermenuLinkCollection([{ id: 1 }, { id: 2, _childs: [{ id: 3, _childs: [{ id: 42, text: 'Deep' }] }] }]);
  expect([findByIdRecursive(links, '42')?.get('text'), findByIdRecursive(links, 7)]).toEqual(['Deep', undefined]);
  expect(links).toMatchObject({ findByIdRecursive: expect.any(Function) }); // For hosting pages.
});
