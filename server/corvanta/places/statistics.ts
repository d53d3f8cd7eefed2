/*
 * Works out the figures shown with a property: residents, events, attendance, revenue and posts.
 * Events and posts are read once for each property and then summed in memory over four ranges,
 * while residents are counted in a single query.
 */
import type { ByRange, PropertyStats } from '../../../src/corvanta/values';
import { dayOf, timestampOf } from '../../../src/lib/entity';
import type { Database, Row } from '../../database';
import type { Caller } from '../../records';
import { sql, tableOf } from '../../sql';
import { pointsAt } from '../../records';
import { daysAgo, isPublishedPost, isUnder18 } from '../conditions';
import { reportedEvents } from '../events/reports';

export function addStatistics(properties: Row[], { database }: Caller) {
  for (const property of properties) property._property_stats = statisticsOf(database, property.id);
}

function statisticsOf(database: Database, property: number): PropertyStats {
  const events = reportedEvents(database, property, sql`start <= ${timestampOf()}`);
  // A price of null counts as free, just like 0.
  const [free, paid] = [events.filter(event => !event.ticket_price), events.filter(event => event.ticket_price)];
  // A reminder may have been written weeks before it went out.
  const posts = database.all(sql`
    SELECT type, coalesce(CASE WHEN is_scheduled = 1 THEN schedule_date END, created) AS start FROM ${tableOf('Corvanta.Post')}
    WHERE ${isPublishedPost()} AND ${pointsAt('Corvanta.Post', 'propertys', [property])}`);
  const postsOf = (kind: string) => byRange(posts.filter(({ type }) => type === kind));
  const counted = (some: Row[]) => ({ event_count: byRange(some), attendance_count: byRange(some, ({ tickets }) => tickets) });
  return {
    resident_counts: residentsOf(database, property),
    free: counted(free),
    paid: counted(paid),
    revenue: byRange(events, event => event.income),
    posts: { ad: postsOf('ad'), notice: postsOf('notice'), alert: postsOf('alert') },
  };
}

function residentsOf(database: Database, property: number) {
  // Both ends are included, so a lease that ends today is still running. Without lease dates a
  // resident falls into neither contract figure.
  const inContract = sql`${dayOf()} BETWEEN lease_start AND lease_end`;
  // IS NOT 1 also catches an active that is null, which a plain comparison would leave out. The
  // left join keeps residents whose member record is absent in the total.
  return database.get(sql`
    SELECT count(*) AS total,
      count(*) FILTER (WHERE active = 1) AS active,
      count(*) FILTER (WHERE ${isUnder18()}) AS under_18,
      count(*) FILTER (WHERE ${inContract} AND active IS NOT 1) AS contract_active_but_inactive,
      count(*) FILTER (WHERE ${inContract}) AS contract_active,
      count(*) FILTER (WHERE lease_end < ${dayOf()}) AS contract_ended
    FROM ${tableOf('Corvanta.Student')} LEFT JOIN ${tableOf('Core.Member')} member ON member.id = member_id
    WHERE property_id = ${property}`) as PropertyStats['resident_counts']; // The columns are named after it.
}

function byRange(rows: readonly Row[], amountOf: (row: Row) => number = () => 1): ByRange {
  // The ranges overlap: something from 3 days ago counts in all four. There is no upper limit
  // here, so the query for events has to leave out those still to come.
  const since = (day: string) => {
    const sum = rows.filter(row => row.start >= day).reduce((total, row) => total + amountOf(row), 0);
    // Rounds to cents, since 3 tickets at 1.1 would otherwise add up to 3.3000000000000003.
    return Math.round(sum * 100) / 100;
  };
  return { week: since(daysAgo(7)), month: since(daysAgo(30)), year: since(daysAgo(365)), all: since('') };
}
