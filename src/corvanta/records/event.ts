import { baseOf, behave, type AnyRecord, type EntityList, type RecordOf } from '../../lib/data';
import { compareIds, isOn, momentOf, type Id, type Row } from '../../lib/entity';
import { shared } from '../state/shared';
import { isGoing } from '../values';
import { mayEdit } from './authorship';

/** Who looks at the calendar, and the places that they know. */
export interface Viewer {
  currentUser?: AnyRecord | null;
  currentProperties: EntityList<'Corvanta.Property'>;
  currentPortfolios: EntityList<'Corvanta.Portfolio'>;
}

export class Event extends baseOf('Corvanta.Event') {
  /** Without a number of tickets everybody is welcome. */
  get placesLeft() {
    return Math.max(0, (this.get('ticket_count') ?? Infinity) - (this.get('attendee_count') ?? 0));
  }
  get isFull() {
    return !this.placesLeft;
  }
  get isFree() {
    return (this.get('ticket_price') ?? 0) <= 0;
  }
  get isAttending() {
    return isGoing(this.get('attendance_status'));
  }

  get isOffered() {
    return isOn(this.get('is_published')) && !this.isTemplate;
  }

  /** It is offered, and not kept back until a later date. */
  get isShown() {
    return this.isOffered && !(isOn(this.get('schedule_publish')) && isAhead(this.get('publish_date'), new Date()));
  }

  get isTemplate() {
    return isOn(this.get('is_library'));
  }

  /** An event that names no property is offered throughout its portfolio. */
  isOfferedAt(property: RecordOf<'Corvanta.Property'>) {
    const properties = [...(this.get('propertys') ?? []), this.get('property_id')].filter(Boolean);
    return properties.length ? properties.some(id => compareIds(id, property.id)) : this.isOfferedIn(property.get('portfolio_id'));
  }

  isOfferedIn(portfolio: Id | null) {
    return [...(this.get('portfolios') ?? []), this.get('portfolio_id')].some(id => compareIds(id, portfolio));
  }

  /** Some events come without an end from the server. Nobody knows that they are over. */
  hasFinished(now = new Date()) {
    return Number(momentOf(this.get('end'))) <= Number(now);
  }

  beforeStart(now = new Date()) {
    return isAhead(this.get('start'), now);
  }

  /** Without a deadline it can be booked until it starts. */
  beforeDeadline(now = new Date()) {
    return isAhead(this.get('rsvp_deadline') ?? this.get('start'), now);
  }

  canBeEdited(user: AnyRecord | null | undefined = shared?.currentUser) {
    return mayEdit(user, this);
  }

  /** Code outside shares an event by the parameter `is_posting`. Left there, it would post the event again with the next save. */
  override takeSaved(answer: Row, sentAt: number) {
    delete this.queryParams.is_posting;
    return super.takeSaved(answer, sentAt);
  }

  /** Whose it is, as in "Property Wattle House". Several properties often hold the same event on one evening. */
  ownerIn({ currentProperties, currentPortfolios }: Viewer = shared) {
    const [kind, owners] = this.get('property_id')
      ? ['Property', [currentProperties.get(this.get('property_id'))?.displayText]]
      : ['Portfolio', currentPortfolios.models.filter(({ id }) => this.isOfferedIn(id!)).map(portfolio => portfolio.get('name'))];
    return `${kind} ${owners.filter(Boolean).join(', ') || 'Event'}`;
  }

  toFullCalendar(viewer: Viewer = shared) {
    return {
      id: Number(this.id),
      title: this.get('name') ?? '',
      start: momentOf(this.get('start')),
      end: momentOf(this.get('end')),
      rsvp_deadline: momentOf(this.get('rsvp_deadline')),
      editable: this.canBeEdited(viewer.currentUser),
      isTentative: !this.isShown,
      realTitle: this.ownerIn(viewer),
    };
  }
}

const isAhead = (time: string | null, now: Date) => Number(momentOf(time)) > Number(now);

declare module '../../lib/data/types' {
  interface Behaviours {
    'Corvanta.Event': Event;
  }
}
behave('Corvanta.Event', Event);
