/*
 * Declares the resident's record, built from the shared person fields plus residence, status,
 * welfare and location data. Two pairs of dates, the lease and the self-isolation, carry a rule on
 * their end field that compares it with the start. Staff of the property may write everything;
 * residents may write their own account fields, their status and its time, and their answers to a
 * virtual shoulder tap. Lease dates, opt-out and isolation are not named in the residents' own
 * list. A field that residents are to write must therefore be added there, besides being declared.
 */
import { choice, date, datetime, entity, flag, many, number, one, text } from '../../lib/entity';
import { ownAccount, person } from '../shared-fields';
import { enrolmentTypesEnum, neededDates, notBefore, residentStatuses } from '../values';

/**
 * One options object serves all four extra filters, so an option added here reaches each of them.
 * `as const` keeps the type of `control` at the literal `false`; without it TypeScript would widen
 * it to `boolean`, which does not fit an option that accepts `false` alone. The filters are
 * definitions of their own: their `lease_start` and `lease_end` lack the `dayFirst` and the date
 * rule of the fields with the same names, and a change to one side does not carry over to the
 * other. They enter the administration's filters as an object, beside the plain field names.
 */
const unseen = { control: false } as const;
/** Filters that hosts know from the staff's list of residents. The administration does not offer them. */
const ofResidentsScreen = { lease_start: date(unseen), lease_end: date(unseen), over_18: flag(unseen), under_18: flag(unseen) };

/** A resident. */
export const Student = entity({
  display: 'member_name',
  fields: {
    ...person,
    property_id: one('Corvanta.Property', { required: true, keeps: 'residents belong to it' }),
    room_number: text({ label: 'Room' }),
    university_id: one('Corvanta.University', { keeps: 'residents belong to it' }),
    enrolment_type: choice(enrolmentTypesEnum),
    lease_start: date({ dayFirst: true }),
    lease_end: date({ dayFirst: true, rules: [notBefore('lease_start', 'Lease end must not be before lease start')] }),
    dob: date({ dayFirst: true, label: 'Date of birth' }),
    synced_with_starrez: text({ label: 'Synced with StarRez' }),

    status: choice(residentStatuses, { isWeighty: true }),
    /** Closes the alert that is open against the resident. */
    status_changed: flag({ transient: true, control: false }),
    status_resolved: datetime({ dayFirst: true }),
    recent_status_time: datetime({ dayFirst: true }),
    last_checkin: datetime({ dayFirst: true, label: 'Last sign-in' }),

    curfew_configuration: flag({ initial: 0, label: 'Curfew monitoring' }),
    location_tracking: flag({ initial: 0 }),
    opt_out: flag({ initial: 0, label: 'Opted out of location tracking' }),
    cyclical_welfare_notifications_disabled: flag({ initial: 0 }),
    longitude: number({ between: [-180, 180] }),
    latitude: number({ between: [-90, 90] }),
    self_isolation_start: date({ dayFirst: true }),
    self_isolation_end: date({ dayFirst: true, rules: [notBefore('self_isolation_start', 'Isolation must not end before it starts')] }),
    self_isolating: flag({ initial: 0 }),
    schedule_activate: text(),

    virtual_shoulder_tap_time: datetime({ dayFirst: true, control: false }),
    virtual_shoulder_tap_ack: flag({ initial: 0, control: false }),
    virtual_shoulder_tap_response: flag({ initial: 0, control: false }),
    virtual_shoulder_tap_ack_time: datetime({ dayFirst: true, control: false }),

    events: many('Corvanta.Event', { through: 'Corvanta.StudentEvent' }),
    student_events: many('Corvanta.StudentEvent', { label: 'Bookings', control: 'InlineTable', controlOptions: { pick: 'event_id' } }),
    student_book_events: many('Corvanta.StudentBookEvent', {
      label: 'Tickets',
      control: 'InlineTable',
      controlOptions: { pick: 'book_event_id' },
    }),
    holidays: many('Corvanta.Holiday'),
    guardians: many('Corvanta.Guardian'),
    audit_logs: many('Corvanta.AuditLog'),
    notification_logs: many('Corvanta.NotificationLog'),
    cyclical_welfare_responses: many('Corvanta.CyclicalWelfareResponse'),
    posts: many('Corvanta.Post'),
  },
  access: {
    read: [
      'self',
      'propertyStaff',
      {
        fellowAttendee: ['member_id', 'property_id', 'student_events'],
        host: ['member_name', 'property_id', 'student_events'],
      },
    ],
    write: {
      propertyStaff: 'all',
      self: [
        ...ownAccount,
        'status',
        'recent_status_time',
        'virtual_shoulder_tap_time',
        'virtual_shoulder_tap_ack',
        'virtual_shoulder_tap_response',
        'virtual_shoulder_tap_ack_time',
      ],
    },
  },
  admin: {
    member: true,
    requires: neededDates,
    filters: [
      'dob',
      'last_checkin',
      'enrolment_type',
      'schedule_activate',
      'events',
      'holidays',
      'guardians',
      'audit_logs',
      'notification_logs',
      'cyclical_welfare_responses',
      'property_id',
      'posts',
      'university_id',
      ofResidentsScreen,
    ],
    toldApartBy: ['dob'],
    legends: { property_id: 'Residence', status: 'Status', curfew_configuration: 'Welfare', events: 'Events, guardians and posts' },
  },
});
