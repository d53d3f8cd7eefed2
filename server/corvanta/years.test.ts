/*
 * Sets up one long random run in which the same changes reach the server and a ledger of plain
 * objects, the `Firm`. `fill` brings both to the same start, `first` names the steps to begin
 * with, and `steps` holds the pool of changes. After that the `truths` compare the two: each
 * returns a pair, with what the server stores or answers first and what the ledger expects second.
 * Order within a pair matters, so both sides have to list their records alike.
 */
import { isGoing, type PropertyStats } from '../../src/corvanta/values';
import type { Row } from '../database';
import { testYears } from '../testing/years';
import { at, day, minutesAgo } from './seed/clock';
import { canSignIn, Firm, hasBegun, roles, type Gathering } from './testing/firm';
import * as events from './testing/firm/events';
import * as houses from './testing/firm/houses';
import * as people from './testing/firm/people';
import * as welfare from './testing/firm/welfare';
import { addressOf, smallFirm } from './testing/small-firm';

const reports = '/custom/corvanta/corvantaproperty';

// 52 rounds of 14 days make 728 days, just short of two years. With 4 steps in each round that
// comes to 208 steps, and `first` names as many steps as one round takes.
testYears('a firm lives through two years', {
  Ledger: Firm,
  seed: 'core',
  // Server and ledger must agree before the first step. So the residents, staff, events and posts
  // of the small firm are removed again, while its houses stay, with the Annex as one more.
  fill({ seed, server }) {
    const { near, far, add } = smallFirm(seed);
    add('Property', { name: 'Annex' });
    // The ledger begins without any.
    for (const kind of ['Student', 'TeamMember', 'Event', 'Post'] as const)
      server.records(`Corvanta.${kind}`).remove([near[kind], far[kind]]);
  },
  first: [
    'the list of a semester is imported',
    'those who were invited choose a password',
    'a resident comes to work here',
    'an event is announced',
  ],
  rounds: 52,
  stepsEach: 4,
  days: 14,

  steps: {
    'the list of a semester is imported': firm => people.importList(firm, firm.house()),
    'the next list is imported': firm => people.importList(firm, firm.house()),
    'a list for all houses is imported': firm => people.importList(firm),
    'those who were invited choose a password': people.choosePasswords,
    'others who were invited do so': people.choosePasswords,
    'a lease ends on another day': firm =>
      firm.save('Student', firm.resident().Student!, { lease_start: day(-30), lease_end: day(firm.below(250) - 20) }),
    'a resident gets another room': firm => firm.save('Student', firm.resident().Student!, { room_number: firm.pick([null, firm.word()]) }),
    'a resident is switched off': firm => people.turn(firm, 'deactivate'),
    'a resident is switched on': firm => people.turn(firm, 'activate'),
    'a resident gets another address': people.changeAddress,
    'a resident is deleted': firm => firm.having('Student').length > 2 && people.remove(firm, 'Student'),
    'the account of a resident is cleared': firm => firm.having('Student').length > 2 && people.clearAccount(firm),

    'a resident comes to work here': firm => people.hire(firm, 'PelbrookStaff'),
    'a resident gets another role': firm => people.hire(firm, firm.pick(roles)),
    'somebody loses a role': firm => people.remove(firm, firm.pick(roles)),
    'one of the staff leaves': firm => people.remove(firm, 'PelbrookStaff'),
    'staff get other houses': firm => firm.save('PelbrookStaff', firm.colleague().PelbrookStaff!, { manage_propertys: firm.someHouses() }),
    'a portfolio goes to other staff': firm =>
      firm.save('Portfolio', firm.pick(firm.portfolios), { pelbrook_staff_id: firm.colleague().PelbrookStaff!.id }),

    'a house is opened': houses.open,
    'a house goes to another portfolio': firm => firm.save('Property', firm.house(), { portfolio_id: firm.pick(firm.portfolios).id }),
    'a portfolio is made': houses.openPortfolio,
    'a portfolio is deleted': houses.removePortfolio,
    'a house is archived': firm => firm.save('Property', firm.house(), { archived: 1 }),
    'an archived house is opened again': firm => firm.save('Property', firm.house(), { archived: 0 }),
    'a house is deleted': houses.remove,
    'a resident moves to another house': houses.move,
    'residents get a notice': houses.write,
    'a curfew begins in a house': firm => houses.setCurfew(firm, '22:00'),
    'a curfew ends in a house': firm => houses.setCurfew(firm, null),
    'the curfew is switched for one resident': firm => welfare.monitor(firm, [firm.resident()], !!firm.below(2)),

    'a resident is out during curfew': welfare.stayOut,
    'a resident is asked whether they are all right': firm => welfare.askAfter(firm),
    'a resident does not answer': welfare.getNoAnswer,
    'a resident calls for help': welfare.callForHelp,
    'a resident says that they are fine': welfare.sayFine,
    'staff sign a resident in': welfare.signIn,
    'staff close an alert': welfare.closeAlerts,

    'an event is announced': firm => events.announce(firm),
    'staff announce an event': events.announceAsStaff,
    'residents book': events.book,
    'more residents book': events.book,
    'others look whether a place is free': events.book,
    'a resident gives their place back': events.leave,
    'a resident waits no longer': events.waitNoLonger,
    'staff remove a resident from an event': events.removeGuest,
    // Counts up from the places that are already booked, so that the limit does not fall below
    // them: with 5 booked, a draw of 0 makes the event exactly full and a draw of 3 leaves three
    // places.
    async 'an event gets more or fewer places'(firm) {
      const event = firm.event();
      await events.change(firm, event, { ticket_count: events.bookedFor(event)[0] + firm.below(4) });
      // Booking the same event at once puts the new limit to the test, including the case in which
      // no place is free.
      await events.book(firm, event);
    },
    'an event gets another price': firm => events.change(firm, firm.event(), { ticket_price: events.price(firm) }),
    'an event is moved': firm => events.change(firm, firm.comingEvent(), events.evening(firm)),
    'an event is offered at other houses': firm => events.change(firm, firm.event(), { propertys: [firm.house().id] }),
    'an event is withdrawn': firm => events.publish(firm, 0),
    'an event is published again': firm => events.publish(firm, 1),
    'an event is deleted': firm => firm.events.length > 2 && events.cancel(firm),
  },

  truths: {
    'whoever has a lease or a role can sign in, and nobody else': firm => [
      firm.logins(),
      [...firm.otherLogins, ...firm.people.filter(canSignIn).map(({ email }) => email)].sort(),
    ],
    'whoever cannot sign in is signed in nowhere': ({ server }) => [
      server.database.column('SELECT user FROM sessions WHERE user NOT IN (SELECT id FROM plugin_core_users WHERE active = 1)'),
      [],
    ],
    'each resident is there once, with their house, room, lease and curfew'(firm) {
      // The columns that the ledger keeps track of. Others in the row are not compared, so a new
      // column needs an entry here to be checked.
      const known = ['id', 'property_id', 'room_number', 'lease_start', 'lease_end', 'curfew_configuration'];
      const shown = (resident: Row) => known.map(key => resident[key]);
      // The server's rows come by id, so `residents()` has to give the same order. A resident who
      // is missing or there twice makes the lists differ in length.
      return [firm.server.records('Corvanta.Student').list({ sort: 'id' }).map(shown), firm.residents().map(shown)];
    },
    // Each check draws one person among those who can sign in, and asks as them, so that the
    // server's own rules on reading decide what comes back.
    async 'people see the residents whom they look after, and nobody else'(firm) {
      const person = firm.pick(firm.people.filter(canSignIn));
      const seen: Row[] = await firm.ask(person.email, 'GET', `${addressOf('Student')}?sort=id`);
      const lookedAfter = firm.livingAt(firm.housesOf(person));
      // Rows without the end of a lease are left out of the comparison. On the ledger's side a
      // person's own record counts as well, even when they look after nobody.
      return [
        seen.filter(({ lease_end }) => lease_end).map(({ id }) => id),
        firm.having('Student').flatMap(one => (one === person || lookedAfter.includes(one) ? one.Student!.id : [])),
      ];
    },
    'an alert is open until staff close it, or its resident is fine'({ server, residents }) {
      const open = server.records('Corvanta.AuditLog').list({ resolved: 'ISNULL' });
      // A log entry may hold one status or a list of them, and `flatMap` takes both. The set makes
      // two open entries of the same status count as one alert.
      const alertsOf = (id: number) => new Set(open.flatMap(({ student_id, status }) => (student_id === id ? status : [])));
      const rows = server.records('Corvanta.Student').list({ sort: 'id' });
      // A resident without open entries gets an empty set, so an alert that the ledger has closed
      // but the server still holds open shows up as a difference.
      return [rows.map(({ id, status }) => [id, status, alertsOf(id)]), residents().map(({ id, status, alerts }) => [id, status, alerts])];
    },

    async 'residents see what is on at their house, and what they have booked elsewhere'(firm) {
      const person = firm.residentWithApp();
      const statusAt = (event: Gathering) => events.bookingOf(event, person)?.status;
      // An event elsewhere is shown as long as the resident goes there or waits for a place. Once
      // they give it back it disappears from their board, while one at their own house stays.
      const isShown = (event: Gathering) =>
        event.propertys.includes(person.Student!.property_id) || isGoing(statusAt(event)) || events.isWaiting(statusAt(event));
      // An unpublished event is left out even for those who booked it. Having no booking at all
      // reads the same as having cancelled one: both are NOT_GOING.
      return [
        (await events.boardOf(firm, person)).map(({ id, attendance_status }) => [id, attendance_status]),
        firm.events.filter(event => event.is_published && isShown(event)).map(event => [event.id, statusAt(event) ?? 'NOT_GOING']),
      ];
    },
    async 'residents read what was written to them or to their house'(firm) {
      const { email, Student } = firm.residentWithApp();
      const rows: Row[] = await firm.ask(email, 'GET', `${addressOf('Post')}?CorvantaPost_type=notice&student_session_posts=1&sort=id`);
      // The resident's present house decides. After a move they are expected to read earlier
      // notices to the new house, and those to the old one only if they were also addressed in
      // person.
      const isForThem = ({ propertys, students }: Row) => propertys.includes(Student!.property_id) || students.includes(Student!.id);
      return [rows.map(({ id }) => id), firm.notices.filter(isForThem).map(({ id }) => id)];
    },
    async 'visitors are invited to what is on at open houses'(firm) {
      const rows: Row[] = await firm.ask(undefined, 'GET', `${addressOf('Event')}?sort=id`);
      const isArchived = (house: number) => firm.houses.find(({ id }) => id === house)!.archived;
      // An event that names no house is open to all. It needs its own check, because `every` is
      // true for an empty list and would count it as archived. With one archived house and one
      // open house the event is still shown.
      const isOpen = ({ propertys }: Gathering) => !propertys.length || !propertys.every(isArchived);
      // An event stays listed for 24 * 60 = 1440 minutes after its end: one that ended 23 hours
      // ago is expected, one that ended 25 hours ago is not.
      const isOn = ({ is_published, end }: Gathering) => is_published && end >= minutesAgo(24 * 60);
      return [rows.map(({ id }) => id), firm.events.filter(event => isOn(event) && isOpen(event)).map(({ id }) => id)];
    },
    async 'an event is changed by head office, and by its author for a house that they look after'(firm) {
      const [person, event] = [firm.pick(firm.people.filter(canSignIn)), firm.event()];
      // The body holds nothing but the id, so a request that is allowed leaves the event as the
      // ledger knows it.
      const { status } = await firm.send(person.email, 'PUT', addressOf('Event', event.id), { id: event.id });
      return [status === 200, events.mayChange(firm, person, event)];
    },
    'whoever lives where an event is held, or goes there, is reminded of it once, a day before'({ server, residents }) {
      const sent = server.records('Corvanta.NotificationLog').list();
      const remindersOf = (id: number) => sent.filter(({ student_id }) => student_id === id).length;
      // Comparing numbers and not mere presence catches a second reminder: the server would count
      // 2 where the ledger has 1.
      return [residents().map(({ id }) => [id, remindersOf(id)]), residents().map(({ id, reminders }) => [id, reminders])];
    },
    'each event knows once who comes, who waits and who does not come, and of every payment'(firm) {
      const rows = firm.server.records('Corvanta.StudentEvent').list();
      // A booking may outlast its resident. Without a person the server should hold null for the
      // student and no transaction, even if 20 had been paid.
      const bookings = firm.events.flatMap(({ id, bookings }) =>
        bookings.map(({ person, status, paid }) => [id, person?.Student?.id ?? null, status, !!person && paid > 0]),
      );
      // Which transaction it was does not matter, just whether there is one. `sort` compares the
      // rows as text, which puts event 10 before event 9, but does so on both sides.
      return [
        rows.map(({ event_id, student_id, status, transaction_id }) => [event_id, student_id, status, !!transaction_id]).sort(),
        bookings.sort(),
      ];
    },
    async 'as many places are taken as were booked, and no more than there are'(firm) {
      const rows: Row[] = await firm.get(`${addressOf('Event')}?sort=id`);
      // The `true` on the ledger's side demands that the limit holds: 5 taken of 4 places would
      // give `false` here, even if the ledger counted 5 too.
      return [
        rows.map(({ id, attendee_count, ticket_count }) => [id, attendee_count, attendee_count <= ticket_count]),
        firm.events.map(event => [event.id, events.bookedFor(event)[0], true]),
      ];
    },
    async 'a report tells what was booked and paid for past events'(firm) {
      // The range begins 999 days back, which covers the whole run of 728 days, and ends
      // yesterday.
      const report: string = await firm.get(`${reports}/export_property_data?startDate=${day(-999)}&endDate=${day(-1)}`);
      // Cells are split at each comma without regard to quotes, so names that are looked up here
      // must not contain one.
      const lines = report.split('\r\n').map(line => line.split(','));
      // Adds up all lines that have the event's name in their second cell, so names must be
      // unique. Columns count from the end: -3 holds the places, -1 the money. An event without
      // lines comes to 0.
      const total = (name: string, column: number) =>
        lines.reduce((sum, line) => sum + (line[1] === name ? Number(line.at(column)) : 0), 0);
      // Events that are unpublished or still to come must add nothing to the report, hence the
      // pair of zeros.
      return [
        firm.events.map(({ name }) => [total(name, -3), total(name, -1)]),
        firm.events.map(event => (event.is_published && event.start < at(0) ? events.bookedFor(event) : [0, 0])),
      ];
    },
    async 'the statistics of each house come to what its residents booked and paid'(firm) {
      const houses: Row[] = await firm.get(`${addressOf('Property')}?expand=property_stats`);
      const sum = (numbers: number[]) => numbers.reduce((one, other) => one + other, 0);
      const past = firm.events.filter(event => event.is_published && hasBegun(event));
      // The server counts free and paid events apart, the ledger does not: 3 places at free events
      // and 2 at paid ones are compared as 5.
      const figuresOf = ({ free, paid, revenue }: PropertyStats) => [free.attendance_count.all + paid.attendance_count.all, revenue.all];
      // Figure 0 is the number of places and figure 1 the money, in the order in which `bookedFor`
      // returns them. Given a house, it counts what the residents of that house booked.
      const truthOf = (house: number) => [0, 1].map(figure => sum(past.map(event => events.bookedFor(event, house)[figure]!)));
      return [houses.map(({ id, _property_stats }) => [id, figuresOf(_property_stats)]), houses.map(({ id }) => [id, truthOf(id)])];
    },
  },
});
