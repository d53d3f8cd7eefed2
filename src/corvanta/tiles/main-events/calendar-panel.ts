/*
 * Shows the events of the page's properties in a calendar and keeps it in step with the filter,
 * the side panel and the dragging of entries. Nearly everything arrives as an event on the page's
 * vent, and onShow ties each name to its handler before the calendar starts. Events are fetched
 * into shared lists, and drawing reads from those lists, so ticking a property needs no new
 * request. The set of hidden properties is the one piece of filter state, and both fetching and
 * filtering go through shownEvents.
 */
import { CalendarExtension, type CalendarApplication, type Entry, type EntryRequest } from '../../../lib/calendar';
import { listOf, recordOf } from '../../../lib/data';
import { dayOf, momentOf } from '../../../lib/entity';
import { failureText, Region, showMessage, View } from '../../../lib/views';
import type { Event } from '../../records';
import { narrowToPortfolio, shared } from '../../state';
import { fetchPropertyEvents } from '../../staff-lists';
import { EventCalendar } from '../../events/calendar';
import { NestedPortfolioPropertyMultiSelect } from '../../views/pickers';
import type { PageOptions } from './given';
import { isMoveMeant, moveEvent } from './moving';

/** The events of the page's places, month by month. */
export class CorvantaMainEventsTileCalendarPanelView extends View<PageOptions> {
  static override className = 'events-calendar';

  /** The properties that are unticked in the filter. */
  private readonly hidden = new Set<number>();
  private readonly region = new Region();
  private application?: CalendarApplication;
  /**
   * With a single property there is nothing to choose between, so the filter is left out.
   */
  private readonly calendar = new EventCalendar({
    vent: this.options.vent,
    model: recordOf('Corvanta.Calendar', { name: 'Event Calendar' }),
    tools: this.options.scopedProperties.length > 1 ? () => this.makeFilter() : undefined,
    // A function, so that the calendar gets the ticks of the moment and not those at its creation.
    shownProperties: () => this.ticked,
  });

  private get ticked() {
    return this.options.scopedProperties.filter(({ id }) => !this.hidden.has(Number(id)));
  }

  override template() {
    return this.place('calendar', () => this.region);
  }

  override onShow() {
    const { vent, scopedProperties } = this.options;
    // The methods are handed over unbound and rely on listenTo to call them with this view as
    // "this".
    const handlers = {
      'trigger:getEvents': this.fetchPropertyEvents,
      'trigger:refetchEvents': () => this.calendar.fullCalendar('refetchEvents'),
      'click:fullcalendar:event': this.openEntry,
      'drag:fullcalendar:event': this.moveEntry,
      'select:fullcalendar:dates': (start: Date, end: Date) => vent.trigger('select:fullcalendar:dates:reflow', start, end),
      'change:sidepanel:datetime:picker': this.showDate,
      'sidepanel:changed': this.followSidePanel,
      'eventfilter:trigger:all': (isShown: boolean) =>
        this.filter(
          scopedProperties.map(({ id }) => Number(id)),
          isShown,
        ),
      'eventfilter:trigger:portfolio': (entries: { value: number }[], isShown: boolean) =>
        this.filter(
          entries.map(({ value }) => value),
          isShown,
        ),
      'eventfilter:trigger:property': (id: number, isShown: boolean) => this.filter([id], isShown),
    };
    // Before the start, or a request for events made by the calendar while starting would find no
    // listener.
    for (const [name, handle] of Object.entries(handlers)) this.listenTo(vent, name, handle);
    this.application = CalendarExtension.start({
      tileRegion: this.region,
      customCalendarView: this.calendar,
      fetchCalendarOnStart: false,
      initialiseCalendarView: false,
    });
  }

  override onDestroy() {
    // The view may go before it was ever shown, and then there is no application to stop.
    this.application?.stop();
  }

  private makeFilter() {
    const { vent, scopedProperties } = this.options;
    const propertyCollection = listOf('Corvanta.Property', scopedProperties);
    return new NestedPortfolioPropertyMultiSelect({ vent, portfolioCollection: shared.currentPortfolios, propertyCollection });
  }

  private async fetchPropertyEvents({ start, end, callback }: EntryRequest) {
    const { isPortfolio, selectedId, vent } = this.options;
    try {
      // A portfolio is fetched without a property id and narrowed down afterwards.
      await fetchPropertyEvents(isPortfolio ? null : selectedId, dayOf(start), dayOf(end));
    } catch (problem) {
      // Left in silence, it would look like a month without events.
      const again = { label: 'Try again', run: () => vent.trigger('trigger:refetchEvents') };
      if (!this.isDestroyed) showMessage('alert', `The events could not be loaded.\n${failureText(problem)}`, 0, again);
      return;
    }
    // The view may have been closed during the wait, and its calendar must not be filled then.
    if (this.isDestroyed) return;
    // Has to come before shownEvents, which reads the filtered list when the page is a portfolio.
    if (isPortfolio) narrowToPortfolio(selectedId!);
    callback(this.shownEvents().map(event => event.toFullCalendar(shared)));
  }

  private shownEvents() {
    const { models } = this.options.isPortfolio ? shared.currentFilteredEvents : shared.currentEvents;
    const { ticked } = this;
    // With nothing hidden, the properties are not looked at. With properties 1 and 2 and 2 hidden,
    // an event at both stays and one at 2 alone goes.
    return models.filter(event => !event.isTemplate && (!this.hidden.size || ticked.some(property => event.isOfferedAt(property))));
  }

  private filter(properties: readonly number[], isShown: boolean) {
    // The set holds what is unticked, so showing deletes and hiding adds. Repeating an id changes
    // nothing.
    for (const id of properties) this.hidden[isShown ? 'delete' : 'add'](id);
    this.calendar.clearEvents();
    this.calendar.renderEvents(this.shownEvents());
  }

  private openEntry({ id }: Entry) {
    const event = shared.currentEvents.get(id);
    if (event) this.options.vent.trigger('open:sidepanel', event);
  }

  private async moveEntry({ id, start }: Entry, _shift: number, putBack: () => void) {
    const event = shared.currentEvents.get(id);
    // The calendar has moved the entry already, so each way out without a stored move must put it
    // back.
    if (!event || !(await isMoveMeant(event, this.options))) return putBack();
    // Before the save: by the time of its answer, somebody may be typing in another event.
    this.options.vent.trigger('click:sidepanel:close:button');
    if (!(await moveEvent(event, start!))) return putBack();
    // Draws the entry from the stored event, which may differ from what was dragged.
    this.calendar.renderEvent(event);
  }

  private showDate(start: string) {
    const [date, shown] = [momentOf(start), this.calendar.fullCalendar('getView')];
    this.calendar.unSelectDateFields();
    // The end is exclusive: in a view from 1 March to 1 April, 31 March stays put and 1 April
    // moves the calendar on. An unreadable date leaves it where it is.
    if (date && shown && (date < shown.start || date >= shown.end)) this.calendar.fullCalendar('gotoDate', date);
  }

  /** Dates are selected for the event that is open, so without one there is nothing to select. */
  private followSidePanel(event?: Event) {
    // Runs with no event when the panel closes, which turns selecting off and passes on no id to
    // choose.
    this.calendar.fullCalendar('option', 'selectable', !!event);
    this.calendar.fullCalendar('choose', event?.id);
    this.calendar.unSelectDateFields();
  }
}
