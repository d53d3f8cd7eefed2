/*
 * Serves the CSV downloads of residents, registrations, welfare answers and event figures. A
 * column set maps each heading to a function that reads its cell from a row. The routes turn the
 * request into a SQL condition or a range of days, and hand sendCsv a generator that yields rows
 * in groups, so that a file need not be held as a whole. A generator runs nothing until it is
 * read, which is why properties and dates are checked before one is passed on: a refusal has to
 * come before the file begins.
 */
import type { Context } from 'hono';
import { isAlert, isIsolating, registrationStatus } from '../../../src/corvanta/values';
import { dayOf, momentOf, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { sendCsv, type Columns } from '../../http/csv';
import { Problem } from '../../problem';
import { asRecord, idsIn, type Batch } from '../../records';
import { fromJsonColumn } from '../../records/values';
import type { Server } from '../../server';
import { alphabetic, sql, tableOf, type Sql } from '../../sql';
import { idsOf } from '../conditions';
import { reportedEvents } from '../events/reports';
import { employeeOf } from '../person';
import { fileColumns, shownDate } from './columns';
import { actions, adminActions, propertyInCare } from './rights';

const residentColumns: Columns = {
  ...fileColumns,
  // On the screen an alert has its colour and sign, whatever its text says. A file has the text alone.
  Status: row => (row.curfew_configuration || isAlert(row.status) ? row.status : 'Curfew Off'),
  'Last sign-in': row => shownDate(row.last_checkin),
  'Self-isolating until': row => (isIsolating(asRecord(row)) ? shownDate(row.self_isolation_end) : ''),
  Guardians: row => row._guardians?.map(({ guardian_name }: Row) => guardian_name).join(', '),
};

const registrationColumns: Columns = {
  'First name': fileColumns['First name'],
  'Last name': fileColumns['Last name'],
  Email: fileColumns.Email,
  Property: fileColumns.Property,
  'Last login': row => shownDate(row._member_id?._user_last_login) || '(never)',
  // A row without a member counts as inactive: the chain gives undefined, and the double negation
  // makes false of that as of a stored 0.
  Status: row => registrationStatus(asRecord(row), !!row._member_id?.active),
};

const answerColumns: Columns = {
  Date: row => shownDate(row.created),
  Resident: row => row._student_id?.member_name,
  Room: row => row._student_id?.room_number,
  Response: row => row.response,
};

const eventColumns: Columns = {
  Property: row => row.property,
  Event: row => row.name,
  // Wrapping and flattening lets a list, a single text and null share one join: ["Food","Sport"]
  // gives "Food, Sport", Food stays Food, and null leaves the cell empty.
  Category: row => [fromJsonColumn(row.event_categories) ?? []].flat().join(', '),
  Start: row => shownDate(row.start),
  End: row => shownDate(row.end),
  'Ticket price': row => row.ticket_price ?? 0,
  'Tickets on offer': row => row.ticket_count,
  Bookings: row => row.bookings,
  'Tickets booked': row => row.tickets,
  'Signed in': row => row.signed_in,
  Revenue: row => row.income,
};

export function serveExports(server: Server) {
  const { app } = server;

  /** One property, or those of a portfolio with "|" between them. */
  function serveOfProperties(action: string, title: string, columns: Columns, rows: (residents: Sql) => Iterable<Row[]>) {
    app.get(`${actions}/${action}/:properties`, c => {
      // The set drops repeated ids, so "5|5" is one property and its file still bears the
      // property's name.
      const ids = new Set(c.req.param('properties').split('|'));
      // All ids are checked before anything is sent, so one property outside the caller's care
      // refuses the whole file.
      const properties = [...ids].map(id => propertyInCare(server.callerOf(c), id));
      const name = [title, ...(properties.length === 1 ? [properties[0]!.name] : []), dayOf()].join(' ');
      // The condition is built from the ids of the records that were found, not from the text in
      // the path.
      return sendCsv(c, name, columns, rows(sql`property_id IN ${properties.map(({ id }) => id)}`));
    });
  }
  serveOfProperties('export_students', 'residents', residentColumns, where => residents(server, where));
  serveOfProperties('export_students2', 'registrations', registrationColumns, where => residents(server, where));
  serveOfProperties('export_cyclical_welfare', 'welfare responses', answerColumns, where => answers(server, where));

  // Ids without a record add no line and cause no error.
  app.get(`${adminActions}/export_students/:ids`, c =>
    sendCsv(c, `residents ${dayOf()}`, residentColumns, residents(server, sql`id IN ${idsIn(c.req.param('ids'))}`)),
  );

  app.get('/custom/corvanta/corvantaproperty/export_property_data', c => {
    const { properties } = employeeOf(server.callerOf(c));
    const [from, to] = [dayIn(c, 'startDate'), dayIn(c, 'endDate')];
    // Both days are texts with the year first, so comparing them as texts compares them in time.
    // Equal days pass and give a file of one day.
    if (to < from) throw new Problem(400, 'The end date must not be before the start date.');
    return sendCsv(c, `property event data ${from} to ${to}`, eventColumns, events(server, properties, from, to));
  });
}

/**
 * Residents hold only the id of their member, so the sort key is fetched by a subquery. The id
 * comes last to keep residents of the same name in a fixed order.
 */
function residents(server: Server, where: Sql) {
  const name = alphabetic(sql`concat_ws(' ', lastname, firstname)`);
  const ofMember = sql`(SELECT ${name} FROM ${tableOf('Core.Member')} member WHERE member.id = member_id) COLLATE NOCASE`;
  return inBatches(server, 'Corvanta.Student', sql`${where} ORDER BY ${ofMember}, id`, 'member_id|property|university|guardians');
}

/**
 * The condition speaks of columns of the resident, so it first selects residents, and their ids
 * then select the answers.
 */
const answers = (server: Server, where: Sql) =>
  inBatches(
    server,
    'Corvanta.CyclicalWelfareResponse',
    sql`student_id IN ${idsOf('Corvanta.Student', where)} ORDER BY created DESC, id DESC`,
    'student',
  );

/** Only the ids are held for the whole file. A record that is deleted meanwhile is left out. */
function* inBatches(server: Server, name: EntityName, which: Sql, expand: string) {
  const ids = server.database.column(sql`SELECT id FROM ${tableOf(name)} WHERE ${which}`);
  const first = server.records(name).batch(ids, new URLSearchParams({ expand }));
  // The generator pauses at each yield, so the next batch is loaded only when the reader asks for
  // more. It ends when a batch offers no next one.
  for (let batch: Batch | undefined = first; batch; batch = batch.next?.()) yield batch.rows;
}

/** An event that several properties share has a line for each. */
function* events({ database }: Server, properties: readonly number[], from: string, to: string) {
  const named = sql`SELECT id, name FROM ${tableOf('Corvanta.Property')} WHERE id IN ${properties} ORDER BY name`;
  for (const { id, name } of database.all(named)) {
    // date() cuts off the time, and BETWEEN includes both ends. Without the cut, an event at 20:00
    // on the last day would sort after that day and be missing.
    const held = reportedEvents(database, id, sql`date(start) BETWEEN ${from} AND ${to}`);
    yield held.map(event => ({ ...event, property: name }));
  }
}

function dayIn(c: Context, name: string) {
  const moment = momentOf(c.req.query(name));
  if (!moment) throw new Problem(400, 'Please choose a start date and an end date.');
  return dayOf(moment);
}
