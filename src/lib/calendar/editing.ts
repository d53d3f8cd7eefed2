/*
 * Takes one event from a selection, a click, a drag or a route to its form, and from there to the
 * server. Existing records are fetched first, new ones are built on the spot, and both end in
 * `open`, which makes the form and hands it to the calendar view. Saving and deleting then bring
 * the calendar up to date, by adding an entry, fetching again or showing it anew. Since the user
 * can go on while a request runs, methods remember `turn` before waiting and compare it
 * afterwards.
 */
import { config as page } from '../config';
import { Emitter, isMissing, type SaveOptions } from '../data';
import { timestampOf, type Id } from '../entity';
import { isOnline } from '../shell';
import { showMessage, type AnyView } from '../views';
import { calendarBus } from './bus';
import type { Calendar } from './calendar-view';
import { coreEventOf, isRecurring, repeatAsChosen, storedValuesOf, timesOf } from './core-event';
import { EventEdit } from './event-edit';
import type { CalendarOptions, EventRecord } from './options';
import { withExpand } from './ranges';
import type { Entry, Span } from './widget/settings';

/** The half of the calendar application that opens, saves and deletes one event. What fails is thrown. */
export abstract class EventEditing extends Emitter {
  calendarView?: Calendar;
  curEvent?: EventRecord;
  /** The record as it was when its form opened. */
  oldEvent?: EventRecord;
  /** What `fetchEditEvent` has loaded, and `attendEvent` saves. */
  event?: EventRecord;
  eventEditView?: AnyView;
  /** Counts what was asked to be shown, so that a late answer loses. */
  protected turn = 0;

  constructor(readonly config: CalendarOptions) {
    super();
  }

  abstract showCalendar(scenario?: unknown): Promise<void>;

  /**
   * The times go in through `_event_id`, which gives the host's new record a core event of its
   * own. The host's hook runs before the form opens, so its changes show there.
   */
  onSelectNewEvent(selection: Span & { allDay?: boolean }) {
    const record = this.newRecord(false).set({ _event_id: timesOf(selection) });
    this.config.pluginApp?.customNewEventStucture?.(record);
    this.showEditEvent(record, false);
  }

  async onClickExistingEvent({ event, isOccurrence = false }: { event?: Entry; isOccurrence?: boolean }) {
    if (!event) return;
    if (this.config.usageMode === 'event_booking') return this.config.pluginApp?.onStartBooking?.(event, isOccurrence);
    const record = await this.load(event.id, isOccurrence);
    if (record) this.showViewEvent(record, isOccurrence);
  }

  /** `movedTo`: where its entry was dragged; the form proposes those times. */
  async onEditEvent({ id }: { id?: Id }, isOccurrence = false, movedTo?: Span) {
    const record = await this.load(id, isOccurrence);
    if (!record) return;
    // Copied before the dragged times are set. `showEditEvent` takes its copy after them, so
    // `oldEvent` is put right once the form is open.
    const before = record.copy();
    if (movedTo) coreEventOf(record)?.set(timesOf(movedTo));
    this.showEditEvent(record, isOccurrence);
    this.oldEvent = before;
  }

  /** An id that is 0, or no number, opens an empty event. */
  async fetchEditEvent(id: unknown) {
    // Raised before the fetch: if anything else is opened or closed meanwhile, the numbers differ
    // and this form stays away.
    const turn = ++this.turn;
    const record = (this.event = this.newRecord(false, Number(id) || undefined));
    if (record.id) await record.fetch({ params: { expand: 'all' } });
    if (turn === this.turn) this.showEditEvent(record, false);
  }

  showViewEvent(record: EventRecord, isOccurrence = false) {
    this.open(record, isOccurrence, true);
  }

  showEditEvent(record: EventRecord, isOccurrence = false) {
    this.oldEvent = record.copy();
    this.open(record, isOccurrence, false);
  }

  /**
   * Rejects when the save fails, before anything is closed, so the form keeps its input. The
   * form's values are turned into stored fields first, then the host's hook may change the record.
   */
  async onEventEditConfirm({ event: record, options }: { event: EventRecord; options?: SaveOptions }) {
    const { pluginApp } = this.config;
    const { turn, oldEvent, curEvent } = this;
    const core = coreEventOf(record);
    if (core) repeatAsChosen(core.set(storedValuesOf(core.attributes)));
    pluginApp?.beforeEventSave?.(record);
    // Read before saving, because a saved record is no longer new.
    const isNew = record.isNew();
    await this.saveEvent(record, options);
    // An event that has just stopped repeating leaves occurrences behind as well.
    const touchesOccurrences = [record, curEvent, oldEvent].some(isRecurring);
    // `toFullCalendar` may give one entry or a list, and the first is used. Only a new event
    // without repeats gets one; all others leave `entry` undefined and need a request.
    const [entry] = isNew && !touchesOccurrences ? [record.toFullCalendar?.()].flat() : [];
    // Held in a constant because `close` raises `turn` itself. If another form was opened during
    // the save, that form stays and the calendar is only fetched again.
    const isStillOpen = turn === this.turn;
    if (isStillOpen) this.close();
    if (isStillOpen && touchesOccurrences) await this.showCalendar();
    else if (entry) this.calendarView?.addEventToCalendar(entry);
    else this.calendarView?.fullCalendar('refetchEvents');
    pluginApp?.afterEventSave?.(oldEvent, record);
  }

  /**
   * Ties the record to the calendar that the host configured, as far as there is one, before it is
   * sent.
   */
  async saveEvent(record: EventRecord, options?: SaveOptions) {
    const { model: calendar, pluginCalendarIdAttr } = this.config;
    if (calendar?.id && pluginCalendarIdAttr) record.set({ [pluginCalendarIdAttr]: calendar.id });
    if (calendar?.get('calendar_id')) coreEventOf(record)?.set({ calendar_id: calendar.get('calendar_id') });
    await record.save({}, options);
    showMessage('success', 'The event has been saved.');
    return record;
  }

  onEventEditCancel() {
    this.close();
  }

  /**
   * The form is hidden only if nothing else was opened while the record was being deleted.
   */
  async onDeleteEvent(record: EventRecord) {
    const { turn } = this;
    await record.destroy();
    showMessage('success', 'The event has been deleted.');
    calendarBus.trigger('trigger:deleteEventSuccess');
    this.calendarView?.fullCalendar('refetchEvents');
    if (turn === this.turn) this.calendarView?.hideEventEditView();
  }

  /**
   * Saves what `fetchEditEvent` left in `event`, without a form; does nothing if there is no such
   * record or it is not valid.
   */
  async attendEvent() {
    const record = this.event;
    if (!record?.isValid()) return;
    // Offline, the app sets the times itself. A `created` that is already there is kept, while
    // `modified` is renewed.
    if (page.isApp && !isOnline()) record.set({ created: record.get('created') || timestampOf(), modified: timestampOf() });
    await record.save();
    showMessage('success', 'The event has been saved.');
  }

  /** Writes the address without entering it. */
  protected setRoute(route: string, { replace = false } = {}) {
    this.config.tile?.navigate(route, { trigger: false, replace });
  }

  /**
   * Raising `turn` makes any load still under way lose to this form. A model without an id gets
   * the route `events/create`.
   */
  private open(model: EventRecord, isOccurrence: boolean, readonly: boolean) {
    const { config } = this;
    this.turn++;
    this.curEvent = model;
    this.setRoute(`events/${model.id || 'create'}`);
    this.eventEditView = new (config.customEventEditView ?? EventEdit)({
      vent: config.pluginApp?.vent,
      config,
      model,
      isOccurrence,
      readonly,
    });
    this.calendarView?.showEventEditView(this.eventEditView);
  }

  private close() {
    this.turn++;
    this.setRoute('');
    this.calendarView?.fullCalendar('unselect');
    this.calendarView?.hideEventEditView();
  }

  /**
   * Gives nothing if it was overtaken, so callers must check. With two quick clicks, the first
   * load holds 1 and the second 2; when the first answer arrives, `turn` is 2 and it is dropped.
   */
  private async load(id: Id | undefined, isOccurrence: boolean) {
    const turn = ++this.turn;
    const params = withExpand(isOccurrence ? 'occurrence' : 'event', this.config);
    const record = await this.newRecord(isOccurrence, id)
      .fetch({ params })
      .catch(problem => {
        if (isMissing(problem)) this.calendarView?.fullCalendar('refetchEvents'); // Its entry would stay, and be refused at each press.
        throw problem;
      });
    if (turn !== this.turn || !record.customEventStuctureForDisplay) return;
    record.customEventStuctureForDisplay(record);
    return record;
  }

  /**
   * An id of 0 counts as none and gives a new record.
   */
  private newRecord(isOccurrence: boolean, id?: Id) {
    const option = isOccurrence ? 'eventOccurrenceModel' : 'eventModel';
    const Model = this.config[option];
    if (!Model) throw new Error(`A calendar that opens its entries needs the option ${option}`);
    return new Model(id ? { id } : {});
  }
}
