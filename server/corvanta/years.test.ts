import { isAlert, statusAfter, type PropertyStats, type Resident } from '../../src/corvanta/values';
import { timestampOf } from '../../src/lib/entity';
import type { Row } from '../database';
import { asRecord } from '../records';
import { seedPassword } from '../testing';
import { testYears, Years } from '../testing/years';
import { at, day } from './seed/clock';
import { addressOf, logins, smallFirm } from './testing/small-firm';

const [office, administrator] = [logins.corporate, logins.administrator];
const [residents, events, reports] = ['student', 'event', 'property'].map(name => `/custom/corvanta/corvanta${name}`);
const roles = ['PelbrookStaff', 'TeamMember', 'CorporateManager', 'Administator'] as const;
type Kind = 'Student' | (typeof roles)[number];

/** A record, as it was last sent. */
interface Known extends Row {
  id: number;
}
/** Somebody whom the firm has to do with, with the records that they have there now. */
interface Person extends Partial<Record<Kind, Known>> {
  name: string;
  email: string;
  hasPassword: boolean;
  isOff: boolean;
  /** The open ones. */
  alerts: string[];
}
interface Gathering extends Known {
  tickets: Map<Person, { count: number; paid: number }>;
}

const rolesOf = (person: Person) => (['Student', ...roles] as const).filter(kind => person[kind]);
const hasLease = ({ Student }: Person) => !!Student && day(0) <= Student.lease_end;
const belongsHere = (person: Person) => hasLease(person) || roles.some(role => person[role]);
const canSignIn = (person: Person) => person.hasPassword && !person.isOff && belongsHere(person);
const hasBegun = ({ start }: Gathering) => start <= timestampOf();
const bookedFor = ({ tickets }: Gathering) => {
  const all = [...tickets.values()];
  return [all.reduce((sum, { count }) => sum + count, 0), all.reduce((sum, { paid }) => sum + paid, 0)];
};

/** What the firm must know, and what its people do. Nothing of that is refused. */
class Firm extends Years {
  readonly people = ['ada', 'bo', 'cleo', 'dan', 'eve', 'finn', 'gus', 'hana', 'ivo', 'jo'].map((name): Person => ({
    name,
    email: `${name}@example.com`,
    hasPassword: false,
    isOff: false,
    alerts: [],
  }));
  readonly events: Gathering[] = [];
  readonly houses = this.server.records('Corvanta.Property').list() as Known[];
  readonly portfolios = this.server.records('Corvanta.Portfolio').list() as Known[];
  readonly logins = () => this.server.database.column<string>('SELECT email FROM plugin_core_users WHERE active = 1 ORDER BY email');
  readonly otherLogins = this.logins();

  /** In the order of the lists that the server sends. */
  having = (kind: Kind) => this.people.filter(person => person[kind]).sort((one, other) => one[kind]!.id - other[kind]!.id);
  resident = () => this.pick(this.having('Student'));
  colleague = () => this.pick(this.having('PelbrookStaff'));
  house = () => this.pick(this.houses);
  event = () => this.pick(this.events.slice(-5));
  evening = () => at(this.below(120) + 1, '19:00');
  price = () => this.pick([0, 7.5, 20]);

  get(address: string) {
    return this.ask(office, 'GET', address);
  }
  /** What is sent is known from then on. */
  async save(kind: string, known: Known, values: Row, email = office) {
    await this.ask(email, 'PUT', addressOf(kind, known.id), { id: known.id, ...values });
    Object.assign(known, values);
  }

  async importList() {
    const property_id = this.house().id;
    const start = this.below(120) - 60;
    const lease = { lease_start: day(start), lease_end: day(start + 60 + this.below(300)) };
    const listed = this.people.filter((_, index) => index < 2 || this.below(2));
    // Whoever lives there may stand in it with a former address.
    const addressIn = ({ Student, name, email }: Person) =>
      Student?.property_id === property_id ? this.pick([email, `${name}@example.com`]) : email;
    const lines = listed.map(person => `${person.name},Reed,${addressIn(person)},2001-03-05,${lease.lease_start},${lease.lease_end}`);
    const file = ['First name,Last name,Email,Date of birth,Lease start,Lease end', ...lines, lines[0]].join('\n');
    const _file = { data: `data:text/csv;base64,${Buffer.from(file).toString('base64')}` };
    const { errors } = await this.ask(office, 'POST', `${residents}/import_students`, { file: 0, _file, property_id });

    const found = this.server.records('Corvanta.Student').list({ expand: 'member_id' });
    // Staff see to whoever is named there. All others have at least the lease that they stand there with.
    for (const person of listed.filter((_, index) => !errors.some((error: string) => error.startsWith(`Line ${index + 2}:`)))) {
      if (!belongsHere(person) && !person.hasPassword) person.isOff = false;
      person.Student ??= { id: found.find(row => row._member_id.email === person.email)!.id, property_id, ...lease };
      if (!hasLease(person)) Object.assign(person.Student, lease);
      else if (person.Student.lease_end < lease.lease_end) person.Student.lease_end = lease.lease_end;
    }
  }

  async choosePasswords() {
    const invited = this.people.filter(person => belongsHere(person) && !person.hasPassword && !person.isOff);
    await Promise.all(this.some(invited).map(person => this.choosePassword(person)));
  }
  /** By a new letter: the first may be lost, or too old by now. */
  async choosePassword(person: Person) {
    await this.ask(undefined, 'POST', '/custom/corvanta/corvanta/resetPassword', { email: person.email });
    const link = /http\S+/.exec(this.server.outbox.list({ kind: 'mail' }).find(({ to }) => to === person.email)!.body)![0];
    const { headers } = await this.site.request('POST', link);
    const reset = Object.fromEntries(new URL(headers.get('location')!, link).searchParams);
    const password = { password: seedPassword, confirm_password: seedPassword, confirm_reset: 1 };
    await this.ask(undefined, 'PUT', '/feature/users/api/0', { ...reset, ...password });
    person.hasPassword = true;
  }

  memberOf = ({ Student }: Person): number => this.server.records('Corvanta.Student').get(Student!.id).member_id;
  async changeAddress(person: Person) {
    const email = `${this.word()}@example.com`;
    await this.save('Student', person.Student!, { _member_id: { id: this.memberOf(person), email } }, administrator);
    person.email = email;
  }
  async hire(person: Person, role: (typeof roles)[number]) {
    if (person[role]) return;
    const values = role === 'PelbrookStaff' ? { manage_propertys: this.some(this.houses).map(({ id }) => id) } : {};
    const { id } = await this.ask(administrator, 'POST', addressOf(role), { member_id: this.memberOf(person), ...values });
    person[role] = { id, ...values };
  }
  /** Whoever has nothing else to do with the firm loses their login too. */
  async remove(person: Person, kind: Kind) {
    const isLast = rolesOf(person).length === 1;
    await this.ask(administrator, 'DELETE', addressOf(kind, person[kind]!.id), undefined, { 'x-member-delete': isLast ? '1' : '0' });
    person[kind] = undefined;
    if (isLast) Object.assign(person, { hasPassword: false, isOff: false });
    if (kind !== 'Student') return;
    person.alerts = [];
    for (const event of this.events) if (!hasBegun(event)) event.tickets.delete(person);
  }
  async turn(action: 'activate' | 'deactivate') {
    const person = this.pick(this.having('Student').filter(person => hasLease(person) && person.Student!.lease_start <= day(0)));
    await this.ask(administrator, 'POST', `${residents}/${action}`, { student_id: person.Student!.id });
    person.isOff = action === 'deactivate';
  }

  async callForHelp() {
    const person = this.pick(this.having('Student').filter(canSignIn));
    await this.save('Student', person.Student!, statusAfter.call(), person.email);
    if (!person.alerts.includes('Welfare Alert')) person.alerts.push('Welfare Alert');
  }
  stayOut() {
    const person = this.pick(this.having('Student').filter(({ alerts }) => !alerts.length));
    this.server.records('Corvanta.Student').save({ status: 'Curfew Breach' }, person.Student!.id);
    person.alerts = ['Curfew Breach'];
  }
  async closeAlert(person: Person) {
    const shown = asRecord(this.server.records('Corvanta.Student').get(person.Student!.id)) as Resident;
    await this.save('Student', person.Student!, statusAfter.reset(shown));
    person.alerts = [];
  }

  async announce() {
    const [start, propertys] = [this.evening(), this.pick([[this.house()], this.houses]).map(({ id }) => id)];
    const values = { name: this.word(), start, end: start.replace('19', '22'), ticket_price: this.price(), is_published: 1, propertys };
    const feature_image = this.server.records('Core.Image').first()!.id;
    const { id } = await this.ask(office, 'POST', addressOf('Event'), { ...values, ticket_count: 6, max_tickets: 3, feature_image });
    this.events.push({ id, ...values, tickets: new Map() });
    await this.book();
  }
  async book() {
    const { id, ticket_price, tickets } = this.events.at(-1)!;
    for (const person of this.some(this.having('Student').filter(canSignIn))) {
      const count = this.below(3) + 1;
      const paid = ticket_price * count;
      const order = {
        event_id: id,
        'order[ticket_count]': count,
        'order[total]': paid,
        'payload[nonce]': `stand-in-accepted-${this.word()}`,
      };
      const { success } = await this.ask(person.email, 'POST', `${events}/submitPayment`, order);
      if (success) tickets.set(person, { count, paid });
    }
  }
  async cancel(event: Gathering) {
    await this.ask(office, 'DELETE', addressOf('Event', event.id));
    this.events.splice(this.events.indexOf(event), 1);
  }
  /** Somebody who has a ticket for a coming event, and can sign in. */
  guest() {
    const coming = this.events.filter(event => event.is_published && !hasBegun(event));
    return this.pick(coming.flatMap(event => [...event.tickets.keys()].filter(canSignIn).map(person => ({ event, person }))));
  }
}

testYears('a firm lives through two years', {
  Ledger: Firm,
  seed: 'core',
  fill({ seed, server }) {
    const { near, far, add } = smallFirm(seed);
    add('Property', { name: 'Annex' });
    server.records('Corvanta.Student').remove([near.Student, far.Student]);
    server.records('Corvanta.Event').remove([near.Event, far.Event]);
  },
  first: ['the list of a semester is imported', 'a resident comes to work here', 'an event is announced'],
  rounds: 104,
  stepsEach: 3,
  days: 7,

  steps: {
    'the list of a semester is imported': firm => firm.importList(),
    'the next list is imported': firm => firm.importList(),
    'those who were invited choose a password': firm => firm.choosePasswords(),
    'others who were invited do so': firm => firm.choosePasswords(),
    'a lease ends on another day': firm =>
      firm.save('Student', firm.resident().Student!, { lease_start: day(-30), lease_end: day(firm.below(250) - 20) }),
    'a resident moves to another house': firm => firm.save('Student', firm.resident().Student!, { property_id: firm.house().id }),
    'a resident is deleted': firm => firm.having('Student').length > 2 && firm.remove(firm.resident(), 'Student'),
    'a resident is switched off': firm => firm.turn('deactivate'),
    'a resident is switched on': firm => firm.turn('activate'),
    'a resident gets another address': firm => firm.changeAddress(firm.resident()),
    'a resident comes to work here': firm => firm.hire(firm.resident(), 'PelbrookStaff'),
    'a resident gets another role': firm => firm.hire(firm.resident(), firm.pick(roles)),
    async 'somebody loses a role'(firm) {
      const role = firm.pick(roles);
      await firm.remove(firm.pick(firm.having(role)), role);
    },
    'staff get other houses': firm =>
      firm.save('PelbrookStaff', firm.colleague().PelbrookStaff!, { manage_propertys: firm.some(firm.houses).map(({ id }) => id) }),
    'a house goes to another portfolio': firm => firm.save('Property', firm.house(), { portfolio_id: firm.pick(firm.portfolios).id }),
    'a portfolio goes to other staff': firm =>
      firm.save('Portfolio', firm.pick(firm.portfolios), { pelbrook_staff_id: firm.colleague().PelbrookStaff!.id }),
    'a house is archived': firm => firm.save('Property', firm.house(), { archived: 1 }),
    'a resident calls for help': firm => firm.callForHelp(),
    'a resident is out during curfew': firm => firm.stayOut(),
    'staff close an alert': firm => firm.closeAlert(firm.resident()),
    'an event is announced': firm => firm.announce(),
    'residents book': firm => firm.book(),
    'more residents book': firm => firm.book(),
    'an event gets another price': firm => firm.save('Event', firm.event(), { ticket_price: firm.price() }),
    'an event is withdrawn': firm => firm.save('Event', firm.event(), { is_published: 0 }),
    'an event is published again': firm => firm.save('Event', firm.event(), { is_published: 1 }),
    async 'an event is moved'(firm) {
      const [event, start] = [firm.pick(firm.events.filter(event => !hasBegun(event))), firm.evening()];
      await firm.save('Event', event, { start, end: start.replace('19', '22') });
    },
    'an event is deleted': firm => firm.events.length > 2 && firm.cancel(firm.event()),
    async 'a resident gives their place back'(firm) {
      const { event, person } = firm.guest();
      await firm.ask(person.email, 'POST', `${events}/leaveEvent/${event.id}`);
      event.tickets.delete(person);
    },
    async 'staff remove a resident from an event'(firm) {
      const { event, person } = firm.guest();
      await firm.ask(office, 'POST', `${events}/removeResidentFromEvent`, { student_id: person.Student!.id, event_id: event.id });
      event.tickets.delete(person);
    },
  },

  truths: {
    'whoever has a lease or a role can sign in, and nobody else': firm => [
      firm.logins(),
      [...firm.otherLogins, ...firm.people.filter(canSignIn).map(({ email }) => email)].sort(),
    ],
    'each resident is there once, with their house and their lease'(firm) {
      const shown = (row: Row) => [row.id, row.property_id, row.lease_start, row.lease_end];
      return [
        firm.server.records('Corvanta.Student').list({ sort: 'id' }).map(shown),
        firm.having('Student').map(({ Student }) => shown(Student!)),
      ];
    },
    'a call for help is open until staff close it'(firm) {
      const open = firm.server
        .records('Corvanta.AuditLog')
        .list({ sort: 'id' })
        .filter(({ resolved }) => !resolved);
      const alertsOf = (id: number) => [...new Set(open.flatMap(({ student_id, status }) => (student_id === id ? status : [])))];
      const rows = firm.server.records('Corvanta.Student').list({ sort: 'id' });
      return [
        rows.map(({ id, status }) => [alertsOf(id), isAlert(status) && status]),
        firm.having('Student').map(({ alerts }) => [alerts, alerts.at(-1) ?? false]),
      ];
    },
    async 'staff see the residents of their houses, and nobody else'(firm) {
      const colleague = firm.pick(firm.having('PelbrookStaff').filter(one => canSignIn(one) && !one.CorporateManager && !one.Administator));
      const { id: staff, manage_propertys } = colleague.PelbrookStaff!;
      const portfolios = firm.portfolios.filter(({ pelbrook_staff_id }) => pelbrook_staff_id === staff).map(({ id }) => id);
      const houses = firm.houses.filter(house => manage_propertys.includes(house.id) || portfolios.includes(house.portfolio_id));
      const isTheirs = ({ Student }: Person) => houses.some(({ id }) => id === Student!.property_id);
      const seen: Row[] = await firm.ask(colleague.email, 'GET', `${addressOf('Student')}?sort=id`);
      return [
        seen.filter(({ lease_end }) => lease_end).map(({ id }) => id),
        firm.having('Student').flatMap(person => (person === colleague || isTheirs(person) ? person.Student!.id : [])),
      ];
    },
    async 'tickets add up'(firm) {
      const rows: Row[] = await firm.get(`${addressOf('Event')}?sort=id`);
      return [rows.map(({ id, attendee_count }) => [id, attendee_count]), firm.events.map(event => [event.id, bookedFor(event)[0]])];
    },
    async 'a report tells what was booked and paid for past events'(firm) {
      const report: string = await firm.get(`${reports}/export_property_data?startDate=${day(-800)}&endDate=${day(-1)}`);
      const lines = report.split('\r\n').map(line => line.split(','));
      const total = (name: string, column: number) =>
        lines.reduce((sum, line) => sum + (line[1] === name ? Number(line.at(column)) : 0), 0);
      return [
        firm.events.map(({ name }) => [total(name, -3), total(name, -1)]),
        firm.events.map(event => (event.is_published && event.start < at(0) ? bookedFor(event) : [0, 0])),
      ];
    },
    async 'the statistics of all houses come to what was booked and paid'(firm) {
      const houses: Row[] = await firm.get(`${addressOf('Property')}?expand=property_stats`);
      const sum = (numbers: number[]) => numbers.reduce((one, other) => one + other, 0);
      const total = (numberOf: (stats: PropertyStats) => number) => sum(houses.map(house => numberOf(house._property_stats)));
      const held = firm.events.filter(event => event.is_published && hasBegun(event)).map(bookedFor);
      return [
        [total(({ free, paid }) => free.attendance_count.all + paid.attendance_count.all), total(({ revenue }) => revenue.all)],
        [sum(held.map(([count]) => count!)), sum(held.map(([, paid]) => paid!))],
      ];
    },
  },
});
