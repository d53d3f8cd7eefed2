/*
 * Holds the starting records of the operator's server as plain tables, with ids that point from
 * one table to another. The server works on a copy and compares with this original to tell what
 * has changed. It reads a table's columns from the first row, for filters as well as for saving,
 * so a field that stands only in a later row is dropped when that row is saved. The events' dates
 * are counted from today, so that they stay ahead.
 */
import type { Row } from '../src/lib/entity';
import { dayOf } from '../src/lib/entity/dates';
import { seedPassword as password } from './site';

const now = new Date();
/**
 * A month past December rolls over in the Date constructor: in December, 11 + 1 gives January of
 * the next year. Days 14 and 15 exist in every month, so the result stays in the month meant.
 */
const dayOfNextMonth = (day: number) => dayOf(new Date(now.getFullYear(), now.getMonth() + 1, day));

/**
 * Both events spread these fields, and the second then sets is_published to 0, which works because
 * it stands after the spread.
 */
const event = {
  start: `${dayOfNextMonth(15)} 18:00:00`,
  end: `${dayOfNextMonth(15)} 20:00:00`,
  rsvp_deadline: `${dayOfNextMonth(14)} 18:00:00`,
  publish_date: null,
  schedule_publish: 0,
  is_published: 1,
  is_library: 0,
  venue: 'Kitchen',
  summary: 'Bring a mug.',
  terms: '',
  ticket_price: '0.00',
  ticket_count: 40,
  max_tickets: 1,
  has_waitlist: 0,
  custom_question: '',
  custom_answer_required: 0,
  custom_question_required: 0,
  event_categories: null,
  post_colour: 'Purple',
  post_summary: null,
  shared_on_mobile_app: 0,
  shared_on_website: 0,
  shared_on_facebook: 0,
  is_posted_facebook: 0,
  facebook_post_id: null,
  property_id: 1,
  portfolio_id: null,
  feature_image: 1,
  propertys: [1],
  portfolios: [1],
  property_manager_id: 0,
  corporate_manager_id: 0,
  pelbrook_staff_id: 1,
  team_member_id: 0,
};

const member = { phone: '', facebook: '@mia', website: null, foreign_key: 'K-7', image: 0, active: 1, two_factor_auth_enabled: 0 };

/**
 * Dates are not stored in one order: last_checkin is day first and schedule_activate year first.
 * The server hands a resident's dates out as they stand.
 */
const mia = {
  id: 1,
  member_id: 1,
  property_id: 1,
  university_id: null,
  room_number: 'B7',
  lease_start: '01-02-2026',
  lease_end: '00-00-0000',
  dob: '03-04-2005',
  enrolment_type: 'Full Time',
  schedule_activate: '2031-02-01',
  status: 'Ok',
  status_resolved: null,
  recent_status_time: null,
  last_checkin: '24-12-2026 21:15:00',
  curfew_configuration: 1,
  location_tracking: 0,
  opt_out: 0,
  self_isolating: null,
  self_isolation_start: null,
  self_isolation_end: null,
  cyclical_welfare_notifications_disabled: 0,
  synced_with_starrez: null,
};

/** The records of each resource. The first row of a table has all its columns. */
export const stored: { [resource: string]: Row[] } = {
  users: [
    { id: 1, email: 'mia@example.com', password, member_id: 1, active: 1 },
    { id: 2, email: 'priya@example.com', password, member_id: 2, active: 1 },
  ],
  coremember: [
    { id: 1, user_id: 1, title: 'Ms', firstname: 'Mia', lastname: 'Reed', email: 'mia@example.com', ...member },
    { id: 2, user_id: 2, title: 'Dr', firstname: 'Priya', lastname: 'Nair', email: 'priya@example.com', ...member },
    { id: 3, user_id: 0, title: 'Mr', firstname: 'Sukarno', lastname: '', email: '', ...member },
  ],
  corvantastudent: [
    mia,
    { ...mia, id: 2, member_id: 3, room_number: 'B8' },
    { ...mia, id: 3, member_id: 4, room_number: 'B9' }, // Whose member is gone.
  ],
  corvantapelbrookstaff: [{ id: 1, member_id: 2, member_name: 'Priya Nair' }],
  corvantaportfolio: [{ id: 1, name: 'Harbour', pelbrook_staff_id: 1 }],
  corvantaproperty: [{ id: 1, name: 'Wattle House', portfolio_id: 1, colour: 'teal', logo: 0, staff_id: 1 }],
  corvantaevent: [
    { id: 1, name: 'Pancakes', ...event },
    { id: 2, name: 'Film night', ...event, is_published: 0 },
  ],
  corvantastudentevent: [],
  corvantapost: [],
  coreimage: [{ id: 1, name: 'Kitchen', file: 'kitchen.jpg', size: 2000, width: 800, height: 600, type: 'image/jpeg' }],
};
