import { isGoing, type TicketStatus } from '../../../../src/corvanta/values';
import { timestampOf } from '../../../../src/lib/entity';
import type { Row } from '../../../database';
import { Years } from '../../../testing/years';
import { day, minutesAgo } from '../../seed/clock';
import { addressOf, logins } from '../small-firm';

export const [office, administrator] = [logins.corporate, logins.administrator];
export const roles = ['PelbrookStaff', 'TeamMember', 'CorporateManager', 'Administator'] as const;
export type Role = (typeof roles)[number];

/** A record, as it was last sent. */
export interface Known extends Row {
  id: number;
}
export interface KnownResident extends Known {
  /** The kinds that are open against them, the newest last. */
  alerts: Set<string>;
  /** They have called for help, and nobody has closed that or asked them again. */
  hasCalled: boolean;
  /** How often they were reminded of an event. */
  reminders: number;
}
/** Somebody whom the firm has to do with, with the records that they have there now. */
export interface Person extends Partial<Record<Role, Known>> {
  name: string;
  email: string;
  hasPassword: boolean;
  isOff: boolean;
  /** They were switched off, and have not used the invitation to their next lease. */
  isInvitedBack?: boolean;
  Student?: KnownResident;
}

/** What somebody has at an event: places, one in its waiting list, or what they had there. */
export interface Booking {
  /** Missing once they were deleted. */
  person?: Person;
  status: TicketStatus;
  count: number;
  paid: number;
  /** Where they lived then. */
  house: number;
}
export interface Gathering extends Known {
  /** Their record as staff. Missing where head office has announced it. */
  author?: Known;
  bookings: Booking[];
  /** Those who live where it is held have been told that it begins within a day. */
  isReminded?: boolean;
}

export const rolesOf = (person: Person) => (['Student', ...roles] as const).filter(kind => person[kind]);
export const hasLease = ({ Student }: Person) => !!Student && day(0) <= Student.lease_end;
export const belongsHere = (person: Person) => hasLease(person) || roles.some(role => person[role]);
export const canSignIn = (person: Person) => person.hasPassword && !person.isOff && belongsHere(person);
/** Whoever lives here has it, also if they work here. */
export const hasResidentsApp = (person: Person) => canSignIn(person) && hasLease(person);
export const hasBegun = ({ start }: Gathering) => start <= timestampOf();

/** What is known of a firm. The files beside this one tell what its people do, by subject. */
export class Firm extends Years {
  readonly people = ['ada', 'bo', 'cleo', 'dan', 'eve', 'finn', 'gus', 'hana', 'ivo', 'jo'].map((name): Person => {
    return { name, email: `${name}@example.com`, hasPassword: false, isOff: false };
  });
  readonly events: Gathering[] = [];
  readonly notices: Known[] = [];
  readonly houses = this.server.records('Corvanta.Property').list() as Known[];
  readonly portfolios = this.server.records('Corvanta.Portfolio').list() as Known[];
  readonly logins = () => this.server.database.column<string>('SELECT email FROM plugin_core_users WHERE active = 1 ORDER BY email');
  readonly otherLogins = this.logins();

  /** In the order of the lists that the server sends. */
  having = (kind: 'Student' | Role) => this.people.filter(person => person[kind]).sort((one, other) => one[kind]!.id - other[kind]!.id);
  residents = () => this.having('Student').map(({ Student }) => Student!);
  livingAt = (houses: readonly number[]) => this.having('Student').filter(({ Student }) => houses.includes(Student!.property_id));
  /** Those that somebody looks after. */
  housesOf({ PelbrookStaff, CorporateManager, Administator }: Person): number[] {
    const ofPortfolios = this.portfolios.filter(({ pelbrook_staff_id }) => pelbrook_staff_id === PelbrookStaff?.id).map(({ id }) => id);
    const isTheirs = ({ id, portfolio_id }: Known) => PelbrookStaff!.manage_propertys.includes(id) || ofPortfolios.includes(portfolio_id);
    const houses = CorporateManager || Administator ? this.houses : PelbrookStaff ? this.houses.filter(isTheirs) : [];
    return houses.map(({ id }) => id);
  }

  resident = () => this.pick(this.having('Student'));
  residentWithApp = () => this.pick(this.people.filter(hasResidentsApp));
  colleague = () => this.pick(this.having('PelbrookStaff'));
  house = () => this.pick(this.houses);
  someHouses = () => this.some(this.houses).map(({ id }) => id);
  event = () => this.pick(this.events.slice(-5));
  comingEvent = () => this.pick(this.events.filter(event => !hasBegun(event)));

  get(address: string) {
    return this.ask(office, 'GET', address);
  }
  /** What is sent is known from then on. */
  async save(kind: string, known: Known, values: Row, email = office) {
    await this.ask(email, 'PUT', addressOf(kind, known.id), { id: known.id, ...values });
    Object.assign(known, values);
  }

  /** By less than a day at once: the server passes over nothing that is due on one of them. */
  override pass(days: number) {
    for (let times = this.below(4 * days) + 1; times; times--) {
      super.pass(0.5);
      const isTomorrow = (event: Gathering) => !hasBegun(event) && event.start <= minutesAgo(-24 * 60);
      for (const event of this.events.filter(event => event.is_published && !event.isReminded && isTomorrow(event))) {
        event.isReminded = true;
        const goers = event.bookings.flatMap(({ person, status }) => (isGoing(status) && person?.Student ? person : []));
        for (const { Student } of new Set([...this.livingAt(event.propertys), ...goers])) Student!.reminders++;
      }
    }
  }
}
