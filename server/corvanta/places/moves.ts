import { timestampOf, type EntityName } from '../../../src/lib/entity';
import type { Database } from '../../database';
import { Problem } from '../../problem';
import { idsIn, pairsOf, pointsAt, updateRow, type EntityRules } from '../../records';
import { always, anyOf, column, raw, sql, tableOf, type Sql } from '../../sql';
import { idsOf } from '../conditions';
import { eventsAt } from '../events/reports';

/** A property's posts and events go with it to another portfolio. Its team, and a nameless portfolio that only stood for it, are the client's to see to. */
export const moveRules: EntityRules = {
  afterSave({ id, values, before }, { database }) {
    if (values.portfolio_id !== undefined && values.portfolio_id !== before?.portfolio_id) takeAlong(database, id, before?.portfolio_id);
  },
  beforeDelete({ id, name, portfolio_id }, { database, server }) {
    if (server.records('Corvanta.Student').count({ property_id: id })) return; // They keep the property, and say so themselves.
    refuseWhereBooked(database, id, name); // Before anybody is asked to dissolve its team for nothing.
    // Without a property no team would show them, though they could go on signing in.
    const [member] = database.column<number>(onlyAt('Corvanta.TeamMember', id));
    if (member) {
      const { member_name } = server.records('Corvanta.TeamMember').get(member);
      const wayOn = 'Please remove them from its team first.';
      throw new Problem(409, `${name} cannot be deleted while people work only there, such as ${member_name}. ${wayOn}`);
    }
    // What was only for this property would otherwise be offered throughout its portfolio.
    updateRow(database, 'Corvanta.Property', id, { portfolio_id: null });
    takeAlong(database, id, portfolio_id);
    settle(database, 'Corvanta.TeamMember', sql`portfolio_id = ${portfolio_id}`);
    withdrawEvents(database, id);
  },
};

/** Only the former portfolio makes way for the new one: who made an event or a post may have chosen others too. */
function takeAlong(database: Database, property: number, former?: number | null) {
  for (const name of ['Corvanta.Event', 'Corvanta.Post'] as const) {
    const { table, own, other } = pairsOf(name, 'portfolios');
    const concerned = sql`SELECT id FROM ${tableOf(name)} WHERE ${pointsAt(name, 'propertys', [property])}`;
    database.run(sql`DELETE FROM ${raw(table)} WHERE ${column(other)} = ${former} AND ${column(own)} IN (${concerned})`);
    database.run(sql`
      INSERT OR IGNORE INTO ${raw(table)} (${column(own)}, ${column(other)})
      SELECT record.id, place.portfolio_id FROM (${concerned}) record, (${portfoliosOf(name)}) place
      WHERE place.record = record.id`);
  }
  settle(database, 'Corvanta.Event', sql`portfolio_id IS NOT NULL AND ${pointsAt('Corvanta.Event', 'propertys', [property])}`);
}

/** An event belongs to a portfolio in which it is offered, and a team member to one in which they work. */
function settle(database: Database, name: 'Corvanta.Event' | 'Corvanta.TeamMember', where: Sql) {
  const theirs = sql`(SELECT portfolio_id FROM (${portfoliosOf(name)}) WHERE record = ${tableOf(name)}.id)`;
  database.run(sql`
    UPDATE ${tableOf(name)} SET portfolio_id = coalesce(${theirs}, portfolio_id)
    WHERE ${where} AND (portfolio_id IN ${theirs}) IS NOT TRUE`);
}

export const teamRules: EntityRules = {
  filters: {
    // A property's team is asked for by its portfolio, and some of them may belong to another one.
    portfolio_id: {
      reads: ['portfolio_id', 'propertys'],
      where: ids =>
        anyOf([
          sql`portfolio_id IN ${idsIn(ids)}`,
          pointsAt('Corvanta.TeamMember', 'propertys', idsOf('Corvanta.Property', sql`portfolio_id IN ${idsIn(ids)}`)),
        ]),
    },
  },
  /** Whoever has left their last team in a portfolio is no longer its staff's to change, and can join further teams where they work. */
  afterSave({ id, values }, { database }) {
    if (values.propertys) settle(database, 'Corvanta.TeamMember', sql`id = ${id}`);
  },
};

/** Each record of this kind with the portfolios of its properties. */
function portfoliosOf(name: EntityName) {
  const { table, own, other } = pairsOf(name, 'propertys');
  return sql`
    SELECT ${column(own)} AS record, portfolio_id FROM ${raw(table)} JOIN ${tableOf('Corvanta.Property')} property ON property.id = ${column(other)}
    WHERE portfolio_id IS NOT NULL`;
}

/** Their attendance and income would stand in no report, or in that of another property which shared the event. */
function refuseWhereBooked(database: Database, property: number, name: string) {
  const event = eventsAt(database, property, always).findLast(({ bookings }) => bookings);
  if (!event) return;
  throw new Problem(
    409,
    `${name} cannot be deleted: reports would lose the bookings of its events, such as ${event.name}. Please archive it instead.`,
  );
}

/** Visitors would go on being invited to a place that is no more. */
function withdrawEvents(database: Database, property: number) {
  const where = sql`id IN (${onlyAt('Corvanta.Event', property)}) AND "end" > ${timestampOf()}`;
  database.run(sql`UPDATE ${tableOf('Corvanta.Event')} SET is_published = 0 WHERE ${where}`);
}

/** The team members who work only at this property, or the events that are offered only there. */
function onlyAt(name: 'Corvanta.Event' | 'Corvanta.TeamMember', property: number) {
  const { table, own, other } = pairsOf(name, 'propertys');
  return sql`SELECT ${column(own)} FROM ${raw(table)} GROUP BY ${column(own)} HAVING count(*) = 1 AND max(${column(other)}) = ${property}`;
}
