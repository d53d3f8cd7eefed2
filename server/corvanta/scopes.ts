import { entityOf, relationOf, timestampOf, type Entity, type EntityName } from '../../src/lib/entity';
import type { ServerFeature } from '../feature';
import type { Person } from '../person';
import { idsIn, pointsAt } from '../records';
import { allOf, always, anyOf, column, never, sql, tableOf, type Sql } from '../sql';
import { holdsPlace, idsOf, isPublishedEvent, isPublishedPost, isRecent } from './conditions';
import { isEmployee, type Resident } from './person';

export const scopes: ServerFeature['scopes'] = {
  corporate: person => (person.corporateManager ? always : undefined),
  employee: person => (isEmployee(person) ? always : undefined),
  resident: person => person.resident && always,
  library: person => (isEmployee(person) ? sql`is_library = 1` : undefined),

  /** What stands at the properties that the person looks after. */
  propertyStaff: (person, entity) => (isEmployee(person) ? lookedAfter(person, entity) : undefined),

  /** What the person may call their own among events and posts: they made it, and it is aimed at one of their properties, or at none yet. */
  author: (person, { name }) => (person.corporateManager ? always : person.staff ? madeBy(person, name) : undefined),

  ownProperty: ({ resident }, entity) => resident && standsAt(entity, [resident.property]),
  ofResident: ({ resident }) => resident && sql`student_id = ${resident.id}`,
  audience: ({ resident }, { name }) => resident && publishedTo(resident, name),
  fellowAttendee: ({ resident }, { name }) => resident && guestsOf(publishedTo(resident, 'Corvanta.Event'), name),

  /**
   * Looks after a house at which an event is offered, and lets its guests in. Who lives elsewhere is named only in the list of that event's
   * guests: in others they would pass for residents of the person's own houses, and a save could tie somebody to a house that is only named.
   */
  host({ staff, properties }, { name }, { request, parameters }) {
    if (!staff) return;
    const isHeldHere = pointsAt('Corvanta.Event', 'propertys', properties);
    if (name === 'Corvanta.StudentEvent') return guestsOf(isHeldHere, name);
    if (request?.req.method !== 'GET' || request.req.path !== entityOf('Corvanta.Student').urls.front) return;
    const asked = idsIn(parameters.get('CorvantaStudent_event_id') ?? '');
    return asked.length ? guestsOf(allOf([isHeldHere, sql`id IN ${asked}`]), name) : undefined;
  },
};

export const publicScopes: ServerFeature['publicScopes'] = {
  /** Does not work for the firm. Staff are left out, because their screens offer every place that they are shown. */
  outsider(entity, { person }) {
    if (isEmployee(person)) return;
    return 'archived' in entity.fields ? sql`archived IS NOT 1` : always;
  },

  /** Has no role, signed in or not. */
  visitor({ name }, { person }) {
    if (isEmployee(person) || person?.resident) return;
    const isAt = (properties: Sql) => pointsAt('Corvanta.Event', 'propertys', idsOf('Corvanta.Property', properties));
    // Of an archived property they are not told, and would be invited to no place at all.
    const isOpen = anyOf([isAt(sql`archived IS NOT 1`), sql`NOT ${isAt(sql`archived = 1`)}`]);
    return ofEvents(name, allOf([isPublishedEvent(), anyOf([allOf([isRecent(), isOpen]), sql`shared_on_website = 1`])]));
  },
};

export const audiences: ServerFeature['audiences'] = {
  residents: person => Boolean(person.resident),
  staff: isEmployee,
  corporate: person => Boolean(person.corporateManager),
};

/** The relations that lead towards a record's properties, where it is not the first of the usual ones. */
const waysToProperties: { [Name in EntityName]?: readonly string[] } = {
  'Corvanta.Event': ['propertys'],
  'Corvanta.Post': ['propertys', 'students'],
  'Corvanta.EventSharePostImage': ['event_id'],
  'Corvanta.Guardian': ['students'],
  'Corvanta.Polygon': ['sub_region_id'],
  'Corvanta.Coordinate': ['polygon_id'],
};
const usualWays = ['property_id', 'propertys', 'student_id'];

function standsAt(entity: Entity, properties: Sql | readonly number[]): Sql {
  if (entity.name === 'Corvanta.Property') return sql`id IN ${properties}`;
  const ways = waysToProperties[entity.name] ?? usualWays.filter(key => key in entity.fields).slice(0, 1);
  return anyOf(
    ways.map(key => {
      const { to } = relationOf(entity, key)!.field;
      return pointsAt(entity.name, key, to === 'Corvanta.Property' ? properties : idsOf(to, standsAt(entityOf(to), properties)));
    }),
  );
}

function lookedAfter(person: Person, entity: Entity): Sql {
  if (entity.name === 'Core.Member') return membersLookedAfter(person);
  if (entity.name === 'Core.User') return sql`member_id IN ${idsOf('Core.Member', membersLookedAfter(person))}`;
  if (person.corporateManager) return always;
  if (entity.name === 'Corvanta.Portfolio') return sql`id IN ${person.portfolios}`;

  const atProperties = standsAt(entity, person.properties);
  if (entity.name === 'Corvanta.TeamMember') return anyOf([atProperties, sql`portfolio_id IN ${person.portfolios}`]);
  // A guardian is written down first and given their residents afterwards.
  if (entity.name === 'Corvanta.Guardian') return anyOf([atProperties, withoutResidentsAt(person.properties)]);
  return atProperties;
}

const withoutResidentsAt = (properties: readonly number[]) =>
  allOf([
    pointsAt('Corvanta.Guardian', 'propertys', properties),
    sql`NOT ${pointsAt('Corvanta.Guardian', 'students', idsOf('Corvanta.Student', always))}`,
  ]);

function membersLookedAfter(person: Person) {
  const colleagues = ['Corvanta.PelbrookStaff', 'Corvanta.PropertyManager', 'Corvanta.CorporateManager'] as const;
  const kinds = ['Corvanta.Student', 'Corvanta.TeamMember', ...(person.corporateManager ? colleagues : [])] as const;
  return anyOf(kinds.map(kind => sql`id IN (SELECT member_id FROM ${tableOf(kind)} WHERE ${lookedAfter(person, entityOf(kind))})`));
}

function madeBy(person: Person, name: EntityName): Sql {
  // A photo that is taken out of its event has none for a moment, before it is deleted.
  if (name === 'Corvanta.EventSharePostImage') return anyOf([sql`event_id IS NULL`, ofEvents(name, madeBy(person, 'Corvanta.Event'))]);
  const isAimedAt = (properties: Sql | readonly number[]) => standsAt(entityOf(name), properties);
  const staysHere = sql`NOT ${isAimedAt(idsOf('Corvanta.Property', sql`id NOT IN ${person.properties}`))}`;
  const isOwn = sql`pelbrook_staff_id = ${person.staff}`;
  const isUnsigned = sql`coalesce(pelbrook_staff_id, property_manager_id, team_member_id) IS NULL`;
  return allOf([
    sql`corporate_manager_id IS NULL`,
    name === 'Corvanta.Post' ? anyOf([isOwn, isUnsigned]) : isOwn,
    // Head office may have added other properties, and one may have gone to a colleague: for the rest it is still theirs to change.
    anyOf([staysHere, isAimedAt(person.properties)]),
  ]);
}

export function publishedTo({ id, property, portfolio }: Resident, name: EntityName): Sql {
  if (name === 'Corvanta.Post') {
    return allOf([
      isPublishedPost(),
      anyOf([pointsAt(name, 'propertys', [property]), pointsAt(name, 'students', [id]), remindsOfTicket(id)]),
    ]);
  }
  const concernsThem = anyOf([
    pointsAt('Corvanta.Event', 'propertys', [property]),
    // A booking outlasts a move to another property.
    pointsAt('Corvanta.Event', 'students', [id]),
    sql`shared_on_mobile_app = 1 AND "end" <= ${timestampOf()} AND ${pointsAt('Corvanta.Event', 'portfolios', [portfolio])}`,
  ]);
  return ofEvents(name, allOf([isPublishedEvent(), concernsThem]));
}

/** An event's reminder names houses, other than messages about it. Who holds a ticket may live elsewhere: they or the event have moved since. */
const remindsOfTicket = (resident: number) =>
  allOf([
    sql`event_id IN (SELECT event_id FROM ${tableOf('Corvanta.StudentEvent')} WHERE student_id = ${resident} AND ${holdsPlace})`,
    pointsAt('Corvanta.Post', 'propertys', idsOf('Corvanta.Property', always)),
  ]);

/** The fields by which a resident names other records. */
const namedByResidents: { [Name in EntityName]?: string } = { 'Core.Member': 'member_id', 'Corvanta.Property': 'property_id' };

/** Who holds a place at one of these events, as a condition on the table of bookings, of residents, or of what residents name. */
function guestsOf(events: Sql, name: EntityName): Sql {
  const bookings = sql`${holdsPlace} AND event_id IN ${idsOf('Corvanta.Event', events)}`;
  if (name === 'Corvanta.StudentEvent') return bookings;
  const residents = sql`id IN (SELECT student_id FROM ${tableOf('Corvanta.StudentEvent')} WHERE ${bookings})`;
  if (name === 'Corvanta.Student') return residents;
  const key = namedByResidents[name];
  return key ? sql`id IN (SELECT ${column(key)} FROM ${tableOf('Corvanta.Student')} WHERE ${residents})` : never;
}

/** A condition on events as one on the table of events, or on that of their photos. */
const ofEvents = (name: EntityName, events: Sql) =>
  name === 'Corvanta.Event' ? events : sql`event_id IN ${idsOf('Corvanta.Event', events)}`;
