/*
 * Fills a seed with a small firm and gives a test the means to ask a server about it. `smallFirm`
 * inserts the records of two like sides in the order in which they refer to each other, and
 * returns their ids under the names of their kinds. `firmForTest` does this on the server that it
 * has just set up, signs in one of the `logins`, and adds helpers that turn the name of a record
 * into its address. These helpers share one site, so a change of login holds for the requests that
 * follow.
 */
import { entityOf, type EntityName } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { Seed } from '../../seed/seed';
import { serverForTest } from '../../testing';
import { at } from '../seed/clock';

export const logins = {
  visitor: undefined,
  member: 'resident@example.com',
  resident: 'mia@example.org',
  staff: 'priya@example.org',
  corporate: 'tom@example.org',
  administrator: 'admin@example.com',
};
export type Role = keyof typeof logins;

/**
 * Without an id this is the address of the whole kind. The comparison is with the empty string, so
 * an id of 0 would still be appended as '/0'.
 */
export const addressOf = (name: string, id: number | '' = '') =>
  `${entityOf(`Corvanta.${name}` as EntityName).urls.front}${id === '' ? '' : `/${id}`}`;

export const drawing = '<svg xmlns="http://www.w3.org/2000/svg"/>';

/** Two sides of one firm, each with one record of every kind. `resident` lives on the near side, and `staff` looks after it. */
export function smallFirm(seed: Seed) {
  // Returns the new id, which later records use to refer to this one.
  const add = (name: string, values: Row) => seed.insert(`Corvanta.${name}` as EntityName, values);
  const push = { token: 'push token', endpoint_arn: 'push endpoint' };
  // The last name plays no part in the address, so two people with the same first name would get
  // the same one. Whoever is made here also carries the push details.
  const member = (firstname: string, lastname: string) =>
    seed.login({ firstname, lastname, email: `${firstname.toLowerCase()}@example.org`, ...push }).member;
  // Made once, so the events and posts of both sides show the same image.
  const feature_image = seed.image('poster.svg', drawing);

  function side(place: string, [resident, staff, helper, manager]: string[]) {
    const Region = add('Region', { name: place });
    const PropertyManager = add('PropertyManager', { member_id: member(manager!, 'Manager') });
    const Portfolio = add('Portfolio', { name: place, region_id: Region, property_manager_id: PropertyManager });
    const Property = add('Property', { name: `${place} House`, portfolio_id: Portfolio, starrez_domain: 'site', curfew_start: '22:00' });
    // Some kinds belong to one house by its id, others are aimed at lists of houses and
    // portfolios. An event gets both.
    const [here, aimed] = [{ property_id: Property }, { propertys: [Property], portfolios: [Portfolio] }];
    const PelbrookStaff = add('PelbrookStaff', { member_id: member(staff!, 'Staff'), manage_propertys: [Property] });
    const TeamMember = add('TeamMember', { member_id: member(helper!, 'Helper'), portfolio_id: Portfolio, propertys: [Property] });
    const University = add('University', { name: `${place} University`, email: 'rooms@example.org', propertys: [Property] });
    const member_id = member(resident!, 'Reed');
    const Student = add('Student', { ...here, member_id, university_id: University, status: 'Ok', dob: '2001-03-05' });
    const theirs = { student_id: Student };
    const published = { ...aimed, is_published: 1, pelbrook_staff_id: PelbrookStaff, feature_image };
    // Starts two days from now by the seed's clock, so that it is still to come when a test
    // begins.
    const film = { name: `${place} film`, start: at(2, '19:30'), end: at(2, '22:00'), ticket_price: 15 };
    const Event = add('Event', { ...published, ...here, ...film });
    const Polygon = add('Polygon', { name: 'Wing' });
    // The kinds above are constants because others need their ids; the rest are inserted while
    // this object is built, from top to bottom. A kind that another one refers to therefore has to
    // be moved up before it.
    return {
      Region,
      Portfolio,
      Property,
      University,
      PropertyManager,
      PelbrookStaff,
      TeamMember,
      Student,
      Event,
      Polygon,
      SubRegion: add('SubRegion', { ...here, name: 'Wing', polygon_id: Polygon }),
      Coordinate: add('Coordinate', { polygon_id: Polygon, longitude: 151, latitude: -33 }),
      UniversityContactDetails: add('UniversityContactDetails', { propertys: [Property] }),
      StarrezDatabase: add('StarrezDatabase', { subdomain: place, token: 'starrez token' }),
      Administator: add('Administator', { member_id: member(`${place}admin`, 'Admin') }),
      CorporateManager: add('CorporateManager', { member_id: member(`${place}boss`, 'Boss') }),
      Role: add('Role', { ...here, name: 'Host', has_roles: [TeamMember] }),
      Team: add('Team', { name: place }),
      Guardian: add('Guardian', { guardian_name: 'Jo Reed', students: [Student] }),
      AuditLog: add('AuditLog', { ...theirs, status: 'Late', resolved: at(-1) }),
      CheckInForm: add('CheckInForm', { check_in_form_name: place }),
      AlertConfig: add('AlertConfig', here),
      AlertSettings: add('AlertSettings', here),
      CyclicalWelfareResponse: add('CyclicalWelfareResponse', { ...theirs, response: 'Poor' }),
      Holiday: add('Holiday', theirs),
      NotificationLog: add('NotificationLog', theirs),
      Link: add('Link', { ...here, link_name: 'Laundry', link_url: 'https://example.org' }),
      AdsPiece: add('AdsPiece', { title: 'Noodles' }),
      StudentEvent: add('StudentEvent', { ...theirs, event_id: Event, status: 'PAID', transaction_id: 'paid' }),
      StudentBookEvent: add('StudentBookEvent', { ...theirs, book_event_id: Event }),
      Attendee: add('Attendee', { first_name: 'Sam', last_name: 'Guest', event_id: Event }),
      Calendar: add('Calendar', here),
      EventSharePostImage: add('EventSharePostImage', { event_id: Event, image: feature_image }),
      Post: add('Post', { ...published, title: `${place} notice` }),
    };
  }

  // Stands apart from both sides and belongs to the `corporate` login. As each side has a manager
  // of its own too, the firm has three records of this kind.
  const corporateManager = add('CorporateManager', { member_id: member('Tom', 'Walker') });
  const [near, far] = [side('Near', ['Mia', 'Priya', 'Hal', 'Max']), side('Far', ['Noah', 'Omar', 'Ida', 'Moe'])];
  return { near, far, corporateManager, feature_image, add, member };
}

/** For one test: the small firm on a server of its own, and requests by the name of a record. */
export function firmForTest(role: Role) {
  const site = serverForTest();
  const firm = smallFirm(site.seed);
  site.as(logins[role]);
  // Throws on any status but 200, so that a refusal is not mistaken for a list. A test that
  // expects a refusal has to use `site.request` instead.
  const list = async (name: string, query = ''): Promise<Row[]> => {
    const { status, body } = await site.request('GET', `${addressOf(name)}?${query}`);
    if (status !== 200) throw new Error(`${name}?${query} answered ${status}: ${body.message}`);
    return body;
  };
  return {
    ...firm,
    site,
    list,
    as: (other: Role) => site.as(logins[other]),
    // Keeps the order in which the server lists the records.
    idsOf: async (name: string, query = '') => (await list(name, query)).map(({ id }) => id),
    // A row with an id is changed at its own address, one without is posted to the address of its
    // kind. The whole response comes back unchecked, so the status is left for the test to judge.
    save: (name: string, { id, ...values }: Row) => site.request(id ? 'PUT' : 'POST', addressOf(name, id), { id, ...values }),
    // Reads from the server's records without a request, so the login of the moment makes no
    // difference to what a test sees.
    stored: (name: string, id: number, expand?: string) => site.server.records(`Corvanta.${name}` as EntityName).get(id, expand),
  };
}
