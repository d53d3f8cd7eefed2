import { setImmediate as letOthersIn } from 'node:timers/promises';
import type { Context } from 'hono';
import { dayOf, searchable } from '../../../src/lib/entity';
import { rolesOf } from '../../core/people/people';
import type { Row } from '../../database';
import { sendJson } from '../../http/answers';
import { sendCsv } from '../../http/csv';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { storedRow, type Caller } from '../../records';
import type { Server } from '../../server';
import { isAwaited, siteName } from '../../session';
import { sql, tableOf } from '../../sql';
import { employeeOf } from '../person';
import { fileColumns, shownDate } from './columns';
import { entriesOf, type Entry } from './import-file';
import { required, residentReader, sample } from './import-line';
import { invite } from './invitations';
import { actions, adminActions, propertyInCare } from './rights';

/** Committing a line costs as much as all else about it; but while these are taken, nobody else is answered. */
const linesAtOnce = 50;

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

/** `known` has the address of the person in the list, or lives in their house and has their name and birthday. */
interface Standing {
  isSo(known: Row, listed: Row): unknown;
  /** How the report counts them, or what it says where staff have to decide. */
  report: 'imported' | 'staying' | 'known' | ((known: Row, listed: Row) => string);
  /** What their record takes from the list. */
  takes?(known: Row, listed: Row): Row;
}

/** What somebody in the list may be to the house already, and what becomes of them. The first that is so counts; whoever is none of these is new. */
const standings: { readonly [who: string]: Standing } = {
  'lived here, and comes back with a new lease': {
    isSo: (known, listed) => isSame(known) && hasEnded(known) && !hasEnded(listed) && (hasNextLease(known, listed) || !known.wasInvited),
    report: 'imported',
    takes: (known, listed) => ({
      ...whatIsMissing(known, listed),
      lease_start: listed.lease_start,
      lease_end: listed.lease_end,
      room_number: listed.room_number ?? null,
      university_id: listed.university_id,
      // Staff may have switched it off when they left.
      curfew_configuration: listed.curfew_configuration,
    }),
  },
  // The new lease may begin in months, and they live here today, so the present one is prolonged.
  'stays on with another lease': {
    isSo: (known, listed) => isSame(known) && hasNextLease(known, listed),
    report: 'staying',
    takes: (known, listed) => ({ ...whatIsMissing(known, listed), lease_end: listed.lease_end }),
  },
  // Staff have switched them off when they left, perhaps for a few weeks only, and have not invited them since.
  'lives here, and cannot sign in': {
    isSo: known => isSame(known) && !hasEnded(known) && !known.active && !known.isInvited,
    report: known => `${nameOf(known)} has been deactivated. If they are there, activate them under "Registration"`,
  },
  // Either it has changed, or staff have corrected it since the list was made.
  'is known with another surname, birthday, lease, room or university': {
    isSo: (known, listed) => isSame(known) && otherThanListed(known, listed).length,
    report: (known, listed) =>
      `${nameOf(known)} has ${new Intl.ListFormat('en-AU').format(otherThanListed(known, listed))} here. If the list is right, change it on their page`,
  },
  'lives here, or lived here until the end of that lease': {
    isSo: known => isSame(known),
    report: 'known',
    takes: whatIsMissing,
  },
  // Brothers and sisters may give their family's address.
  'has the address of another resident': {
    isSo: known => known.isOfThisHouse && known.hasThisAddress,
    report: known => `${known.email} belongs to ${nameOf(known)}`,
  },
  // It has been put right since the list was made, or they stand in the list with two.
  'lives or lived here under another address': {
    isSo: known => known.isOfThisHouse && known.hasThisName,
    report: known =>
      `${nameOf(known)} ${hasEnded(known) ? 'lived there before' : 'lives there already'}, with the address ${known.email}. Use it in the list too, or correct it on their page`,
  },
  // They keep their tickets and guardians if they move on their own page.
  'lives in another house': {
    isSo: known => known.hasThisAddress,
    report: known => `${known.email} belongs to ${nameOf(known)} of ${known.house}. If they move, change the property on their page`,
  },
};

const isSame = (known: Row) => known.isOfThisHouse && known.hasThisAddress && known.hasThisName;
/** One that begins on the same day is the same lease: of somebody who never came, staff may have ended it on its first day. */
const hasNextLease = (known: Row, listed: Row) => listed.lease_start >= known.lease_end && listed.lease_start !== known.lease_start;
const hasEnded = ({ lease_end }: Row) => lease_end < dayOf();
const nameOf = ({ firstname, lastname }: Row) => [firstname, lastname].filter(Boolean).join(' ');

const compared: { readonly [key: string]: (known: Row) => string } = {
  lastname: ({ lastname }) => `the last name ${lastname}`,
  dob: ({ dob }) => `the date of birth ${shownDate(dob)}`,
  lease_end: ({ lease_start, lease_end }) => `a lease from ${shownDate(lease_start)} to ${shownDate(lease_end)}`,
  room_number: ({ room_number }) => `room ${room_number}`,
  university_id: ({ university }) => `the university ${university}`,
};

/** What is known of somebody otherwise than the list has it. Where both stays are over, or the listed one was before theirs, nobody has to decide. */
function otherThanListed(known: Row, { _member_id: { lastname }, ...resident }: Row) {
  const listed: Row = { ...resident, lastname };
  if (hasEnded(listed) && (hasEnded(known) || listed.lease_end < known.lease_start)) return [];
  const isOther = (key: string) => known[key] && listed[key] && searchable(String(known[key])) !== searchable(String(listed[key]));
  return Object.keys(compared)
    .filter(isOther)
    .map(key => compared[key]!(known));
}

/** What the file did not say the first time, perhaps under a heading that is not ours. What is there stays. */
function whatIsMissing(known: Row, listed: Row): Row {
  const missing = ['room_number', 'university_id', 'lease_start', 'lease_end'].filter(key => listed[key] && !known[key]);
  const { phone } = listed._member_id;
  return {
    ...Object.fromEntries(missing.map(key => [key, listed[key]])),
    ...(phone && !known.phone && { _member_id: { id: known.member_id, phone } }),
  };
}

/** Each line stands or falls alone, and nobody is entered twice: a mended file can simply be sent again. */
class Import {
  private readonly residentOf;
  private readonly site;
  private readonly lineOfEmail = new Map<string, number>();
  private readonly errors: string[] = [];
  private readonly counts = { imported: 0, staying: 0, known: 0 };

  constructor(
    private readonly c: Context,
    private readonly caller: Caller,
    chosen?: Row,
  ) {
    this.residentOf = residentReader(caller, chosen);
    this.site = siteName(caller.server);
  }

  take({ line, cells, fault }: Entry) {
    try {
      if (fault) refuse(fault);
      const listed = this.residentOf(cells);
      this.refuseRepeated(cells.email!, line);
      const admit = () => this.caller.database.attempt(() => this.admit(listed));
      const standing = admit();
      this.counts[standing]++;
      // Whoever was known has the new lease now. What else the list has otherwise is said as of anybody who lives there.
      if (standing !== 'known') admit();
    } catch (problem) {
      if (!(problem instanceof Problem)) throw problem;
      const faults = Object.values(problem.details.errors ?? {}).flat();
      this.errors.push(`Line ${line}: ${faults.length ? faults.join('; ') : problem.message}`);
    }
  }

  report(unread: readonly string[]) {
    const { counts, errors } = this;
    const message = [
      counted(counts.imported, 'resident was imported', 'residents were imported') || 'No residents were imported.',
      counted(counts.staying, 'stays on with a new lease', 'stay on with a new lease'),
      counted(counts.known, 'was there already', 'were there already'),
      counted(errors.length, 'line needs a look', 'lines need a look'),
      unread.length && `Columns that were not read: ${unread.map(heading => `"${heading}"`).join(', ')}.`,
    ];
    return { success: !errors.length, message: message.filter(Boolean).join(' '), errors };
  }

  private refuseRepeated(email: string, line: number) {
    const earlier = this.lineOfEmail.get(email.toLowerCase());
    if (earlier) refuse(`${email} is on line ${earlier} too`);
    this.lineOfEmail.set(email.toLowerCase(), line);
  }

  private admit(listed: Row) {
    const { caller } = this;
    const students = caller.records('Corvanta.Student');
    const residents = this.residentsLike(listed);
    for (const { isSo, report, takes } of Object.values(standings)) {
      const known = residents.find(resident => isSo(resident, listed));
      if (!known) continue;
      if (typeof report === 'function') refuse(report(known, listed));
      const values = takes!(known, listed);
      if (Object.keys(values).length) students.store(values, known.id);
      if (report === 'imported') this.invite(known.member_id);
      return report;
    }
    this.refuseTaken(listed._member_id.email);
    const id = students.store(listed);
    if (!hasEnded(listed)) this.invite(storedRow(caller.database, 'Corvanta.Student', id)!.member_id);
    return 'imported';
  }

  /** Unless they can sign in: of those who come back, staff have switched some off when they left. */
  private invite(member: number) {
    const { user_id, active } = storedRow(this.caller.database, 'Core.Member', member)!;
    if (!user_id || !active) invite(this.c, this.caller.server, member, this.site);
  }

  /**
   * In houses that these staff look after: residents with this address, or of the same house with this name and birthday. A surname
   * often changes together with the address, so whoever has another one is known by their first name and room.
   */
  private residentsLike({ property_id, dob, room_number, _member_id: { firstname, lastname, email } }: Row) {
    const { database } = this.caller;
    const [students, members] = [tableOf('Corvanta.Student'), tableOf('Core.Member')];
    const hasThisName = sql`searchable(firstname) = ${searchable(firstname)}
      AND (searchable(lastname) = ${searchable(lastname)} OR room_number = ${room_number ?? null})`;
    // The plus keeps SQLite from going through all of the properties' residents for every line.
    const residents = database.all(sql`
      SELECT resident.id, member_id, lease_start, lease_end, room_number, university_id, firstname, lastname, email, phone, user_id, active,
        (SELECT name FROM ${tableOf('Corvanta.University')} WHERE id = university_id) AS university,
        property.name AS house, property.id = ${property_id} AS isOfThisHouse, email = ${email} AS hasThisAddress, ${hasThisName} AS hasThisName,
        lease_end >= date(resident.created) AS wasInvited, dob
      FROM ${students} resident
      JOIN ${members} member ON member.id = member_id
      JOIN ${tableOf('Corvanta.Property')} property ON property.id = property_id
      WHERE +property_id IN ${employeeOf(this.caller).properties} AND member_id IN (
        SELECT id FROM ${members} WHERE email = ${email}
        UNION SELECT member_id FROM ${students} WHERE dob = ${dob} AND +property_id = ${property_id}
          AND (room_number = ${room_number ?? null} OR member_id IN (SELECT id FROM ${members} WHERE lastname = ${lastname})))`);
    // Only whoever was entered with a lease that had ended was not. By its letter alone one cannot tell: it goes when staff switch somebody off.
    for (const resident of residents) {
      resident.isInvited = isAwaited(database, 'invitation', resident.member_id);
      resident.wasInvited ||= resident.user_id || resident.isInvited;
    }
    return residents;
  }

  /** By somebody of a house that these staff do not look after, by a colleague, or by whoever has only registered on the site. */
  private refuseTaken(email: string) {
    const { caller } = this;
    const login = caller.database.get(sql`SELECT member_id FROM ${tableOf('Core.User')} WHERE email = ${email}`);
    const members = caller.database.column<number>(sql`SELECT id FROM ${tableOf('Core.Member')} WHERE email = ${email}`);
    const roles = [login?.member_id, ...members].flatMap(member => rolesOf(caller, member));
    if (roles.some(({ entity }) => entity.name === 'Corvanta.Student'))
      refuse(`${email} is already in use. If they live in another house, ask head office to move them`);
    if (roles.length) refuse(`${email} belongs to somebody who works here. Ask an administrator to enter them as a resident, too`);
    if (login?.member_id)
      refuse(`${email} has registered, but lives in no house. Enter them by "Add", and clear that account when it is offered`);
  }
}

const counted = (count: number, one: string, many: string) => count && `${count} ${count === 1 ? one : many}.`;

function refuse(message: string): never {
  throw new Problem(422, message);
}
