/*
 * Describes an event: its times, tickets, publishing settings, links to places and people, and who
 * may read or change it. The booking code leans on several of these fields. The price, max_tickets
 * and custom_question_required decide which slides a purchase shows, and attendance_status is set
 * to going after a payment. The computed fields hold counts and states that are worked out, not
 * typed in.
 */
import { choice, datetime, entity, flag, image, longText, many, number, one, text } from '../../lib/entity';
import { creators } from '../shared-fields';
import {
  customQuestionNotEmpty, deadlineBeforeStartDate, endDateBeforeStartDate, eventCategories,
  eventPostColourEnum, mostTicketsInOneBooking, publishDateBeforeRsvpDeadline, startDateBeforeEndDate,
} from '../values';

/**
 * Start and end carry rules against each other, so changing one can make the other invalid, and
 * publish_date is checked against rsvp_deadline. The two question flags do different jobs:
 * custom_question_required brings up the question slide, and custom_answer_required stops the
 * resident from leaving it empty. A new event allows 1 ticket per booking, and the upper limit is
 * mostTicketsInOneBooking. Residents are linked through StudentEvent, which is also listed by
 * itself as student_events. Note that publish_date has no dayFirst setting, unlike the other three
 * dates.
 */
export const Event = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255] }),
    venue: text(),
    start: datetime({ required: true, dayFirst: 'alone', rules: [startDateBeforeEndDate('end')] }),
    end: datetime({ required: true, dayFirst: 'alone', rules: [endDateBeforeStartDate('start')] }),
    /** In dollars; 0 is free. */
    ticket_price: number({ initial: 0, min: 0 }),
    /** The places on offer, and those that are taken. */
    ticket_count: number({ label: 'Tickets', pattern: 'digits', min: 0 }),
    attendee_count: number({ computed: true }),
    /** Of the resident who asks. */
    attendance_status: text({ computed: true, expand: 'attendance_status' }),
    /** The one property or portfolio that it belongs to. The lists below say where it is offered. */
    property_id: one('Corvanta.Property', { far: false }),
    portfolio_id: one('Corvanta.Portfolio', { far: false }),
    shared_on_website: flag({ initial: 0 }),
    summary: longText(),
    feature_image: image(),
    delete_image: flag({ transient: true, control: false }),
    terms: longText(),
    post_summary: longText(),
    shared_on_facebook: flag({ initial: 0, label: 'Shared on Facebook' }),
    is_published: flag({ initial: 0 }),
    is_posted_facebook: flag({ initial: 0, label: 'Is posted on Facebook' }),
    facebook_post_id: text({ label: 'Facebook post id' }),
    post_colour: choice(eventPostColourEnum),
    shared_on_mobile_app: flag({ initial: 0 }),
    rsvp_deadline: datetime({ label: 'RSVP deadline', dayFirst: 'alone', rules: [deadlineBeforeStartDate('end')] }),
    publish_date: datetime({ rules: [publishDateBeforeRsvpDeadline('rsvp_deadline')] }),
    custom_question: text({ rules: [customQuestionNotEmpty] }),
    custom_answer_required: flag({ initial: 0 }),
    custom_question_required: flag({ initial: 0 }),
    schedule_publish: flag({ initial: 0 }),
    is_library: flag({ initial: 0 }),
    max_tickets: number({ initial: 1, label: 'Most per booking', pattern: 'digits', between: [1, mostTicketsInOneBooking] }),
    has_waitlist: flag({ initial: 0 }),
    event_categories: choice(eventCategories, { label: 'Category' }),
    has_images: many('Corvanta.EventSharePostImage', { label: 'Shared images', control: 'PepperBox' }),
    portfolios: many('Corvanta.Portfolio'),
    posts: many('Corvanta.Post', { control: 'PepperBox' }),
    propertys: many('Corvanta.Property'),
    students: many('Corvanta.Student', { through: 'Corvanta.StudentEvent' }),
    student_events: many('Corvanta.StudentEvent'),
    ...creators,
  },
  access: { read: ['propertyStaff', 'author', 'library', 'audience', 'visitor'], write: { author: 'all' } },
  admin: {
    filters: [
      'name', 'shared_on_website', 'is_published', 'shared_on_mobile_app', 'publish_date', 'schedule_publish', 'is_library', 'has_images',
      'portfolios', 'posts', 'propertys', 'students', 'property_manager_id', 'corporate_manager_id', 'pelbrook_staff_id', 'team_member_id',
    ],
    toldApartBy: 'start',
    legends: {
      summary: 'Description',
      shared_on_facebook: 'Publishing and booking',
      has_images: 'Photos, places and people',
      property_manager_id: 'Created by',
    },
  },
});
