/*
 * Sends resident lists to the import and fetches exports over HTTP, then compares the answers, the
 * stored records and the letters in the outbox. firm() gives each test its own small firm, with
 * upload to post a file and names to read who was added to Near House. Where a test needs a past
 * that a list alone does not bring about, it writes the records directly and then uploads. The
 * expected messages are mostly whole sentences, so a change of wording in the import shows here.
 * Leases that must be running, over or yet to come are counted from today with day().
 */
import { expect, test } from 'vitest';
import { dayFirst } from '../../../src/lib/entity';
import { day } from '../seed/clock';
import { firmForTest, logins, type Role } from '../testing/small-firm';
import { actions, adminActions } from './rights';

/**
 * The two lease columns stand side by side so that the constant below fills both. University and
 * Property come last, so a row can simply end before them, and tests can add columns after
 * "Property".
 */
const headings = 'First name,Last name,Email,Date of birth,Lease start,Lease end,University,Property';
/**
 * Day first, and long enough to be running on the day of the test.
 */
const lease = '01-02-2020,31-12-2099';

function firm(role: Role = 'staff') {
  const given = firmForTest(role);
  const { site, near } = given;
  return {
    ...given,
    // Only undefined takes the default. A test that wants no property chosen has to pass null.
    upload(content: string | Buffer, property_id: number | null = near.Property) {
      // Base64 carries the bytes of a Buffer unchanged, which the tests of encodings need. A
      // string is encoded as UTF-8.
      const _file = { data: `data:text/csv;base64,${Buffer.from(content).toString('base64')}` };
      return site.request('POST', `${actions}/import_students`, { file: 0, _file, property_id });
    },
    // Sorted by id, the residents come in the order of their entry. The first is dropped because
    // it is Mia Reed, with whom the firm begins.
    names: () =>
      site.server
        .records('Corvanta.Student')
        .list({ property_id: near.Property, sort: 'id' })
        .slice(1)
        .map(row => row.member_name),
  };
}

test('whoever has an address of foreign letters logs in with it as their browser sends it', async () => {
  const { upload, site } = firm();
  await upload(`${headings}\nÁnh,Nguyễn,anh@bücher.example,29-02-2004,${lease}`);
  // Browsers send the domain of an email field in its ASCII form. The address has to be kept in
  // that form, or the login would not find it.
  expect(site.server.outbox.list().map(({ to }) => to)).toEqual(['anh@xn--bcher-kva.example']);
});

test('broken lines are reported, good ones kept, and a second try doubles nobody', async () => {
  const { upload, names, site } = firm();
  const file = [
    headings,
    `Ada,"King, ""the""\nsecond",ada@example.org,5/3/2005,${lease},near university`,
    '',
    `,Nameless,no-address,31-02-2005,${lease},Nowhere`,
    `Ada,Again,ADA@example.org,05-03-2005,${lease}`,
    `Noah,Reed,noah@example.org,05-03-2005,${lease}`,
    `"Open,Quote,open@example.org,05-03-2005,${lease}`,
    `Far,Away,far@example.org,05-03-2005,${lease},,Far House`,
    'Back,Wards,back@example.org,05-03-2005,01-02-2030,01-01-2030',
    `Bo,Li,bo@example.org,2005-03-05,${lease},,Near House`,
    `Max,Reed,mia@example.org,2005-03-05,${lease}`,
  ].join('\r\n');
  expect((await upload(file)).body).toEqual({
    success: false,
    message: '2 residents were imported. 7 lines need a look.',
    errors: [
      'Line 5: First name is required; "no-address" is not an email address; Date of birth "31-02-2005" is not a date (DD-MM-YYYY); ' +
        'There is no university "Nowhere"',
      'Line 6: ADA@example.org is on line 2 too',
      'Line 7: noah@example.org is already in use. If they live in another house, ask head office to move them',
      'Line 8: A quotation mark is not closed',
      'Line 9: This file is imported into Near House, not "Far House"',
      'Line 10: Lease end must not be before lease start',
      'Line 12: mia@example.org belongs to Mia Reed',
    ],
  });
  const again = await upload(file.replace('01-01-2030', '01-01-2099'));
  expect(again.body.message).toBe('1 resident was imported. 2 were there already. 6 lines need a look.');
  expect(names()).toEqual(['Ada King, "the"\nsecond', 'Bo Li', 'Back Wards']);
  // The outbox lists the newest letter first. One letter each shows that the second upload did not
  // invite Ada and Bo again.
  expect(site.server.outbox.list().map(({ to }) => to)).toEqual(['back@example.org', 'bo@example.org', 'ada@example.org']);
  // The refused first try must not have left a member behind, to which the second would add
  // another.
  expect(site.server.records('Core.Member').count({ email: 'back@example.org' })).toBe(1);
});

/**
 * The row ends after the lease, so University and Property are missing from it, and the house is
 * the one chosen for the upload. The closing line break lets tests append further rows.
 */
const zoe = `${headings}\nZoë,Müller,zoe@example.org,05-03-2005,${lease}\n`;
// Each variant has to give the same one resident. A text passed to replace changes its first match
// only, so "First" and "Last name" change in the heading. Of two filled columns for the last name
// the first counts, and an empty second column for the first name does not erase the first.
test.each([
  ['semicolons, in an old encoding', Buffer.from(zoe.replaceAll(',', ';'), 'latin1')],
  ['tabs, in UTF-16', Buffer.from(`\uFEFF${zoe.replaceAll(',', '\t')}`, 'utf16le')],
  ['long notes that nobody asked for', zoe.replace('First', 'Notes,First').replace('Zoë', `${'a'.repeat(3000)},Zoë`)],
  ['invisible marks', zoe.replace('zoe@example.org,05-03-2005', '\u202Azoe@example.org\u202C,05\u200F-03\u200F-2005')],
  ['two columns of last names', zoe.replace('Last name', 'Last name,Last name 2').replace('Müller', 'Müller,Other')],
  ['two columns of first names, of which one is empty', zoe.replace('First name', 'First name,First name 2').replace('Zoë', 'Zoë,')],
])('a file with %s is read', async (_, content) => {
  const { upload, names, site } = firm();
  expect((await upload(content)).body.success).toBe(true);
  expect(names()).toEqual(['Zoë Müller']);
  expect(site.server.outbox.list().map(({ to }) => to)).toEqual(['zoe@example.org']);
});

test('a column that is not known is named, and the mended file brings what was missing, but replaces nothing unsaid', async () => {
  const { upload, near, site } = firm();
  // Adds columns to the heading and their values to the row. The commas after the lease leave
  // University and Property empty, so the values land under the new columns. It returns the first
  // error, or the message if there is none, and then what is stored.
  const importWith = async (columns: string, values: string) => {
    const { message, errors } = (await upload(zoe.replace('Property\n', `Property,${columns}\n`).replace(lease, `${lease},,,${values}`)))
      .body;
    const latest = { property_id: near.Property, sort: 'id', direction: 'DESC', expand: 'member_id' };
    const { room_number, _member_id } = site.server.records('Corvanta.Student').first(latest)!;
    return [errors[0] ?? message, room_number, _member_id.phone];
  };
  // An unknown heading does not stop the import: the resident is entered, and the two values stay
  // null.
  expect(await importWith('Unit,Mobile', 'A101,0491 570 006')).toEqual([
    '1 resident was imported. Columns that were not read: "Unit", "Mobile".',
    null,
    null,
  ]);
  // The same resident is found by the address, and the empty fields are filled. "Room number" and
  // "Phone number" are accepted for "Room" and "Phone".
  const complete = ['A101', '0491 570 006'];
  expect(await importWith('Room number,Phone number', 'A101,0491 570 006')).toEqual([
    'No residents were imported. 1 was there already.',
    ...complete,
  ]);
  // Once filled, neither field is overwritten: A101 and the first phone number stay, and the room
  // is reported.
  expect(await importWith('Room,Phone', 'B202,0491 570 157')).toEqual([
    'Line 2: Zoë Müller has room A101 here. If the list is right, change it on their page',
    ...complete,
  ]);
});

test('a list in which a surname, a birthday or a university was put right says that whoever lives there, or comes back, keeps theirs', async () => {
  const { upload, add, near, site } = firm();
  // The college is linked to Near House, so the corrected list names a university that can be
  // chosen there.
  add('University', { name: 'Coast College', propertys: [near.Property] });
  const list = zoe.replace('Property\n', 'Property,Room\n').replace(lease, `${lease},Near University,,A1`);
  await upload(list);
  const corrected = list.replace('Müller', 'Möller').replace('2005', '2011').replace('Near University', 'Coast College');
  // The unchanged address still identifies the resident, so the three differences are reported
  // against what is stored, instead of entering a second person.
  expect((await upload(corrected)).body.errors).toEqual([
    'Line 2: Zoë Müller has the last name Müller, the date of birth 05-03-2005 and the university Near University here. ' +
      'If the list is right, change it on their page',
  ]);

  const residents = site.server.records('Corvanta.Student');
  // The lease ended yesterday and the next list starts one today, so this is a return: the lease
  // is imported, although the differing surname and birthday are still reported. The university is
  // no longer among the differences.
  residents.save({ lease_end: day(-1) }, residents.first({ room_number: 'A1' })!.id);
  expect((await upload(corrected.replace('01-02-2020', dayFirst(day(0))))).body).toMatchObject({
    message: '1 resident was imported. 1 line needs a look.',
    errors: [expect.stringContaining('has the last name Müller and the date of birth 05-03-2005 here.')],
  });
});

test('a name keeps its apostrophe and letters that only the old encoding of Windows has', async () => {
  const { upload, names } = firm();
  // Writing as latin1 turns these two characters into the single bytes 92 and 9A. In Windows-1252
  // they are ’ and š, while strict Latin-1 has control characters there.
  await upload(Buffer.from(zoe.replace('Müller', 'O\x92Bri\x9A'), 'latin1'));
  expect(names()).toEqual(['Zoë O’Briš']);
});

test('a phone number that a spreadsheet has rewritten is put right, and refused with a room where nobody can tell what it was', async () => {
  const { upload, near, site } = firm();
  // Every row gets a surname and address of its own, so that none is taken for another. The phone
  // is quoted because one of the numbers has a decimal comma.
  const listed = (...cells: [room: string, phone: string][]) =>
    upload(
      `${headings},Room,Phone\n${cells.map(([room, phone], id) => `Zoë,No ${id},${id}@example.org,05-03-2005,${lease},,,${room},"${phone}"`).join('\n')}`,
    );
  // 8.61391E+12 keeps six of thirteen digits, so the number cannot be restored and the row is
  // refused.
  for (const phone of ['8.61391E+12', '8,61391E+12'])
    expect((await listed(['', phone])).body.errors).toEqual([expect.stringContaining(`Phone "${phone}" was changed by the spreadsheet`)]);
  // Such a cell can stem from more than one room: 3.00E+05 may have been 3E5 or 300000.
  for (const room of ['12-Apr', 'Apr-99', '3.00E+05', '12/04/2001'])
    expect((await listed([room, ''])).body.errors).toEqual([expect.stringContaining(`Room "${room}" was changed by the spreadsheet`)]);

  // These look similar but are still as typed, and must not be refused. The phones 491570006 and
  // 61491570006 have lost only a leading zero and a plus sign, which can be put back. The third
  // number is kept as it stands.
  await listed(['12-4', '491570006'], ['12-4-1', '61491570006'], ['3E5', '8613912345678'], ['May', ''], ['2-11-1204', '']);
  const residents = site.server.records('Corvanta.Student').list({ property_id: near.Property, sort: 'id', expand: 'member_id' });
  expect(residents.slice(1).map(({ room_number, _member_id }) => [room_number, _member_id.phone])).toEqual([
    ['12-4', '0491570006'],
    ['12-4-1', '+61491570006'],
    ['3E5', '8613912345678'],
    ['May', null],
    ['2-11-1204', null],
  ]);
});

test('a resident who was deleted can be imported again at the address of the login that they left', async () => {
  const { upload, near, stored, site } = firm();
  const { member_id } = stored('Student', near.Student);
  expect((await site.request('DELETE', `/feature/core/coremember/api/${member_id}`)).status).toBe(200);
  // The row gives Mia's address to another name. While Mia was there, this would be refused as
  // belonging to her, so success shows that the deleted resident no longer holds the address.
  expect((await upload(zoe.replace('zoe@example.org', logins.resident))).body.success).toBe(true);
  expect(site.server.outbox.list()).toMatchObject([{ to: logins.resident, subject: expect.stringContaining('Welcome') }]);
});

// Each case gives the end of the stored lease, what the record holds after the import, and the
// errors.
test.each([
  [
    'leaves in the middle of it',
    day(0),
    { lease_end: day(0), room_number: 'A1' },
    [expect.stringContaining('Line 2: Mia Reed has a lease from')],
  ],
  ['has left before it begins', day(-1), { lease_start: day(0), lease_end: '2099-12-31', room_number: null }, []],
])('a resident who is imported with a new lease, and %s', async (_, lease_end, becomes, errors) => {
  const { upload, near, stored, site } = firm();
  site.server.records('Corvanta.Student').save({ lease_start: day(-9), lease_end, room_number: 'A1' }, near.Student);
  // If the old lease ends today, the new one began three days ago and they overlap: the stored one
  // stays and the row is reported. If it ended yesterday, the new one starts today and takes its
  // place, and the old room is cleared because the list names none.
  const start = dayFirst(day(lease_end === day(0) ? -3 : 0));
  expect((await upload(`${headings}\nMia,Reed,mia@example.org,05-03-2001,${start},31-12-2099`)).body.errors).toEqual(errors);
  expect(stored('Student', near.Student)).toMatchObject(becomes);
});

// The answer depends on who asks. Corporate is told in which house Mia lives, whereas staff of
// Near House learn only that the address is in use.
test.each([
  ['corporate', 'mia@example.org', 'belongs to Mia Reed of Far House. If they move, change the property on their page'],
  ['staff', 'mia@example.org', 'is already in use. If they live in another house, ask head office to move them'],
  ['corporate', logins.staff, 'belongs to somebody who works here. Ask an administrator to enter them as a resident, too'],
] as const)('a list with which people are to move in tells %s what to do about %s', async (role, email, answer) => {
  const { upload, near, far, site } = firm(role);
  // Mia is moved to Far House first, because in Near House the list would simply find her as a
  // resident.
  site.server.records('Corvanta.Student').save({ property_id: far.Property }, near.Student);
  const { errors } = (await upload(`${headings}\nMia,Reed,${email},05-03-2001,${lease}`)).body;
  expect(errors).toEqual([`Line 2: ${email} ${answer}`]);
});

test('whoever has only registered on the site can be listed once their account is cleared', async () => {
  const { upload, site } = firm();
  // A member and a login without a resident are what somebody leaves who has registered but was
  // never entered in a house.
  const member_id = site.server.records('Core.Member').save({ firstname: 'Ana', lastname: 'Duarte', email: 'ana@example.org' }).id;
  site.server.records('Core.User').save({ email: 'ana@example.org', password: 'chosen before she came', member_id });
  const list = `${headings}\nAna,Duarte,ana@example.org,14-06-2007,${lease}`;
  expect((await upload(list)).body.errors).toEqual([
    'Line 2: ana@example.org has registered, but lives in no house. Enter them by "Add", and clear that account when it is offered',
  ]);
  // The route finds the account by its address. Afterwards the very same list is accepted.
  await site.request('POST', `${actions}/delete_existing_student`, { email: 'ana@example.org' });
  expect((await upload(list)).body.message).toBe('1 resident was imported.');
});

test('nobody is entered twice whose address was put right since, or who stands in the file with two of them', async () => {
  const { upload, names, site } = firm();
  const file = `${zoe}Zoe,Müller,zoe@college.example,05-03-2005,${lease}\nZoë,Müller,aunt@example.org,06-03-1975,${lease}`;
  expect((await upload(file)).body.errors).toEqual([
    'Line 3: Zoë Müller lives there already, with the address zoe@example.org. Use it in the list too, or correct it on their page',
  ]);
  const members = site.server.records('Core.Member');
  // Now the stored address differs from the list, so only the name and birthday can tell that this
  // is the same resident.
  members.save({ email: 'zoe@home.example' }, members.first({ email: 'zoe@example.org' })!.id);
  expect((await upload(zoe)).body.errors).toEqual([
    'Line 2: Zoë Müller lives there already, with the address zoe@home.example. Use it in the list too, or correct it on their page',
  ]);
  // Looked up by birthday, since two residents are called Zoë Müller by now. With the lease over,
  // the message says "lived there before", and she is still not entered again.
  site.server
    .records('Corvanta.Student')
    .save({ lease_end: day(-1) }, site.server.records('Corvanta.Student').first({ dob: '2005-03-05' })!.id);
  expect((await upload(zoe)).body.errors).toEqual([
    'Line 2: Zoë Müller lived there before, with the address zoe@home.example. Use it in the list too, or correct it on their page',
  ]);
  expect(names()).toEqual(['Zoë Müller', 'Zoë Müller']);
});

test('a list from before somebody changed their surname and address together does not enter them twice', async () => {
  const { upload, names, site } = firm();
  const uploadResident = (firstname: string, lastname: string, room: string) =>
    upload(`${headings},Room\n${firstname},${lastname},${firstname}.${lastname}@example.org,05-03-2005,${lease},,,${room}`);
  await uploadResident('Zoe', 'Muller', 'A1');
  const members = site.server.records('Core.Member');
  // Surname and address both change, which leaves the first name, the birthday and the room to
  // recognise her by.
  members.save({ lastname: 'King', email: 'king@example.org' }, members.first({ lastname: 'Muller' })!.id);
  expect((await uploadResident('Zoe', 'Muller', 'A1')).body.errors).toEqual([expect.stringContaining('Zoe King lives there already')]);

  // The next rows each differ in one of those three: Eve shares room and birthday but not the
  // first name, and Zoe Other has another room. Two empty rooms do not count as the same room, so
  // Third and Fourth are both entered.
  await uploadResident('Eve', 'Muller', 'A1'); // Her twin
  await uploadResident('Zoe', 'Other', 'A2');
  for (const lastname of ['Third', 'Fourth']) await uploadResident('Zoe', lastname, '');
  expect(names()).toEqual(['Zoe King', 'Eve Muller', 'Zoe Other', 'Zoe Third', 'Zoe Fourth']);
});

// The stored end is earlier than the list's in each case: in the past, on the first day of the
// lease, or still to come.
test.each([
  ['left early', day(-1)],
  ['never came', '2020-02-01'], // Staff have ended the lease on its first day.
  ['leaves early', day(9)],
])('a resident who %s stays away when the list that they came with is sent again', async (_, lease_end) => {
  const { upload, near, site } = firm();
  await upload(zoe);
  const residents = site.server.records('Corvanta.Student');
  const { id } = residents.first({ property_id: near.Property, sort: 'id', direction: 'DESC' })!;
  residents.save({ lease_end }, id);
  // The list's lease starts on the same day as the stored one, so its later end must not be taken
  // for a return. The row is reported, and the date that staff set stays.
  expect((await upload(zoe)).body.errors).toEqual([expect.stringContaining(`to ${dayFirst(lease_end)} here.`)]);
  expect(residents.get(id).lease_end).toBe(lease_end);
});

test('a list in which residents leave earlier than was planned says that their leases stay as they are', async () => {
  const { upload, names } = firm();
  await upload(zoe);
  // The reverse of the test above: here the list has the earlier end, once past and once to come.
  // The stored end of 31-12-2099 holds against both.
  for (const end of [day(-1), day(9)]) {
    const { success, errors } = (await upload(zoe.replace('31-12-2099', dayFirst(end)))).body;
    expect([success, errors]).toEqual([false, [expect.stringContaining('to 31-12-2099 here.')]]);
  }
  expect(names()).toEqual(['Zoë Müller']);
});

// The columns are the stored end, the start of the next lease, and the end expected afterwards.
// Only a lease that starts after the stored end moves it: 29 days on, followed by day 30, becomes
// 2099-12-31. A start in 2100 lies after the list's own end and changes nothing, and a start on
// day 30 overlaps a lease until day 40, which stays.
test.each([
  ['stays on with a lease that follows theirs', day(29), day(30), '2099-12-31'],
  ['is to stay on with a lease that ends before it starts', day(29), '2100-01-01', day(29)],
  ['will leave before the end of that lease', day(40), day(30), day(40)],
  ['has left before the end of that lease', day(-1), day(-30), day(-1)],
])('the lease of a resident who %s ends as it should after the next list', async (_, lease_end, next, ends) => {
  const { upload, near, stored, site } = firm();
  site.server.records('Corvanta.Student').save({ lease_start: day(-99), lease_end }, near.Student);
  await upload(`${headings}\nMia,Reed,mia@example.org,05-03-2001,${dayFirst(next)},31-12-2099`);
  // The start stays at 99 days ago even where the end moves, so a lease that follows extends the
  // old one instead of replacing it.
  expect(stored('Student', near.Student)).toMatchObject({ lease_start: day(-99), lease_end: ends });
});

test('of guests who come twice, the import says what it cannot keep: another room, or a stay before the one that is known', async () => {
  const { upload, names, site } = firm();
  const visit = async (room: string, from: number, to: number) =>
    (await upload(`${headings},Room\nYuki,Mori,yuki@example.org,05-03-2005,${dayFirst(day(from))},${dayFirst(day(to))},,,${room}`)).body
      .errors;
  expect(await visit('A1', 0, 7)).toEqual([]);
  // The second stay starts on the day the first ends. The lease is extended to day 14, as the
  // lookup below relies on, but the room stays A1 and the difference is reported.
  expect(await visit('B2', 7, 14)).toEqual(['Line 2: Yuki Mori has room A1 here. If the list is right, change it on their page']);
  const { id } = site.server.records('Corvanta.Student').first({ room_number: 'A1', lease_end: day(14) })!;
  // Moving the start to day 10 leaves room for a stay from day 2 to 5, before the one that is
  // known. A record has a single lease and cannot hold both, so the row is reported.
  site.server.records('Corvanta.Student').save({ lease_start: day(10) }, id);
  expect(await visit('A1', 2, 5)).toEqual([expect.stringContaining(`Yuki Mori has a lease from ${dayFirst(day(10))}`)]);
  expect(names()).toEqual(['Yuki Mori']);
});

test('whoever was first imported with a lease that had ended is invited once the file is put right', async () => {
  const { upload, site } = firm();
  const letters = async (file: string) => {
    await upload(file);
    return site.server.outbox.list().map(({ to }) => to);
  };
  // A lease that ended in 2021 invites nobody. The outbox keeps all letters, so the single one
  // expected next is also the only one sent over both uploads.
  expect(await letters(zoe.replace('2099', '2021'))).toEqual([]);
  expect(await letters(zoe)).toEqual(['zoe@example.org']);
});

test('a former resident whom staff switched off when they left is invited when they come back, and then waited for', async () => {
  const { upload, near, stored, site } = firm();
  // Switched off and with a lease that ended nine days ago, Mia counts as a former resident, so a
  // lease from today brings her back with an invitation.
  site.server.records('Core.Member').save({ active: 0 }, stored('Student', near.Student).member_id);
  site.server.records('Corvanta.Student').save({ lease_start: day(-99), lease_end: day(-9) }, near.Student);
  const list = `${headings}\nMia,Reed,mia@example.org,05-03-2001,${dayFirst(day(0))},31-12-2099`;
  await upload(list);
  expect(site.server.outbox.list().map(({ to }) => to)).toEqual([logins.resident]);
  // The second upload comes before she has logged in. It must count her as there already, and not
  // report her as deactivated.
  expect((await upload(list)).body).toMatchObject({ success: true, message: expect.stringContaining('1 was there already.') });
});

test('a resident who comes back while they are switched off is named, and stays so', async () => {
  const { upload, near, stored, site } = firm();
  const { member_id } = stored('Student', near.Student);
  // The lease is running this time, so being switched off is no leftover of a departure. The list
  // must name her and leave the member inactive.
  site.server.records('Corvanta.Student').save({ lease_start: day(-99), lease_end: '2099-12-31' }, near.Student);
  site.server.records('Core.Member').save({ active: 0 }, member_id);
  const { errors } = (await upload(`${headings}\nMia,Reed,mia@example.org,05-03-2001,${dayFirst(day(0))},31-12-2099`)).body;
  expect(errors).toEqual(['Line 2: Mia Reed has been deactivated. If they are there, activate them under "Registration"']);
  expect(site.server.records('Core.Member').get(member_id).active).toBe(0);
});

test('whoever was switched off before their first login is named when the list comes again', async () => {
  const { upload, site } = firm();
  await upload(zoe);
  const { id: student_id } = site.server.records('Corvanta.Student').first({ sort: 'id', direction: 'DESC' })!;
  // Zoë was invited and has never logged in when she is switched off. The import has to tell this
  // from a resident who is merely still awaited, as in the test of the returning one above.
  await site.request('POST', `${actions}/deactivate`, { student_id });
  expect((await upload(zoe)).body.errors).toEqual([expect.stringContaining('has been deactivated')]);
});

test('the same file sent twice at once doubles nobody', async () => {
  const { upload, names } = firm();
  const file = [headings, ...Array.from({ length: 120 }, (_, at) => `A,B${at},a${at}@example.org,05-03-2005,${lease}`)].join('\n');
  // Both requests are started before either is answered. Each of the 120 rows has its own surname
  // and address, so a count above 120 would mean that the uploads had missed each other's
  // residents.
  await Promise.all([upload(file), upload(file)]);
  expect(names()).toHaveLength(120);
});

// These faults concern the file and not a line, so nothing of it is imported. PK with the bytes 3
// and 4 begins a ZIP archive, which an Excel workbook is. In the last file 4/23/2005 can only have
// the month first, which makes 4/3/2005 in the row before it doubtful as well.
test.each([
  ['', 'Missing: "First name"'],
  ['First name,Last name,Email\nA,B,a@example.org', 'Missing: "Date of birth"'],
  [headings, 'no residents'],
  ['PK\x03\x04', 'workbook'],
  [`${headings}\nA,B,a@example.org,4/3/2005,3/9/2027,7/9/2027\nC,D,c@example.org,4/23/2005,3/9/2027,7/9/2027`, 'begins with the month'],
])('the file %j is refused whole', async (content, reason) => {
  expect(await firm().upload(content)).toMatchObject({ status: 422, body: { errors: { file: [expect.stringContaining(reason)] } } });
});

test.each([
  ['staff', actions],
  ['administrator', adminActions],
] as const)("the %s's sample can be imported as it is", async (role, root) => {
  const { site, upload } = firm(role);
  const { body: sample } = await site.request('GET', `${root}/import_students_sample`);
  // Staff pass undefined and so get Near House by default. The administrator passes null, so the
  // house has to come from the sample itself.
  expect((await upload(sample, role === 'staff' ? undefined : null)).body.success).toBe(true);
});

test('a property and a university are found by their names, however these are written', async () => {
  const { upload, near, site } = firm();
  for (const kind of ['Property', 'University'] as const)
    site.server.records(`Corvanta.${kind}`).save({ name: 'Café St John’s' }, near[kind]);
  // The list differs from the stored name in capitals, in the straight apostrophe, and in an
  // accent written as a separate mark after the E. Trimming the line break lets the two names
  // continue Zoë's row.
  const { body } = await upload(`${zoe.trim()},CAFE\u0301 ST JOHN'S,Cafe\u0301 St John's`, null);
  expect(body.errors).toEqual([]);
});

test('of two houses or universities with one name, a list does not bring residents to the wrong one', async () => {
  const { upload, add, far, site } = firm('corporate');
  // Both universities have the same name, and this one belongs to Far House. A row for Far House
  // has to get this one, not the first that matches.
  const second = add('University', { name: 'Near University', propertys: [far.Property] });
  const listed = (name: string, house: string) =>
    `${headings}\n${name},Müller,${name}@example.org,05-03-2005,${lease},Near University,${house}`;
  const latest = () => site.server.records('Corvanta.Student').first({ sort: 'id', direction: 'DESC' });
  expect((await upload(listed('Zoe', 'Far House'), null)).body.success).toBe(true);
  expect(latest()).toMatchObject({ property_id: far.Property, university_id: second });

  // With two houses of one name the list alone cannot decide and the row is refused. Choosing the
  // property for the upload settles it, and the university follows from that house.
  site.server.records('Corvanta.Property').save({ name: 'Near House' }, far.Property);
  const refusal = expect.stringContaining('There are several properties "Near House"');
  expect((await upload(listed('Ada', 'Near House'), null)).body.errors).toEqual([refusal]);
  expect((await upload(listed('Ada', 'Near House'), far.Property)).body.success).toBe(true);
  expect(latest()).toMatchObject({ property_id: far.Property, university_id: second });
});

test('nobody imports into a property of others, by its id or by its name', async () => {
  const { upload, far, as } = firm();
  // By id the whole request is refused, since the property was chosen for all rows. By name only
  // the row is, because another row could name another house.
  expect((await upload(zoe, far.Property)).status).toBe(403);
  expect((await upload(`${zoe.trim()},,Far House`, null)).body.errors).toEqual(['Line 2: You have no property "Far House"']);
  as('resident');
  expect((await upload(zoe)).status).toBe(403);
});

test('an export holds no formula, and is read in again as it was', async () => {
  const { upload, site, near, stored, names } = firm();
  // Spreadsheets may take a cell that begins with =, @ or + for a formula. The surname also has
  // one after a semicolon, where a program that splits at semicolons would begin a new cell.
  const hostile = { firstname: '=HYPERLINK("x")', lastname: '@a,b;=1', phone: '+61 400' };
  const member = stored('Student', near.Student).member_id;
  site.server
    .records('Corvanta.Student')
    .save({ lease_start: day(0), lease_end: day(1), _member_id: { id: member, ...hostile } }, near.Student);
  const { body, headers } = await site.request('GET', `${actions}/export_students/${near.Property}`);
  expect(headers.get('content-disposition')).toBe(`attachment; filename="residents-near-house-${day(0)}.csv"`);
  // An apostrophe stands before each such sign, also before the =1 within the surname, so that it
  // is read as text.
  expect(body.split('\r\n')[1]).toMatch(
    /^"'=HYPERLINK\(""x""\)","'@a,b;'=1",mia@example.org,'\+61 400,Near House,,Near University,05-03-2001,/,
  );
  // Another address and birthday make this a new person, who would otherwise be recognised as Mia.
  // The name comes back without the apostrophes that the export added.
  await upload(body.replace('mia@', 'twin@').replace('05-03-2001', '06-03-2001'));
  expect(names()).toEqual(['=HYPERLINK("x") @a,b;=1']);
});

test('an export tells of an alert also where curfew monitoring is off', async () => {
  const { site, near } = firm();
  // With curfew monitoring off the column would say "Curfew Off", as in the next test, unless the
  // status is an alert.
  site.server.records('Corvanta.Student').save({ status: 'Welfare Alert', curfew_configuration: 0 }, near.Student);
  const { body } = await site.request('GET', `${actions}/export_students/${near.Property}`);
  expect(body.split('\r\n')[1]).toContain(',Welfare Alert,');
});

test.each([
  ['export_students/', 'Mia,Reed,mia@example.org,,Near House,,Near University,05-03-2001,,,Curfew Off,,,Jo Reed'],
  ['export_students2/', 'Mia,Reed,mia@example.org,Near House,(never),Contract Ended'],
  ['export_cyclical_welfare/', ',Mia Reed,,Poor'],
])('%s is for the staff of that property alone', async (action, line) => {
  const { site, near, far, as } = firm();
  const get = (...ids: number[]) => site.request('GET', `${actions}/${action}${ids.join('|')}`);
  // The first line holds the headings and the file ends with a line break, so one record leaves
  // its own line and an empty text.
  expect((await get(near.Property)).body.split('\r\n').slice(1)).toEqual([expect.stringContaining(line), '']);
  // One house of others among the ids refuses all of them, instead of leaving that house out.
  expect((await get(near.Property, far.Property)).status).toBe(403);
  as('resident');
  expect((await get(near.Property)).status).toBe(403);
});

test('the administration exports the ticked residents', async () => {
  const { site, far, as } = firm('administrator');
  // 999 belongs to nobody and is passed over. The resident of Far House shows that administrators
  // are not held to one property.
  const get = () => site.request('GET', `${adminActions}/export_students/${far.Student}|999`);
  expect((await get()).body.split('\r\n').slice(1)).toEqual([expect.stringMatching(/^Noah,Reed/), '']);
  as('corporate');
  expect((await get()).status).toBe(403);
});

test("the event data has the last day's events, of the person's own properties", async () => {
  const { site } = firm();
  const get = (from: string, to: string) =>
    site.request('GET', `/custom/corvanta/corvantaproperty/export_property_data?startDate=${from}&endDate=${to}`);
  // The film is on day 2, the last day asked for, and must be included. Its figures are the price
  // of 15, no limit on tickets, one booking of one ticket, nobody signed in, and revenue of 15.
  expect((await get(day(0), day(2))).body.split('\r\n').slice(1)).toEqual([
    expect.stringMatching(/^Near House,Near film,.*,15,,1,1,0,15$/),
    '',
  ]);
  // Ending a day earlier leaves only the headings and the empty text after the last line break.
  expect((await get(day(0), day(1))).body.split('\r\n')).toHaveLength(2);
  expect((await get('soon', day(1))).status).toBe(400);
  expect((await get('', day(1))).body.message).toBe('Please choose a start date and an end date.');
});

test.each([
  ['["Food","Sport"]', '"Food, Sport"'],
  ['Food', 'Food'], // From when an event had only one.
  [null, ''],
])('the event data names the categories that are stored as %s', async (stored, shown) => {
  const { site } = firm();
  // Written straight to the table, so that the column holds exactly the given text, including the
  // plain one that is not JSON.
  site.server.database.run('UPDATE plugin_corvanta_events SET event_categories = ?', [stored]);
  const { body } = await site.request(
    'GET',
    `/custom/corvanta/corvantaproperty/export_property_data?startDate=${day(0)}&endDate=${day(2)}`,
  );
  // The digit begins the start date, which proves that nothing else stands in the category cell,
  // even where it is empty.
  expect(body.split('\r\n')[1]).toMatch(new RegExp(`^Near House,Near film,${shown},\\d`));
});
