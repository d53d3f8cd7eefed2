import { setImmediate as letOthersIn } from 'node:timers/promises';
import { domainToASCII } from 'node:url';
import type { Context } from 'hono';
import { optsOut, statusAfter } from '../../../src/corvanta/values';
import { check, dayOf, entityOf, momentOf, searchable } from '../../../src/lib/entity';
import { rolesOf } from '../../core/people/people';
import type { Row } from '../../database';
import { sendJson } from '../../http/answers';
import { sendCsv } from '../../http/csv';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { asRecord, type Caller } from '../../records';
import type { Server } from '../../server';
import { isAwaited, siteName } from '../../session';
import { sql, tableOf, type Sql } from '../../sql';
import { employeeOf } from '../person';
import { fileColumns, headings, shownDate, type Key } from './columns';
import { entriesOf, type Cells, type Entry } from './import-file';
import { invite } from './invitations';
import { actions, adminActions, propertyInCare } from './rights';

/** Committing a line costs as much as all else about it; but while these are taken, nobody else is answered. */
const linesAtOnce = 50;
const dates = ['dob', 'lease_start', 'lease_end'] as const;
// Without a lease nobody could be activated or invited again, and without an age nobody knows who has to sign in.
const required: readonly Key[] = ['firstname', 'lastname', 'email', ...dates];

export function serveImport(server: Server) {
  for (const root of [actions, adminActions]) {
    server.app.get(`${root}/import_students_sample`, c =>
      sendCsv(c, 'residents sample', fileColumns, [[sample(server.callerOf(c), { namesProperty: root === adminActions })]]),
    );

    server.app.post(`${root}/import_students`, async c => {
      const [caller, sent] = [server.callerOf(c), await bodyOf(c)];
      const run = new Import(c, caller, sent.property_id ? propertyInCare(caller, sent.property_id) : undefined);
      const { entries, unread } = entriesOf(sent._file, sent.property_id ? required : [...required, 'property_id']);
      for (let at = 0; at < entries.length; at += linesAtOnce) {
        server.database.transaction(() => entries.slice(at, at + linesAtOnce).forEach(entry => run.take(entry)));
        await letOthersIn();
      }
      return sendJson(c, run.report(unread));
    });
  }
}

/** Each line stands or falls alone, and a resident who lives there already only gets what they lack: a mended file can simply be sent again. */
class Import {
  private readonly properties;
  private readonly universities;
  private readonly site;
  private readonly lineOfEmail = new Map<string, number>();
  private readonly errors: string[] = [];
  private readonly counts = { imported: 0, known: 0 };

  constructor(
    private readonly c: Context,
    private readonly caller: Caller,
    private readonly chosen?: Row,
  ) {
    const { properties } = employeeOf(caller);
    const own = caller.server
      .records('Corvanta.Property')
      .list()
      .filter(({ id }) => properties.includes(id));
    this.properties = byName(chosen ? [chosen] : own);
    this.universities = byName(caller.records('Corvanta.University').list());
    this.site = siteName(caller.server);
    if (chosen) refuseSynced(chosen);
  }

  take({ line, cells, fault }: Entry) {
    try {
      if (fault) refuse(fault);
      const resident = this.residentOf(cells);
      this.refuseRepeated(cells.email!, line);
      this.counts[this.caller.database.attempt(() => this.admit(resident))]++;
    } catch (problem) {
      if (!(problem instanceof Problem)) throw problem;
      const faults = Object.values(problem.details.errors ?? {}).flat();
      this.errors.push(`Line ${line}: ${faults.length ? faults.join('; ') : problem.message}`);
    }
  }

  report(unread: readonly string[]) {
    const {
      counts: { imported, known },
      errors,
    } = this;
    const message = [
      imported ? `${imported} ${imported === 1 ? 'resident was' : 'residents were'} imported.` : 'No residents were imported.',
      known && `${known} ${known === 1 ? 'was' : 'were'} there already.`,
      errors.length && `${errors.length} ${errors.length === 1 ? 'line has' : 'lines have'} errors.`,
      unread.length && `Columns that were not read: ${unread.map(heading => `"${heading}"`).join(', ')}.`,
    ];
    return { success: !errors.length, message: message.filter(Boolean).join(' '), errors };
  }

  private residentOf(cells: Cells) {
    const { firstname, lastname, email, phone, property_id, university_id, ...own } = cells;
    const property = property_id ? named(this.properties, property_id) : this.chosen;
    const university = named(this.universities, university_id);
    const member = { firstname, lastname, email: email && asBrowsersSend(email), phone, active: 0 };
    const days = Object.fromEntries(dates.map(key => [key, dayIn(cells[key])]));
    const faults = [
      ...required.map(key => !cells[key] && `${headings[key]} is required`),
      email && check(entityOf('Core.Member'), member).email && `"${email}" is not an email address`,
      isShortened(phone) && `${headings.phone} "${phone}" was shortened by the spreadsheet. Give its column the format "Text"`,
      ...dates.map(key => cells[key] && !days[key] && `${headings[key]} "${cells[key]}" is not a date (DD-MM-YYYY)`),
      !property && this.faultOfProperty(property_id),
      university_id && !university && `There is no university "${university_id}"`,
    ].filter(Boolean);
    if (faults.length) refuse(faults.join('; '));
    refuseSynced(property!);
    return { ...own, _member_id: member, university_id: university?.id, ...days, ...rulesOf(property!, days) };
  }

  private faultOfProperty(name?: string) {
    if (!name) return 'Property is required';
    return this.chosen ? `This file is imported into ${this.chosen.name}, not "${name}"` : `You have no property "${name}"`;
  }

  private refuseRepeated(email: string, line: number) {
    const earlier = this.lineOfEmail.get(email.toLowerCase());
    if (earlier) refuse(`${email} is on line ${earlier} too`);
    this.lineOfEmail.set(email.toLowerCase(), line);
  }

  private admit(resident: Row) {
    const {
      caller,
      caller: { database, server },
    } = this;
    const { email } = resident._member_id;
    const members = database.column(sql`SELECT id FROM ${tableOf('Core.Member')} WHERE email = ${email}`);
    const residents = members.length ? this.residentsAt([resident.property_id], members) : [];
    const known = residents.find(other => hasSameName(other, resident._member_id));
    if (known) {
      this.refuseLonger(known, resident);
      return known.lease_end < dayOf() && resident.lease_end >= dayOf() ? this.takeBack(known, resident) : this.complete(known, resident);
    }
    if (residents.length) refuse(`${email} belongs to ${nameOf(residents[0]!)}`); // Brothers and sisters may give their family's address.
    const moved = this.underOtherAddress(resident);
    if (moved)
      refuse(
        `${nameOf(moved)} ${moved.lease_end < dayOf() ? 'lived there before' : 'lives there already'}, with the address ${moved.email}`,
      );
    const login = database.get(sql`SELECT member_id FROM ${tableOf('Core.User')} WHERE email = ${email}`);
    if (login?.member_id || members.some(member => rolesOf(caller, member).length)) this.refuseTaken(email, members);
    const id = caller.records('Corvanta.Student').store(resident);
    const [member] = database.column(sql`SELECT member_id FROM ${tableOf('Corvanta.Student')} WHERE id = ${id}`);
    if (resident.lease_end >= dayOf()) invite(this.c, server, member!, this.site);
    return 'imported';
  }

  /** In the list their present lease ends later, or their last one did. Staff may have shortened it since, so they decide. */
  private refuseLonger({ member_id, user_id, ...known }: Row, { lease_start, lease_end }: Row) {
    if (lease_start >= known.lease_end || !(lease_end > known.lease_end)) return;
    const hasLeft = known.lease_end < dayOf();
    const isNewToThem = lease_start < known.lease_start || !(user_id || isAwaited(this.caller.database, 'invitation', member_id));
    if (hasLeft && isNewToThem) return;
    const when = `${hasLeft ? 'left' : 'leaves'} on ${shownDate(known.lease_end)}`;
    refuse(`${nameOf(known)} ${when}. If they stay, change the end of their lease on their page`);
  }

  /** Whoever moves to another house keeps their tickets and guardians, and does so on their own page. */
  private refuseTaken(email: string, members: readonly number[]): never {
    const { caller } = this;
    const [neighbour] = this.residentsAt(employeeOf(caller).properties, members);
    if (!neighbour) refuse(`${email} is already in use`);
    const { name } = caller.server.records('Corvanta.Property').get(neighbour.property_id);
    refuse(`${email} belongs to ${nameOf(neighbour)} of ${name}. If they move, change the property on their page`);
  }

  /** A former resident comes with a new lease. Left with the one that has ended, they could not sign in. */
  private takeBack({ id, member_id, user_id }: Row, { lease_start, lease_end, room_number, university_id }: Row) {
    this.caller.records('Corvanta.Student').store({ lease_start, lease_end, room_number, university_id }, id);
    if (!user_id) invite(this.c, this.caller.server, member_id, this.site);
    return 'imported' as const;
  }

  /** What the file did not say the first time, perhaps under a heading that is not ours. What is there stays. */
  private complete(known: Row, { _member_id: { phone }, lease_start, lease_end, room_number, university_id }: Row) {
    const missing = Object.entries({ room_number, university_id }).filter(([key, value]) => value && !known[key]);
    if (phone && !known.phone) missing.push(['_member_id', { id: known.member_id, phone }]);
    // They stay on with another lease. It may begin in months, and they live there today, so the present one is prolonged.
    if (lease_start >= known.lease_end) missing.push(['lease_end', lease_end]);
    if (missing.length) this.caller.records('Corvanta.Student').store(Object.fromEntries(missing), known.id);
    return 'known' as const;
  }

  /** Somebody whose address has been put right since the list was made, or who stands in it with two. */
  private underOtherAddress({ property_id, dob, _member_id }: Row) {
    const namesakes = sql`(
      SELECT member_id FROM ${tableOf('Corvanta.Student')} WHERE dob = ${dob}
      AND member_id IN (SELECT id FROM ${tableOf('Core.Member')} WHERE lastname = ${_member_id.lastname}))`;
    return this.residentsAt([property_id], namesakes).find(other => hasSameName(other, _member_id));
  }

  /** Those of these members who live there, with their names. */
  private residentsAt(properties: readonly number[], members: readonly unknown[] | Sql) {
    // The plus keeps SQLite from going through all of the properties' residents for every line.
    return this.caller.database.all(sql`
      SELECT resident.id, member_id, property_id, lease_start, lease_end, room_number, university_id, firstname, lastname, email, phone, user_id
      FROM ${tableOf('Corvanta.Student')} resident JOIN ${tableOf('Core.Member')} member ON member.id = member_id
      WHERE member_id IN ${members} AND +property_id IN ${properties}`);
  }
}

const nameOf = ({ firstname, lastname }: Row) => [firstname, lastname].filter(Boolean).join(' ');
const hasSameName = (one: Row, other: Row) => searchable(nameOf(one)) === searchable(nameOf(other));
const byName = (rows: readonly Row[]) => new Map(rows.toReversed().map(row => [row.name?.toLowerCase(), row]));
const named = (rows: ReadonlyMap<unknown, Row>, name?: string) => (name ? rows.get(name.toLowerCase()) : undefined);

/** What a property has switched on holds for those who move in, as it does for those who live there. */
const rulesOf = (property: Row, days: Row) => ({
  property_id: property.id,
  curfew_configuration: property.curfew_start ? 1 : 0,
  ...statusAfter.monitoring(!!property.curfew_start),
  location_tracking: property.location_tracking,
  opt_out: optsOut(asRecord(days), property.opt_out_in),
});

/** Whoever logs in with "mia@bücher.example" is known to the server as "mia@xn--bcher-kva.example". */
const asBrowsersSend = (email: string) => email.replace(/(?<=@)[^@]+$/, host => domainToASCII(host) || host);

/** Spreadsheets write a long number as "8.61391E+12", and its last digits are gone. */
const isShortened = (phone = '') => /^\d([.,]\d+)?E\+\d+$/i.test(phone);

/** A spreadsheet that has opened the sample writes "05-03-2005" back as "5/3/2005". */
function dayIn(text = '') {
  const moment = momentOf(
    text
      .split(/[-/.]/)
      .map(part => part.padStart(2, '0'))
      .join('-'),
  );
  return moment && dayOf(moment);
}

/** Staff choose the property beside the file; in the administration each line names its own. */
function sample(caller: Caller, { namesProperty }: { namesProperty: boolean }) {
  const year = new Date().getFullYear();
  employeeOf(caller);
  return {
    _member_id: { firstname: 'Sam', lastname: 'Sample', email: 'sam.sample@example.org', phone: '0491 570 006' },
    _property_id: namesProperty ? caller.records('Corvanta.Property').first({ sync_with_starrez: 0, sort: 'name' }) : undefined,
    _university_id: caller.records('Corvanta.University').first({ sort: 'name' }),
    room_number: 'A101',
    dob: `${year - 19}-03-25`,
    lease_start: `${year}-02-14`,
    lease_end: `${year + 1}-01-31`,
  };
}

function refuseSynced({ sync_with_starrez, name }: Row) {
  if (sync_with_starrez) refuse(`The residents of ${name} are managed by StarRez`);
}

function refuse(message: string): never {
  throw new Problem(422, message);
}
