/*
 * Drives the records API from outside and checks what comes back, what is stored and what is
 * refused. Some tests send plain requests through `site.request`, others go through client models
 * such as `Lodger` and `Party`, and `site.seed` or `site.server.database` reach the tables
 * directly where rights and rules should not take part. All of them share `site`, which is
 * replaced before each test, so ids start afresh and stand here as plain numbers. `site.as`
 * changes who later requests and models speak for, until it is called again.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Refused } from '../../src/lib/data';
import { openSession } from '../session';
import { Lab, labEntity, laboratory, link, quiz } from '../testing/laboratory';

const { House, Link, LinkCollection, Lodger, LodgerCollection, LodgerPageableCollection, Party, PartyCollection, Ticket } = Lab;

let site: ReturnType<typeof laboratory>;
beforeEach(() => {
  site = laboratory();
});

/**
 * Gives the body without its status, so a refused request shows up as an error object where
 * records were expected.
 */
const get = async (address: string) => (await site.request('GET', `/feature/lab/lab${address}`)).body;
/**
 * Needs a plain list. An answer to `page=` is an object with `items` and would fail here.
 */
const idsAt = async (address: string) => (await get(address)).map(({ id }: { id: number }) => id);
/**
 * Counts in the table itself, so rows that no answer would show are counted too.
 */
const rowsOf = (table: string) => site.server.database.column(`SELECT count(*) FROM ${table}`)[0];

describe('reading', () => {
  it('finds a record by the member it stands on, and none for a member that is unknown or not given', async () => {
    const member_id = site.members.anna;
    const anna = await new Lodger().fetch({ where: { member_id }, expand: ['member_id', 'house_id'] });
    expect([anna.id, anna.get('member_name'), anna.related('member_id').get('firstname'), anna.related('house_id').get('name')]).toEqual([
      1,
      'Anna Hill',
      'Anna',
      'North',
    ]);
    // A null must count as a condition that nothing meets. If it were dropped from the query, some
    // lodger would come back and `isNew` would be false.
    for (const unknown of [777, null]) expect((await new Lodger().fetch({ where: { member_id: unknown } })).isNew()).toBe(true);
  });

  // The order of the ids counts as well. `sort=house_id.name&direction=DESC` gives 3, 2, 1:
  // lodgers 1 and 2 share a house, and the direction holds for the id that settles the tie. `%25`
  // arrives as a percent sign and must match nothing, where a LIKE wildcard would match everybody.
  // A value for the sorted field, sent with `sort` and `limit`, is a place to go on from:
  // `room=a1` alone finds lodger 1, but sorted by room with a limit A1 finds lodger 2.
  it.each([
    ['LabLodger_house_id=1', [1, 2]],
    ['LabLodger_house_id=1|2&LabLodger_room=', [1, 2, 3]],
    ['house_id=2', [3]],
    ['ids=3|1', [1, 3]],
    ['LabLodger_excluded_ids=3|1', [2]],
    ['Member_lastname=ill', [1, 3]],
    ['Member_lastname=%25', []],
    ['LabLodger_member_name=a hill', [1]],
    ['LabLodger_member_name=Anna Hill|Anna', [1]],
    ['LabLodger_room=ISNULL', [3]],
    ['LabLodger_room=a1', [1]],
    ['LabLodger_lease_end=31-12-2030', [1]],
    ['LabLodger_party_id=1', [2]],
    ['LabLodger_party_id=ISNULL', [1, 3]],
    ['sort=Member.lastname', [2, 1, 3]],
    ['sort=Member.lastname&direction=DESC&house_id=1', [1, 2]],
    ['sort=house_id.name&direction=DESC', [3, 2, 1]],
    ['sort=LabLodger.room&direction=DESC&limit=1', [2]],
    ['sort=room&direction=ASC&limit=5&LabLodger_room=A1', [2]],
    ['sort=lease_end&limit=5&LabLodger_lease_end=2030-12-31&date_flag=less', [2]],
  ])('answers ?%s', async (query, ids) => {
    // Gives lodger 2 a ticket, so that the filters on `party_id` have one lodger to find and two
    // to pass over.
    await new Party({ ...quiz, lodgers: [2] }).save();
    expect(await idsAt(`lodger/api?${query}`)).toEqual(ids);
  });

  it('pages and counts, and lists a record without its member when sorted by the name', async () => {
    // Lodger 4 has no member and so no name. SQLite puts NULL first when ascending, hence 4, 1, 2,
    // 3. A join that demanded a member would lose the row.
    site.seed.insert(labEntity('Lodger'), { house_id: 1 });
    const lodgers = await new LodgerPageableCollection().fetch();
    expect([lodgers.state.totalRecords, lodgers.models.map(({ id }: { id: number }) => id)]).toEqual([4, [4, 1, 2, 3]]);
    expect(await get('lodger/api?page=2&per_page=3')).toMatchObject({ state: { total: 4, page: 2 }, items: [{ id: 3 }] });
    // A page past the end is an empty list that still tells the total, not an error.
    expect(await get('lodger/api?page=9&per_page=3')).toEqual({ state: { total: 4, page: 9 }, items: [] });
    expect(await get('lodger/api?action=count&house_id=1')).toBe(3);
  });

  it('gives the same order when so many match that a page is found another way', async () => {
    // One transaction spares a commit for each of the 10,001 rows. Six of them, at the multiples
    // of 2000, have no member; the others share six members, so thousands tie on a last name and
    // the id must decide.
    site.server.database.transaction(() => {
      for (let number = 0; number <= 10_000; number++) {
        site.seed.insert(labEntity('Lodger'), { house_id: 1, member_id: number % 2000 ? (number % 6) + 1 : null });
      }
    });
    const query = 'house_id=1&sort=Member.lastname';
    // Rows without a member sort first, so the page of 25 starts with them and runs on into those
    // that have one. `byRelated` may fetch these two groups in separate halves, and the seam must
    // not show. As no page size is sent, the comparison also holds the default at 25.
    const { items } = await get(`lodger/api?${query}&page=1`);
    expect(items.map(({ id }: { id: number }) => id)).toEqual(await idsAt(`lodger/api?${query}&limit=25`));
  });

  it('answers a long list as it answers a page of it, whatever its records share', async () => {
    for (let number = 0; number < 600; number++) {
      // One room takes 600,000 bytes in UTF-8 for its 200,000 characters, and the others have an
      // accent, so a length in characters is not a length in bytes.
      const room = number === 300 ? '房'.repeat(200_000) : `Café ${number}`;
      site.seed.insert(labEntity('Lodger'), { house_id: number % 3, member_id: number % 7 ? null : 1, room });
    }
    const query = 'lodger/api?expand=house|member_id|tickets';
    // A page of 1000 has room for all 603 lodgers, so both answers must agree in content and in
    // order.
    expect(await get(query)).toEqual((await get(`${query}&page=1&per_page=1000`)).items);
  });

  it('leaves out of a long list what is deleted while it is on its way', async () => {
    for (let number = 0; number < 2000; number++) site.seed.insert(labEntity('Note'), {});
    const authorization = `Bearer ${openSession(site.server.database, 1).jwtToken}`;
    // Asks the app directly, because `site.request` hands over a body that has been read already.
    // Here the rows must vanish between the response and the reading of its body.
    const response = await site.server.app.request('/feature/lab/labnote/api?sort=id', { headers: { authorization } });
    site.server.database.run('DELETE FROM plugin_lab_notes WHERE id BETWEEN 1501 AND 1750 OR id = 1999');
    // 250 notes go from the middle and one from near the end: 2000 - 251 = 1749. Each must be
    // missing without leaving a null or breaking the JSON.
    expect(await response.json()).toHaveLength(1749);
  });

  it('is not stopped by half a character', async () => {
    // The first half of a surrogate pair has no UTF-8 form of its own. What is stored for it is
    // left open; the list must still come.
    await site.request('PUT', '/feature/lab/lablodger/api/1', { room: 'A\ud83c' });
    expect(await idsAt('lodger/api')).toEqual([1, 2, 3]);
  });

  it('holds a relation from both sides, goes on through it, and passes over names that it does not know', async () => {
    await new Party({ ...quiz, houses: [1], lodgers: [1, 2] }).save();
    // The empty name and "nonsense" are passed over. "partys" is expanded though it is not named
    // alone, because asking for something inside a relation asks for the relation too.
    const north = await get('house/api/1?expand=|partys.lodgers.member_id|lodgers|nonsense');
    expect([north.partys, north.lodgers, north._partys[0].guest_count]).toEqual([[1], [1, 2], 2]);
    // `tickets_party_id` means `party_id` inside `tickets`. `innerExpand` reads the underscore
    // that way because `tickets` is asked for as well.
    expect((await get('lodger/api/2?expand=tickets|tickets_party_id'))._tickets[0]._party_id.name).toBe('Quiz');
  });

  it('takes dates in both forms and answers each in its own', async () => {
    // The day comes first: this is 2 January. The answer to the request and the list give the year
    // first, the party fetched by its id gives the day first, and a `lease_end` has the day first
    // even in a list.
    const { body } = await site.request('POST', '/feature/lab/labparty/api', { name: 'Quiz', start: '02-01-2026 10:00' });
    expect([
      body.start,
      (await get('party/api'))[0].start,
      (await get('party/api/1')).start,
      (await get('lodger/api'))[0].lease_end,
    ]).toEqual(['2026-01-02 10:00:00', '2026-01-02 10:00:00', '02-01-2026 10:00:00', '31-12-2030']);
  });
});

describe('saving', () => {
  it('keeps every kind of value as it was sent', async () => {
    // The sum is 0.30000000000000004, so rounding would show. The 0 must not turn into false or
    // null, nor may the null inside the plan get lost.
    const values = { name: `O'Brien "✓" 🎉\n\\`, price: 0.1 + 0.2, is_open: 0, plan: { rounds: [1, null, 'two'] } };
    const { id } = await new Party({ ...quiz, ...values }).save();
    expect(await get(`party/api/${id}`)).toMatchObject(values);
  });

  it('does not undo a booking that was made while a form was open', async () => {
    const party = await new Party({ ...quiz, lodgers: [1, 2] }).save();
    // From here on the form holds the list as it was, without lodger 3. Saving another field must
    // not bring that old list back.
    const form = await new Party({ id: party.id }).fetch({ expand: ['lodgers'] });
    await new Ticket({ party_id: party.id, lodger_id: 3 }).save();
    await form.save({ name: 'Big quiz' });
    expect((await get('party/api/1?expand=lodgers')).lodgers).toEqual([1, 2, 3]);
    await form.save({ lodgers: [3, 1] });
    // Tickets 1 and 3 are still the same rows. Deleting all ties and making them anew would not
    // keep these ids.
    expect(await idsAt('ticket/api')).toEqual([1, 3]);
  });

  it('lets a list take away only what it had, not what another list of the same ties has just added', async () => {
    const [quizNight, picnic] = [await new Party(quiz).save(), await new Party({ ...quiz, name: 'Picnic' }).save()];
    // Both lists speak of the same ticket rows. The empty `tickets` must not remove the ticket
    // that `partys` makes in the same request.
    const { id } = await new Lodger({ house_id: 1, partys: [quizNight.id], tickets: [] }).save();
    const partys = async () => (await get(`lodger/api/${id}?expand=partys`)).partys;
    expect(await partys()).toEqual([quizNight.id]);
    const save = (lists: object) => site.request('PUT', `/feature/lab/lablodger/api/${id}`, lists);
    // The ticket for the quiz was there before, so the empty `tickets` takes it away. The one for
    // the picnic is new in this request and stays.
    await save({ partys: [quizNight.id, picnic.id], tickets: [] });
    expect(await partys()).toEqual([picnic.id]);
    // Both lists now let go of the same ticket. Whichever comes second finds it gone, and that
    // must not count as an error.
    expect((await save({ partys: [], tickets: [] })).status).toBe(200);
    expect(await partys()).toEqual([]);
  });

  it('moves records whose id stands in the other table', async () => {
    // The tie is the lodger's own `house_id`, so a new list for house 2 writes lodger rows: lodger
    // 2 moves over from house 1, and lodger 3, no longer listed, is left with null.
    await new House({ id: 2 }).save({ lodgers: [2] });
    expect((await get('lodger/api')).map(({ house_id }: { house_id: number }) => house_id)).toEqual([1, 2, null]);
  });

  it('saves parts with their owner, in their order, and lets go of what was taken out', async () => {
    const north = await new House({ id: 1, _links: [link, { ...link, name: 'Repairs' }] }).save();
    const links = north.related('links');
    links.at(1).set({ name: 'Repair desk' });
    links.remove(links.at(0));
    // The new link gets id 3 but stands first, so the order cannot come from the ids. Link 2 is
    // changed in place and keeps its id.
    links.add({ ...link, name: 'Buses' }, { at: 0 });
    await north.save();
    expect((await get('house/api/1?expand=links'))._links).toMatchObject([
      { id: 3, name: 'Buses' },
      { id: 2, name: 'Repair desk' },
    ]);
    // The link that was taken out is deleted, not just untied from its house.
    expect(rowsOf('plugin_lab_links')).toBe(2);
  });

  it('makes one record of what a person sends again under its `cid`, as it was sent last', async () => {
    const cid = crypto.randomUUID();
    const send = (name: string) => site.request('POST', '/feature/lab/lablink/api', { name, cid });
    const before = rowsOf('plugin_lab_links');
    await send('No heating');
    // `receipts` remembers the `cid` by person and entity, so the second POST changes the record
    // that the first one made.
    expect((await send('No heating tonight')).body).toMatchObject({ name: 'No heating tonight' });
    expect(rowsOf('plugin_lab_links')).toBe(before! + 1);
  });

  it('saves and deletes a list whole or not at all', async () => {
    const links = new LinkCollection([link, { ...link, name: 'Repairs' }]);
    await links.save();
    expect(links.models.map(({ id }: { id: number }) => id)).toEqual([1, 2]);
    // The first link is fine by itself, yet must not be stored when the second is refused.
    expect((await site.request('PUT', '/feature/lab/lablink/api', [link, { name: '' }])).status).toBe(422);
    // There is no link 99, so link 1 has to stay as well.
    await expect(links.deleteMultiple([1, 99])).rejects.toBeInstanceOf(Refused);
    expect(rowsOf('plugin_lab_links')).toBe(2);
    await links.deleteMultiple([1, 2]);
    // Ids are not given out again, even when the table has become empty.
    expect((await new Link(link).save()).id).toBe(3);
  });

  it('names the field of a part that is refused, and stores nothing', async () => {
    const { status, body } = await site.request('PUT', '/feature/lab/labhouse/api/1', {
      name: 'New',
      _links: [link, { name: 'x', url: 'no' }],
    });
    // The key counts parts from 0 and drops the underscore of `_links`, so "links.1.url" is the
    // url of the second link.
    expect([status, body.errors]).toEqual([422, { 'links.1.url': ['Url must be a valid url'] }]);
    expect([(await get('house/api/1')).name, rowsOf('plugin_lab_links')]).toEqual(['North', 0]);
  });

  it('never answers a secret, and keeps it when it is left empty', async () => {
    await new House({ id: 1 }).save({ door_code: '4711' });
    const { body } = await site.request('PUT', '/feature/lab/labhouse/api/1', { name: 'North', door_code: '' });
    // Looks for the name of the field as well as its value, in the answer to a save and in a house
    // that was expanded inside a lodger.
    expect(JSON.stringify([body, await get('lodger/api?expand=house')])).not.toMatch(/door_code|4711/);
    expect(site.server.database.column('SELECT door_code FROM plugin_lab_houses WHERE id = 1')).toEqual(['4711']);
  });
});

it('deleting takes parts and ties along and leaves nothing that points at the record', async () => {
  await new House({ id: 1, _links: [link] }).save();
  await new Party({ ...quiz, houses: [1, 2], lodgers: [1, 3] }).save();
  await new House({ id: 1 }).destroy();
  await new Lodger({ id: 3 }).destroy();
  // The link went with house 1. Of two ties between houses and the party the one to house 2 is
  // left, and of two tickets the one of lodger 1. `findPairs` builds the middle table's name from
  // both sides, sorted and in lower case.
  expect([rowsOf('plugin_lab_links'), rowsOf('labhouse_partys__labparty_houses'), rowsOf('plugin_lab_tickets')]).toEqual([0, 1, 1]);
  expect(await idsAt('lodger/api?house_id=ISNULL')).toEqual([1, 2]);
});

describe('rights', () => {
  beforeEach(async () => {
    // Makes Anna, who is lodger 1, and lodger 3 guests of the same party, though they live in
    // different houses. The tests below rest on that.
    await new Party({ ...quiz, houses: [1, 2], lodgers: [1, 3] }).save();
  });

  const stranger = { firstname: 'Taken', lastname: 'Over', email: 'x@example.org' };
  // A record out of scope is 404 when read, as if it did not exist, while writing out of scope is
  // 403. An undefined person is a visitor without a session.
  it.each<[string, string | undefined, string, string, object | undefined, number]>([
    ['a visitor who reads', undefined, 'GET', 'link/api', undefined, 401],
    ['a visitor who writes', undefined, 'POST', 'link/api', link, 401],
    ['an entity that names no scope', 'warden', 'GET', 'note/api', undefined, 403],
    ['a record out of scope', 'warden', 'GET', 'lodger/api/3', undefined, 404],
    ['a lodger who makes a link', 'anna', 'POST', 'link/api', { ...link, house_id: 1 }, 403],
    ['a lodger who makes a second self', 'anna', 'POST', 'lodger/api', { house_id: 1 }, 403],
    ['a lodger who deletes themselves', 'anna', 'DELETE', 'lodger/api/1', undefined, 403],
    ['a lodger who changes a fellow guest', 'anna', 'PUT', 'lodger/api/3', { mood: 'low' }, 403],
    ['a warden who writes for another house', 'warden', 'POST', 'link/api', { ...link, house_id: 2 }, 403],
    ['a warden who writes for no house', 'warden', 'POST', 'link/api', link, 403],
    ['a warden who gives a record away', 'warden', 'PUT', 'lodger/api/1', { house_id: null }, 403],
    ['a warden who fetches a record over', 'warden', 'PUT', 'house/api/1', { lodgers: [1, 2, 3] }, 403],
    ['a warden who deletes one of theirs with one that is not', 'warden', 'DELETE', 'lodger/api?ids=1|3', undefined, 403],
    ['a warden who takes over a member', 'warden', 'PUT', 'lodger/api/1', { _member_id: { ...stranger, id: 1 } }, 403],
    ['a warden who promotes the administrator', 'warden', 'POST', 'lodger/api', { house_id: 1, member_id: 1, password: 'mine now' }, 403],
  ])('refuse %s', async (_, who, method, address, body, status) => {
    // Taken before the change of person and compared under the administrator's rights again, so a
    // difference can only come from the refused request.
    const before = JSON.stringify(await get('lodger/api?expand=member_id|house.links'));
    site.as(who && `${who}@example.org`);
    expect((await site.request(method, `/feature/lab/lab${address}`, body)).status).toBe(status);
    site.as('admin@example.com');
    expect(JSON.stringify(await get('lodger/api?expand=member_id|house.links'))).toBe(before);
  });

  it('keep the administration to administrators, whatever the definition allows', async () => {
    // The array is filled from left to right: first the person changes, then the request goes out,
    // and `[1]` picks its status.
    const status = async (who?: string) => [site.as(who), (await site.request('GET', '/admin/lab/lablodger/api')).status][1];
    expect([await status(), await status('warden@example.org'), await status('admin@example.com')]).toEqual([401, 403, 200]);
  });

  it('change only the fields that are theirs when people save their whole record', async () => {
    site.as('anna@example.org');
    const anna = await new Lodger({ id: 1 }).fetch({ expand: ['member_id'] });
    anna.related('member_id').set({ firstname: 'Anne', active: 0, user_id: 1 });
    // The house and the room are not Anna's to change. They are passed over without a refusal,
    // since a form sends back everything it was given.
    await anna.save({ mood: 'fine', house_id: 2, room: 'Suite' });
    expect(await get('lodger/api/1?expand=member_id')).toMatchObject({
      mood: 'fine',
      house_id: 1,
      room: 'A1',
      _member_id: { firstname: 'Anne', active: 1, user_id: 3 },
    });
  });

  it('show of a fellow guest the named fields, and let no filter, order or expand tell more', async () => {
    // Gives the fellow guest a room that the filters below would find if they looked at fields
    // Anna may not read.
    await new Lodger({ id: 3 }).save({ room: 'Z9' });
    site.as('anna@example.org');
    const [own, fellow] = await get('lodger/api?expand=member_id|house|tickets');
    expect([own.room, Object.keys(fellow)]).toEqual(['A1', ['id', 'member_name', 'created', 'modified']]);
    for (const query of ['room=Z9', 'house_id=2', 'Member_email=cleo', 'LabLodger_ticket_id=2', 'last_room=Z']) {
      expect(await idsAt(`lodger/api?${query}`), query).toEqual([]);
    }
    // What Anna may not read sorts as NULL and so comes first. By the real rooms, A1 and Z9,
    // lodger 1 would lead.
    for (const key of ['room', 'Member.email']) expect(await idsAt(`lodger/api?sort=${key}`)).toEqual([3, 1]);
    // The party is tied to both houses, but filtering by house 2 must not tell Anna so.
    expect([await idsAt('party/api?house_id=1'), await idsAt('party/api?house_id=2')]).toEqual([[1], []]);
  });

  it('let whoever reads a record whole search and sort by its parts', async () => {
    site.as('warden@example.org');
    expect(await idsAt('lodger/api?Member_lastname=ill')).toEqual([1]);
    expect(await idsAt('lodger/api?sort=Member.lastname')).toEqual([2, 1]);
  });

  it('leave ties alone that the person was never shown', async () => {
    site.as('warden@example.org');
    const party = (await new PartyCollection().fetch({ expand: ['lodgers'] })).at(0);
    expect(party.get('lodgers')).toEqual([1]);
    // The warden saw only lodger 1 in the list, so only that tie can be dropped by leaving it out.
    // Lodger 3 stays and lodger 2 joins.
    await party.save({ lodgers: [2] });
    site.as('admin@example.com');
    expect((await new LodgerCollection().fetch({ where: { partys: 1 } })).models.map(({ id }: { id: number }) => id)).toEqual([2, 3]);
  });
});

// 400 is for a request that cannot be understood, 422 for values that do not fit the definition,
// and 404 for a record that is not there. A secret field is answered like an unknown one, and
// `constructor`, which every object inherits, is no field either. In the one row with 200 the
// quote is part of a name nobody has, the names to expand are passed over, and a direction other
// than "desc" means ascending.
it.each<[string, string, unknown, number]>([
  ['GET', 'house/api?door_code=1', undefined, 400],
  ['GET', 'house/api?sort=door_code', undefined, 400],
  ['GET', 'lodger/api?CoreUser_password=x', undefined, 400],
  ['GET', 'house/api?sort=name;DROP TABLE x', undefined, 400],
  ['GET', 'house/api?constructor=1', undefined, 400],
  ['GET', 'house/api?LabHouse_name"=1', undefined, 400],
  ['GET', `house/api?name=' OR 1 --&expand=__proto__|constructor&direction=;`, undefined, 200],
  ['GET', 'house/api?page=-1', undefined, 400],
  ['GET', 'house/api?page=1&per_page=1e9', undefined, 400],
  ['GET', 'house/api/1 OR 1', undefined, 404],
  ['PUT', 'house/api/99', { name: 'Gone' }, 404],
  ['POST', 'house/api', '{"name":', 400],
  ['POST', 'house/api', [], 400],
  ['PUT', 'house/api', [null], 400],
  ['POST', 'party/api', `{"plan":${'['.repeat(50)}${']'.repeat(50)}}`, 400],
  ['DELETE', 'house/api', undefined, 400],
  ['POST', 'house/api', { name: { a: 1 } }, 422],
  ['POST', 'house/api', { name: 'A', lodgers: 'all' }, 422],
  ['POST', 'house/api', { name: 'A', lodgers: [99] }, 422],
  ['POST', 'house/api', { name: 'A', _links: [7] }, 422],
  ['POST', 'link/api', { ...link, house_id: { id: 1 } }, 422],
  ['POST', 'party/api', { ...quiz, start: '31-02-2026 10:00' }, 422],
  ['POST', 'party/api', { ...quiz, price: 'much' }, 422],
])('%s %s with %j is answered with %i', async (method, address, sent, expected) => {
  const { status, body } = await site.request(method, `/feature/lab/lab${address}`, sent);
  expect([status, body]).toEqual([expected, expected === 200 ? [] : expect.objectContaining({ message: expect.any(String) })]);
});
