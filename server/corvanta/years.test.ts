import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { isAlert, statusAfter, type PropertyStats, type Resident } from '../../src/corvanta/values';
import { entityOf, timestampOf, type EntityName } from '../../src/lib/entity';
import type { Row } from '../database';
import { asRecord, pairsOf, storedEntities } from '../records';
import { seedPassword, testServer } from '../testing';
import { at, day } from './seed/clock';
import { addressOf, logins, smallFirm } from './testing/small-firm';

// SEEDS=1000 lives through more; SEED=77 SEEDS=1 lives through one of them again.
const [firstSeed, seeds] = [Number(process.env.SEED ?? 1), Number(process.env.SEEDS ?? 3)];
const [office, residents, events] = [logins.corporate, '/custom/corvanta/corvantastudent', '/custom/corvanta/corvantaevent'];

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterAll(() => void vi.useRealTimers());

test(`a firm knows what is so in each week of ${seeds} times two years`, { timeout: 0 }, async () => {
  for (let seed = firstSeed; seed < firstSeed + seeds; seed++) {
    const firm = new Firm(seed * 104_729);
    const told = ['the list of a semester is imported', 'a resident comes to work here', 'an event is announced'];
    try {
      for (const step of told) await steps[step]!(firm, firm.draw());
      for (let week = 0; week < 104; week++) {
        const [step, take] = firm.pick(Object.entries(steps));
        told.push(`${day(0)} ${step}`);
        await take(firm, firm.draw());
        firm.pass();
        for (const [truth, sides] of Object.entries(truths)) {
          const [found, known] = await sides(firm);
          expect(found, truth).toEqual(known);
        }
      }
    } catch (problem) {
      throw new Error(`To see it again: SEED=${seed} SEEDS=1\n${told.slice(-12).join('\n')}`, { cause: problem });
    } finally {
      firm.server.close();
    }
  }
});

/** A person and an event as the ledger knows them. The ids of their records stand under the names of these. */
const roles = ['PelbrookStaff', 'TeamMember', 'CorporateManager', 'Administator'] as const;
type Kind = 'Student' | (typeof roles)[number];
type Person = { [K in Kind]?: number } & {
  name: string;
  email: string;
  house: number;
  lease: [start: string, end: string];
  houses: number[];
  hasPassword: boolean;
  isOff: boolean;
  alerts: string[];
};
type Gathering = { Event: number; start: string; price: number; isPublished: boolean; tickets: Map<Person, [count: number, paid: number]> };

const belongsHere = (person: Person) => roles.some(role => person[role]) || (!!person.Student && day(0) <= person.lease[1]);
const canSignIn = (person: Person) => person.hasPassword && !person.isOff && belongsHere(person);
const living = (people: Person[]) => people.filter(({ Student }) => Student).sort((one, other) => one.Student! - other.Student!);

/** What happens in such years, to whom it may happen. Nothing of it is refused. */
const steps: { [told: string]: (firm: Firm, drawn: ReturnType<Firm['draw']>) => unknown } = {
  'the list of a semester is imported': (firm, { house }) => firm.importList(house),
  'the next list is imported': (firm, { house }) => firm.importList(house),
  'those who were invited choose a password': firm => firm.register(),
  'others who were invited do so': firm => firm.register(),
  'a lease ends on another day': (firm, { resident, lease }) =>
    firm.save('Student', resident, { lease_start: lease[0], lease_end: lease[1] }, { lease }),
  'a resident moves to another house': (firm, { resident, house }) => firm.save('Student', resident, { property_id: house }, { house }),
  'a resident is deleted': (firm, { resident }) => firm.remove('Student', resident),
  'a resident is switched off': (firm, { resident }) => firm.turn('deactivate', resident),
  'a resident is switched on': (firm, { resident }) => firm.turn('activate', resident),
  'a resident comes to work here': (firm, { resident, some }) => firm.hire('PelbrookStaff', resident, some),
  'a resident gets another role': (firm, { resident, some }) => firm.hire(firm.pick(roles), resident, some),
  'somebody loses a role': (firm, { role }) => firm.remove(role, firm.pick(firm.people.filter(person => person[role]))),
  'somebody gets another address': (firm, { resident, email }) =>
    firm.save('Student', resident, { _member_id: { id: firm.memberOf(resident), email } }, { email }, logins.administrator),
  'staff get other houses': (firm, { colleague, some }) =>
    firm.save('PelbrookStaff', colleague, { manage_propertys: some }, { houses: some }),
  'a house goes to another portfolio': (firm, { house, portfolio }) =>
    firm.save('Property', { Property: house }, { portfolio_id: portfolio }).then(() => firm.portfolioOf.set(house, portfolio)),
  'a portfolio goes to other staff': (firm, { colleague, portfolio }) =>
    firm
      .save('Portfolio', { Portfolio: portfolio }, { pelbrook_staff_id: colleague.PelbrookStaff })
      .then(() => firm.staffOf.set(portfolio, colleague.PelbrookStaff)),
  'a house is archived': (firm, { house }) => firm.save('Property', { Property: house }, { archived: 1 }),
  'an event is announced': (firm, { start, price, house }) => firm.announce(start, price, firm.pick([[house], firm.houses])),
  'residents book': firm => firm.book(),
  'more residents book': firm => firm.book(),
  'an event gets another price': (firm, { event, price }) => firm.save('Event', event, { ticket_price: price }, { price }),
  'an event is withdrawn': (firm, { event }) => firm.save('Event', event, { is_published: 0 }, { isPublished: false }),
  'an event is published again': (firm, { event }) => firm.save('Event', event, { is_published: 1 }, { isPublished: true }),
  'an event is moved': (firm, { event, start }) =>
    event.start > timestampOf() && firm.save('Event', event, { start, end: start.replace('19', '22') }, { start }),
  'an event is deleted': (firm, { event }) => firm.cancel(event),
  'a resident gives their place back': firm => firm.leave(({ email }, event) => firm.ask(email, `${events}/leaveEvent/${event}`)),
  'staff remove a resident from an event': firm =>
    firm.leave(({ Student }, event) => firm.ask(office, `${events}/removeResidentFromEvent`, { student_id: Student, event_id: event })),
  'a resident calls for help': (firm, { resident }) =>
    canSignIn(resident) &&
    firm.save('Student', resident, statusAfter.call(), { alerts: [...new Set([...resident.alerts, 'Welfare Alert'])] }, resident.email),
  'a resident is out during curfew': (firm, { resident }) => resident.alerts.length || firm.catch(resident),
  'staff close an alert': (firm, { resident, stored }) =>
    firm.save('Student', resident, statusAfter.reset(stored(resident)), { alerts: [] }),
};

const add = ([count, paid]: number[], [more, cost]: number[]) => [count! + more!, paid! + cost!];
const booked = ({ tickets }: Gathering) => [...tickets.values()].reduce<number[]>(add, [0, 0]);

/** What is found, and what the ledger knows. */
const truths: { [told: string]: (firm: Firm) => unknown[] | Promise<unknown[]> } = {
  'whoever has a lease or a role can sign in, and nobody else': ({ people, logins, others }) => [
    logins(),
    [...others, ...people.filter(canSignIn).map(({ email }) => email)].sort(),
  ],
  'each resident is there once, with their house, their lease and their open alerts': ({ people, server }) => {
    const log = server.records('Corvanta.AuditLog').list({ sort: 'id' });
    const alertsOf = (id: number) => log.filter(({ student_id, resolved }) => student_id === id && !resolved).map(({ status }) => status);
    const rows = server.records('Corvanta.Student').list({ sort: 'id' });
    return [
      rows.map(row => [row.id, row.property_id, [row.lease_start, row.lease_end], alertsOf(row.id), isAlert(row.status) && row.status]),
      living(people).map(({ Student, house, lease, alerts }) => [Student, house, lease, alerts, alerts.at(-1) ?? false]),
    ];
  },
  async 'staff see the residents of their houses, and nobody else'(firm) {
    const { colleague } = firm.draw();
    if (!canSignIn(colleague) || colleague.CorporateManager || colleague.Administator) return [];
    const seen = await firm.ask(colleague.email, `${addressOf('Student')}?sort=id`, undefined, 'GET');
    const theirs = living(firm.people).filter(
      person =>
        person === colleague ||
        colleague.houses.includes(person.house) ||
        firm.staffOf.get(firm.portfolioOf.get(person.house)!) === colleague.PelbrookStaff,
    );
    return [seen.filter((row: Row) => row.lease_end).map((row: Row) => row.id), theirs.map(({ Student }) => Student)];
  },
  async 'tickets add up, and reports tell what was booked and paid'({ ask, events }) {
    const period = `startDate=${day(-800)}&endDate=${day(-1)}`;
    const report = String(await ask(office, `/custom/corvanta/corvantaproperty/export_property_data?${period}`, undefined, 'GET'));
    const lines = report.split('\r\n').map(line => line.split(','));
    const total = (name: string, column: number) => lines.reduce((sum, line) => sum + (line[1] === name ? Number(line.at(column)) : 0), 0);
    const rows: Row[] = await ask(office, `${addressOf('Event')}?sort=id`, undefined, 'GET');
    return [
      rows.map(({ id, name, attendee_count }) => [id, attendee_count, total(name, -3), total(name, -1)]),
      events.map(event => [event.Event, booked(event)[0], ...(event.isPublished && event.start < at(0) ? booked(event) : [0, 0])]),
    ];
  },
  async 'the statistics of all houses come to what was booked and paid'({ ask, events }) {
    const houses: Row[] = await ask(office, `${addressOf('Property')}?expand=property_stats`, undefined, 'GET');
    const total = (numberOf: (stats: PropertyStats) => number) => houses.reduce((sum, house) => sum + numberOf(house._property_stats), 0);
    const held = events.filter(({ isPublished, start }) => isPublished && start <= timestampOf()).map(booked);
    return [
      [total(({ free, paid }) => free.attendance_count.all + paid.attendance_count.all), total(({ revenue }) => revenue.all)],
      held.reduce(add, [0, 0]),
    ];
  },
  'nothing points to a record that is gone': ({ server }) => [references.flatMap(lost => server.database.column(lost)), []],
};

/** Finds each reference in the firm's records that leads nowhere. */
const references = storedEntities()
  .filter(({ featureName, name }) => featureName === 'Corvanta' || name === 'Core.Member' || name === 'Core.User')
  .flatMap(entity =>
    entity.relations.flatMap(({ key, field }) => {
      const { place, table, other } = pairsOf(entity, key);
      if (field.snapshot || field.computed || !['here', 'between'].includes(place)) return [];
      const there = `SELECT id FROM ${entityOf(field.to as EntityName).table}`;
      return `SELECT '${entity.name}.${key} ' || "${other}" FROM ${table} WHERE "${other}" NOTNULL AND "${other}" NOT IN (${there})`;
    }),
  );

class Firm {
  private readonly site = testServer();
  private readonly seeded = smallFirm(this.site.seed);
  readonly server = this.site.server;
  readonly people = ['ada', 'bo', 'cleo', 'dan', 'eve', 'finn', 'gus', 'hana', 'ivo', 'jo'].map((name): Person => {
    const person = { name, email: `${name}@example.com`, house: 0, lease: ['', ''] as Person['lease'] };
    return { ...person, houses: [], hasPassword: false, isOff: false, alerts: [] };
  });
  readonly events: Gathering[] = [];
  readonly houses = [this.seeded.near.Property, this.seeded.far.Property, this.seeded.add('Property', { name: 'Annex' })];
  readonly logins = () => this.server.database.column<string>('SELECT email FROM plugin_core_users WHERE active = 1 ORDER BY email');
  readonly others = this.logins();
  readonly portfolioOf = new Map<number, number>(
    [this.seeded.near, this.seeded.far].map(({ Property, Portfolio }) => [Property, Portfolio]),
  );
  readonly staffOf = new Map<number, number | undefined>();

  constructor(private state: number) {
    vi.setSystemTime(new Date('2026-02-01T10:00:00'));
    const { near, far } = this.seeded;
    this.server.records('Corvanta.Student').remove([near.Student, far.Student]);
    this.server.records('Corvanta.Event').remove([near.Event, far.Event]);
  }

  below(end: number) {
    this.state = (this.state * 48_271) % 2_147_483_647;
    return Math.floor((this.state / 2_147_483_647) * end);
  }
  pick<T>(from: readonly T[]) {
    return from[this.below(from.length)]!;
  }
  draw = () => ({
    resident: this.pick(living(this.people)),
    colleague: this.pick(this.people.filter(({ PelbrookStaff }) => PelbrookStaff)),
    role: this.pick(roles),
    event: this.pick(this.events.slice(-5)),
    house: this.pick(this.houses),
    some: this.houses.filter(() => this.below(2)),
    portfolio: this.pick([this.seeded.near.Portfolio, this.seeded.far.Portfolio]),
    lease: [day(-30), day(this.below(250) - 20)] as Person['lease'],
    start: at(this.below(40) + 1, '19:00'),
    price: this.pick([0, 7.5, 20]),
    email: `new${this.below(1e9)}@example.com`,
    stored: ({ Student }: Person) => asRecord(this.server.records('Corvanta.Student').get(Student)) as Resident,
  });
  pass() {
    vi.setSystemTime(Date.now() + (this.below(13 * 24) + 1) * 3_600_000);
    this.server.runScheduled();
  }

  /** Sent by this person. */
  ask = async (email: string | undefined, address: string, sent?: unknown, method = 'POST', headers = {}) => {
    this.site.as(email);
    const { status, body } = await this.site.request(method, address, sent, headers);
    if (status !== 200) throw new Error(`${email} ${method} ${address}: ${status} ${body.message}`);
    return body;
  };
  async save(kind: string, known: Row, values: Row, learnt: Row = {}, email = office) {
    await this.ask(email, addressOf(kind, known[kind]), { id: known[kind], ...values }, 'PUT');
    Object.assign(known, learnt);
  }
  memberOf = ({ Student }: Person): number => this.server.records('Corvanta.Student').get(Student).member_id;
  async hire(role: (typeof roles)[number], person: Person, houses: number[]) {
    if (person[role]) return;
    const theirs = role === 'PelbrookStaff' && { manage_propertys: houses };
    const { id } = await this.ask(logins.administrator, addressOf(role), { member_id: this.memberOf(person), ...theirs });
    Object.assign(person, { [role]: id }, theirs && { houses });
  }
  /** Whoever has nothing else to do with the firm loses their login too. */
  async remove(kind: Kind, person?: Person) {
    if (!person || this.people.filter(other => other[kind]).length < 3) return;
    const isMore = (['Student', ...roles] as const).some(other => other !== kind && person[other]);
    await this.ask(logins.administrator, addressOf(kind, person[kind]), undefined, 'DELETE', { 'x-member-delete': isMore ? '0' : '1' });
    if (kind === 'Student') for (const { tickets } of this.events) tickets.delete(person);
    Object.assign(person, { [kind]: undefined }, kind === 'Student' && { alerts: [] }, !isMore && { hasPassword: false, isOff: false });
  }
  async turn(action: 'activate' | 'deactivate', person: Person) {
    if (person.lease[0] > day(0) || person.lease[1] < day(0)) return;
    await this.ask(logins.administrator, `${residents}/${action}`, { student_id: person.Student });
    person.isOff = action === 'deactivate';
  }
  catch(person: Person) {
    this.server.records('Corvanta.Student').save({ status: 'Curfew Breach' }, person.Student);
    person.alerts = ['Curfew Breach'];
  }

  async importList(house: number) {
    const start = this.below(120) - 60;
    const lease: Person['lease'] = [day(start), day(start + 60 + this.below(300))];
    const listed = this.people.filter((_, index) => index < 2 || this.below(2));
    // Whoever lives there may stand in it with a former address.
    const addressIn = ({ Student, name, email, ...person }: Person) =>
      Student && person.house === house ? this.pick([email, `${name}@example.com`]) : email;
    const lines = listed.map(person => `${person.name},Reed,${addressIn(person)},2001-03-05,${lease}`);
    const file = ['First name,Last name,Email,Date of birth,Lease start,Lease end', ...lines, lines[0]].join('\n');
    const _file = { data: `data:text/csv;base64,${Buffer.from(file).toString('base64')}` };
    const { errors } = await this.ask(office, `${residents}/import_students`, { file: 0, _file, property_id: house });
    const found = this.server.records('Corvanta.Student').list({ expand: 'member_id' });
    // Staff see to whoever is named there. All others have at least the lease that they stand there with.
    for (const person of listed.filter((_, index) => !errors.some((error: string) => error.startsWith(`Line ${index + 2}:`)))) {
      if (!belongsHere(person) && !person.hasPassword) person.isOff = false;
      if (!person.Student || person.lease[1] < day(0)) person.lease = lease;
      else if (person.lease[1] < lease[1]) person.lease = [person.lease[0], lease[1]];
      if (!person.Student) Object.assign(person, { house, Student: found.find(row => row._member_id.email === person.email)!.id });
    }
  }

  /** By a new letter: the first may be lost, or too old by now. */
  async register() {
    for (const person of this.people.filter(person => belongsHere(person) && !person.hasPassword && !person.isOff).slice(0, 3)) {
      await this.ask(undefined, '/custom/corvanta/corvanta/resetPassword', { email: person.email });
      const link = /http\S+/.exec(this.server.outbox.list({ kind: 'mail' }).find(({ to }) => to === person.email)!.body)![0];
      const { headers } = await this.site.request('POST', link);
      const reset = Object.fromEntries(new URL(headers.get('location')!, link).searchParams);
      const password = { password: seedPassword, confirm_password: seedPassword, confirm_reset: 1 };
      await this.ask(undefined, '/feature/users/api/0', { ...reset, ...password }, 'PUT');
      person.hasPassword = true;
    }
  }

  async announce(start: string, price: number, propertys: number[]) {
    const values = { name: `Event ${this.below(1e9)}`, start, end: start.replace('19', '22'), ticket_price: price, propertys };
    const more = { ticket_count: 6, max_tickets: 3, is_published: 1, feature_image: this.seeded.feature_image };
    const { id } = await this.ask(office, addressOf('Event'), { ...values, ...more });
    this.events.push({ Event: id, start, price, isPublished: true, tickets: new Map() });
    await this.book();
  }
  async cancel(event: Gathering) {
    if (this.events.length < 3) return;
    await this.ask(office, addressOf('Event', event.Event), undefined, 'DELETE');
    this.events.splice(this.events.indexOf(event), 1);
  }
  async book() {
    const { Event, price, tickets } = this.events.at(-1)!;
    for (const person of this.people.filter(person => person.Student && canSignIn(person) && this.below(2))) {
      const count = this.below(3) + 1;
      const order = { event_id: Event, 'order[ticket_count]': count, 'order[total]': price * count };
      const card = { 'payload[nonce]': `stand-in-accepted-${this.below(1e9)}` };
      const { success } = await this.ask(person.email, `${events}/submitPayment`, { ...order, ...card });
      if (success) tickets.set(person, [count, price * count]);
    }
  }
  /** Somebody's ticket for a coming event ends. */
  async leave(end: (person: Person, event: number) => Promise<unknown>) {
    const coming = this.events.filter(({ start, isPublished }) => isPublished && start > timestampOf());
    const tickets = coming.flatMap(event => [...event.tickets.keys()].filter(canSignIn).map(person => ({ event, person })));
    if (!tickets.length) return;
    const { event, person } = this.pick(tickets);
    await end(person, event.Event);
    event.tickets.delete(person);
  }
}
