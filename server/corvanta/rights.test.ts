/*
 * Checks what each login can do with one record of each type on the near and the far side of a
 * small firm. The table test compares the written rights with what `tryAll` finds by sending GET
 * requests and by trying to remove, make and change records directly. Those writes run inside
 * `succeeds`, which rolls them back, so one try cannot spoil the next. The last two tests send
 * real requests instead, and what these store stays in the shared database for whatever runs after
 * them.
 */
import { afterAll, expect, test } from 'vitest';
import { entityOf, type EntityName } from '../../src/lib/entity';
import { Caller, storedEntities, storedRow } from '../records';
import { testServer } from '../testing';
import { addressOf, logins, smallFirm, type Role } from './testing/small-firm';

/**
 * `as` sets the login that later calls of `request` use, and also returns it, so a test has to
 * call it before its first request.
 */
const { server, seed, as, request } = testServer();
const { near, far, corporateManager } = smallFirm(seed);
afterAll(() => server.close());

/**
 * What each role may do with the record on the near side / on the far side:
 * R read it whole, r read a part of it, W change it, D delete it and make its like, M only make its like, - nothing.
 * Administrators may do everything.
 */
const roles = ['visitor', 'resident', 'staff', 'corporate'] as const;
/**
 * The columns follow the order of `roles` and are split on spaces; the near side stands before the
 * slash. For Student, a resident has `RW/-`: they read and change the near record and get nothing
 * on the far side. The mapped type makes the compiler ask for a row for each record in `near`.
 */
const rights: { [Name in keyof typeof near]: string } = {
  Region: 'R/R  R/R    R/R      RWD/RWD',
  Portfolio: 'r/r  r/r    R/-      RWD/RWD',
  Property: 'r/r  r/r    RW/-     RWD/RWD',
  SubRegion: '-/-  -/-    R/-      RWD/RWD',
  Polygon: '-/-  -/-    R/-      RWD/RWD',
  Coordinate: '-/-  -/-    R/-      RWD/RWD',
  University: '-/-  r/r    R/R      RWD/RWD',
  UniversityContactDetails: '-/-  -/-    R/-      RWD/RWD',
  StarrezDatabase: '-/-  -/-    R/R      R/R',
  Administator: '-/-  -/-    -/-      -/-',
  CorporateManager: '-/-  -/-    r/r      RWD/RWD',
  PropertyManager: '-/-  -/-    r/r      RWD/RWD',
  PelbrookStaff: '-/-  -/-    RW/r     RWD/RWD',
  TeamMember: '-/-  -/-    RWD/r    RWD/RWD',
  Role: '-/-  R/-    R/-      RWD/RWD',
  Team: '-/-  -/-    -/-      R/R',
  Student: '-/-  RW/-   RWD/-    RWD/RWD',
  Guardian: '-/-  -/-    RWD/-    RWD/RWD',
  AuditLog: '-/-  -/-    RW/-     RW/RW',
  CheckInForm: '-/-  -/-    r/r      r/r',
  AlertConfig: '-/-  -/-    RWD/-    RWD/RWD',
  AlertSettings: '-/-  R/-    RWD/-    RWD/RWD',
  CyclicalWelfareResponse: '-/-  RM/-   R/-      R/R',
  Holiday: '-/-  R/-    RWD/-    RWD/RWD',
  NotificationLog: '-/-  R/-    R/-      R/R',
  Link: '-/-  R/-    RWD/-    RWD/RWD',
  AdsPiece: '-/-  -/-    -/-      -/-',
  Event: 'R/R  R/-    RWD/-    RWD/RWD',
  StudentEvent: '-/-  R/-    RW/-     RW/RW',
  StudentBookEvent: '-/-  -/-    -/-      -/-',
  Attendee: '-/-  -/-    -/-      -/-',
  Calendar: '-/-  -/-    -/-      -/-',
  EventSharePostImage: 'R/R  R/-    RWD/-    RWD/RWD',
  Post: '-/-  R/-    RWD/-    RWD/RWD',
};

test('the table names every record of the product', () => {
  // Tiles are left out. Both lists are sorted, so only a missing or surplus name fails, not the
  // order of the rows.
  const records = storedEntities().filter(({ featureName, tile }) => featureName === 'Corvanta' && !tile);
  expect(Object.keys(rights).sort()).toEqual(records.map(({ entityName }) => entityName).sort());
});

test.each(Object.keys(logins) as Role[])('what %s may read, change, delete and make', async role => {
  // A member without a role is a visitor who has signed in.
  const column = roles.indexOf(role === 'member' ? 'visitor' : (role as (typeof roles)[number]));
  // Both objects are filled for all records before the one comparison, so a failure shows every
  // row that differs and not just the first.
  const [found, wanted]: { [name: string]: string }[] = [{}, {}];
  for (const [name, row] of Object.entries(rights)) {
    const key = name as keyof typeof near;
    // A role outside the four columns has index -1, which finds no element, so it is expected to
    // have full rights on both sides.
    wanted![name] = row.split(/ +/)[column] ?? 'RWD/RWD';
    found![name] = `${await tryAll(role, name, near[key])}/${await tryAll(role, name, far[key])}`;
  }
  expect(found).toEqual(wanted);
});

async function tryAll(role: Role, name: string, id: number) {
  const entity = entityOf(`Corvanta.${name}` as EntityName);
  // Read through the server and not the caller, because a role that sees nothing still needs a
  // complete row to try to save.
  const whole = server.records(entity.name).get(id, 'propertys|has_roles');
  const caller = new Caller(server, as(logins[role]));

  const [one, list] = [await request('GET', addressOf(name, id)), await request('GET', addressOf(name))];
  const isListed = list.status === 200 && list.body.some((row: { id: number }) => row.id === id);
  // The list and the single address have to agree: a record shown in one and refused in the other
  // fails here.
  expect(isListed, `${name} in the list`).toBe(one.status === 200);
  const isWhole = Object.keys(server.records(entity.name).get(id)).every(key => key in one.body);

  const mayDelete = succeeds(caller, () => caller.records(entity.name).remove([id]));
  // Record types that skip the attempt below keep the answer for deleting, so they never show an
  // M.
  let mayMake = mayDelete;
  // People are made with a new member, and have tests of their own.
  if (!whole.member_id && !whole.polygon_id && !['Guardian', 'Polygon'].includes(name)) {
    // Keys with a leading underscore hold related records that were read along, as `_member_id`
    // does further down.
    const like = Object.fromEntries(Object.entries(whole).filter(([key]) => !key.startsWith('_')));
    mayMake = succeeds(caller, () => caller.records(entity.name).save({ ...like, token: 'new' }));
    // The letter D stands for deleting and making at once, so a role that could delete without
    // making would have no letter.
    if (mayDelete) expect(mayMake, `${role} making ${name} ${id}`).toBe(true);
  }
  // Saves the stored values unchanged under their own id, so only the right to change is tried.
  const mayChange = succeeds(caller, () => caller.records(entity.name).save(storedRow(server.database, entity, id)!, id));
  return [isListed && (isWhole ? 'R' : 'r'), mayChange && 'W', mayDelete ? 'D' : mayMake && 'M'].filter(Boolean).join('') || '-';
}

/** Whatever it does is taken back, so that every try meets the same firm. */
function succeeds({ database }: Caller, work: () => unknown) {
  // Thrown once the work is done, so that the transaction rolls back; comparing by identity tells
  // it from a real refusal.
  const undo = new Error('done');
  try {
    return database.transaction((): boolean => {
      work();
      throw undo;
    });
  } catch (problem) {
    const { status } = problem as { status?: number };
    // An error with another status, or with none, fails the test instead of passing for a missing
    // right.
    if (problem !== undo) expect([401, 403, 409], String(problem)).toContain(status);
    return problem === undo || status === 409; // They may, but not while it is in use.
  }
}

test('nobody switches off or deletes themselves, and a place stays while others belong to it', async () => {
  const boss = server.records('Corvanta.CorporateManager').get(corporateManager, 'member_id');
  const own = addressOf('CorporateManager', boss.id);
  const withLogin = { 'x-member-delete': String(boss.member_id) };
  as(logins.corporate);
  const refused = [
    await request('PUT', own, { ...boss, _member_id: { ...boss._member_id, active: 0 } }),
    await request('DELETE', own, undefined, withLogin),
    await request('DELETE', own),
    ...(await Promise.all(
      (['Property', 'University', 'Portfolio', 'Region'] as const).map(name => request('DELETE', addressOf(name, near[name]))),
    )),
  ];
  expect(refused.map(({ status }) => status)).toEqual(refused.map(() => 409));
  // Three requests come before the four places, so index 3 is the Property.
  expect(refused[3]!.body.message).toBe('Near House cannot be deleted while residents belong to it.');

  // The counterpart to the refusals: a colleague can be switched off and a house without residents
  // deleted.
  const colleague = server.records('Corvanta.CorporateManager').get(near.CorporateManager, 'member_id');
  const off = { ...colleague, _member_id: { ...colleague._member_id, active: 0 } };
  expect((await request('PUT', addressOf('CorporateManager', colleague.id), off)).status).toBe(200);
  const empty = seed.save('Corvanta.Property', { name: 'Empty House', portfolio_id: near.Portfolio });
  expect((await request('DELETE', addressOf('Property', empty.id))).status).toBe(200);
});

test('a sign-in is taken by those who look after the resident; no resident can make one', async () => {
  const submissions = '/feature/core/coresubmission/api';
  const { id: form, content_area_id } = seed.save('Corvanta.CheckInForm', { check_in_form_name: 'Evening' });
  const { user } = as(logins.resident)!;
  expect((await request('POST', submissions, { content_area_id, entity_id: near.Student, user_id: user })).status).toBe(403);
  as(logins.staff);
  // Results keep the order of the array, near before far, whichever request finishes first.
  const taken = [near, far].map(({ Student }) => request('POST', submissions, { content_area_id, entity_id: Student }));
  expect((await Promise.all(taken)).map(({ status }) => status)).toEqual([200, 403]);

  // Called twice: first with the one submission accepted above, then with a tile using the form as
  // well, whose message takes precedence.
  const removal = () => server.records('Corvanta.CheckInForm').remove([form]);
  expect(removal).toThrow('Evening cannot be deleted while it has 1 submission.');
  seed.insert('Corvanta.ResidentsTile', { sign_in_form_id: form });
  expect(removal).toThrow('Evening cannot be deleted while residents sign in with it.');
});
