import { html, nothing } from 'lit-html';
import { Calendar, type CalendarViewOptions, type WidgetSettings } from '../../../lib/calendar';
import { madeOnce, recordOf, type Emitter, type RecordOf } from '../../../lib/data';
import { dayOf } from '../../../lib/entity';
import type { AnyView } from '../../../lib/views';
import { shared } from '../../state';
import { EntryTip } from './entry-tip';
import './event-calendar.css';
import { WheelPaging } from './wheel-paging';

type EventRecord = RecordOf<'Corvanta.Event'>;

interface EventCalendarOptions extends CalendarViewOptions {
  /** The events tile's bus. It hears all that happens here, and answers "trigger:getEvents". */
  vent: Emitter;
  /** Makes what stands beside the heading, such as the filter by property. */
  tools?(): AnyView;
  /** The properties whose events are shown: "Add event" starts with them. */
  shownProperties?(): readonly RecordOf<'Corvanta.Property'>[];
}

/** The calendar on which staff plan events. It follows no list by itself: its host adds and removes entries. */
export class EventCalendar extends Calendar<EventCalendarOptions> {
  static override className = 'card calendar';

  private readonly tip = new EntryTip({});
  private readonly paging = new WheelPaging({
    area: () => this.calendar.scrollArea,
    turn: direction => this.fullCalendar(direction),
  });

  override template() {
    return html`${super.template()}${this.place('tip', () => this.tip)}`;
  }

  override onShow() {
    super.onShow();
    this.paging.watch(this.calendar.el, this.signal);
  }

  override getCalendarOptions(): WidgetSettings {
    const { vent, shownProperties } = this.options;
    const addEvent = () => vent.trigger('click:button:fullcalendar:addevent', proposedEvent().set({ _propertys: shownProperties?.() }));
    return {
      entries: request => vent.trigger('trigger:getEvents', request),
      header: { start: 'prev title next', center: '', end: 'today,month,week,day,list,addEvent' },
      buttons: { addEvent: { text: 'Add event', click: addEvent } },
      editable: true,
      unselectAuto: false,
      entryClass: 'has-tip tip-top',
      drawEntry: (entry, el) => {
        if (entry.isTentative) el.ariaDescription += ', hidden from residents';
        this.tip.attachTo(el, String(entry.realTitle ?? ''));
      },
      entryClick: entry => vent.trigger('click:fullcalendar:event', entry),
      entryMoved: (entry, shift, revert) => vent.trigger('drag:fullcalendar:event', entry, shift, revert),
      select: ({ start, end }, event, view) => vent.trigger('select:fullcalendar:dates', start, end, event, view),
    };
  }

  unSelectDateFields() {
    this.fullCalendar('unselect');
  }
  clearEvents() {
    this.fullCalendar('removeEvents');
  }
  removeEvent({ id }: EventRecord) {
    if (id) this.fullCalendar('removeEvents', id);
  }
  renderEvent(event: EventRecord) {
    this.renderEvents([event]);
  }
  renderEvents(events: Iterable<EventRecord>) {
    this.calendar.putEvents(Array.from(new Set(events), event => event.toFullCalendar(shared)));
  }

  override onSyncEvents() {}

  protected override tools() {
    const { tools } = this.options;
    return tools ? this.place('tools', tools) : nothing;
  }
}

/** The event that "Add event" starts from. It is today, whatever month is shown. */
export function proposedEvent() {
  const at = (time: string) => `${dayOf()} ${time}`;
  const event = recordOf('Corvanta.Event', {
    start: at('09:00'),
    end: at('10:00'),
    rsvp_deadline: at('08:00'),
    publish_date: at('07:00'),
    feature_image: 0,
    _feature_image: recordOf('Core.Image'),
    _has_images: [],
    _students: [],
  });
  return madeOnce(event);
}
