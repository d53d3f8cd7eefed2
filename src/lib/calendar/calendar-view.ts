/*
 * Shows a calendar widget under a heading, with a region over it for the form of an event. Clicks,
 * selections and drags become events on `calendarBus`, and entries are asked for there too, so
 * this view neither loads nor saves. The view type and start date are written back to the
 * application and the filter after each drawing, which lets a rebuilt calendar open at the same
 * place. Derived views can replace the drawing, selection and resize hooks.
 */
import { html, nothing } from 'lit-html';
import { AnyList, type AnyRecord } from '../data';
import { dayFirst, dayOf, momentOf } from '../entity';
import { alert, holdPlace, onWake, Region, View, type AnyView } from '../views';
import { calendarBus } from './bus';
import type { CalendarOptions, EventRecord, PluginApp } from './options';
import { CalendarWidget } from './widget';
import type { CalendarCommands, Entry, Selection, ShownView, ViewType, WidgetSettings } from './widget/settings';

export interface CalendarViewOptions {
  /** The calendar record; its `name` is the heading. */
  model?: AnyRecord;
  collection?: AnyList;
  config?: Partial<CalendarOptions>;
  pluginApp?: PluginApp;
  calendarApp?: { curCalendarViewType: ViewType | '' };
  curEventsFilter?: AnyRecord;
  filterView?: new (options: { model: AnyRecord }) => AnyView;
  /** Takes the remaining height of a portal page. */
  fills?: boolean;
}

type Command = keyof CalendarCommands;

/** A heading and the calendar under it. What happens there is raised on the calendar bus. */
export class Calendar<Options extends CalendarViewOptions = CalendarViewOptions> extends View<Options> {
  static override className = 'card calendar red-marks';
  static override redrawOn = { model: 'change:name sync' };

  /** Covers the calendar, which is still where it was when the form closes. */
  readonly eventEditOrDisplayRegion = new Region(Object.assign(document.createElement('div'), { className: 'calendar-form' }));
  private widget?: CalendarWidget;
  /**
   * Starts as true to match `editable` and `selectable` in `getCalendarOptions`; the three must
   * agree.
   */
  private isPlanner = true;
  private focusedBeforeForm?: Element | null;

  /** For a derived view that draws entries in its own way. */
  renderEventOnMonthView?(entry: Entry, el: HTMLElement, filter?: AnyRecord): void;
  renderEventOnWeekView?(entry: Entry, el: HTMLElement, filter?: AnyRecord): void;
  renderEventOnDayView?(entry: Entry, el: HTMLElement, filter?: AnyRecord): void;
  /** The view to change to when the window changes its size, and what else is to happen then. */
  getView?(): ViewType | undefined;
  windowResize?(type?: ViewType): void;

  constructor(options: Options) {
    super(options);
    this.el.classList.toggle('fills', !!options.fills);
  }

  /**
   * The widget is made at first use and then kept, so `fullCalendar` works even before the first
   * render. Later changes must go through the widget's own commands.
   */
  get calendar() {
    return (this.widget ??= new CalendarWidget(this.getCalendarOptions()));
  }

  override template() {
    return html`
      <header><h1>${this.options.model?.text('name')}</h1><div class="end">${this.tools()}</div></header>
      ${this.place('calendar', () => this.calendar)}
      ${this.place('form', () => this.eventEditOrDisplayRegion)}`;
  }

  override onShow() {
    onWake(this, () => this.fullCalendar('refetchEvents'));
    // The listener sits on the window, which outlives the view, so it is tied to the view's
    // signal.
    window.addEventListener('resize', () => this.onResize(), { signal: this.signal });
  }

  /**
   * Runs a widget command by its name, with arguments and result typed by that name:
   * `fullCalendar('refetchEvents')` calls the method of that name with the widget as `this`.
   */
  fullCalendar<Name extends Command>(command: Name, ...given: Parameters<CalendarCommands[Name]>): ReturnType<CalendarCommands[Name]> {
    return Reflect.apply(this.calendar[command], this.calendar, given);
  }

  /** Read once. A derived view replaces the whole set. */
  getCalendarOptions(): WidgetSettings {
    const { config, calendarApp, curEventsFilter } = this.options;
    return {
      // The answer does not come as a return value: the application fetches, then hands the
      // entries to `request.callback`.
      entries: request => calendarBus.trigger('trigger:getEvents', request),
      view: calendarApp?.curCalendarViewType || config?.defaultView,
      date: momentOf(curEventsFilter?.get('start_date')),
      allDaySlot: config?.allDaySlot,
      header: { start: 'prev,next,today', center: 'title', end: 'month,week,day' },
      editable: true,
      resizable: true,
      selectable: true,
      drawEntry: (entry, el, { type }) => this.drawEntry(entry, el, type),
      dayClick: date => this.calendar.gotoDate(date),
      entryClick: (entry, event, view) => this.onEntryClick(entry, event, view),
      entryMoved: (entry, _, revert) => this.onEntryMoved(entry, revert),
      select: (selection, event, view) => this.onSelect(selection, event, view),
      // Runs after each drawing, and so also keeps the filter's start date in step when the user
      // pages to other dates.
      viewDrawn: ({ type }) => {
        if (calendarApp) calendarApp.curCalendarViewType = type;
        this.updateFilterStartDate();
      },
    };
  }

  /** Replaces the entries of these records. */
  onSyncEvents(given: EventRecord | AnyList) {
    const records: Iterable<EventRecord> = given instanceof AnyList ? given : [given];
    // A record may give several entries or none; one without `toFullCalendar` is passed over.
    this.calendar.putEvents([...records].flatMap(record => record.toFullCalendar?.() ?? []));
  }

  addEventToCalendar(entry: Entry) {
    this.calendar.putEvents([entry]);
  }

  showEventEditView(view: AnyView) {
    // Kept from the first form on: when an edit form replaces a display, the focus is already
    // inside the region, and that element will be gone at closing.
    this.focusedBeforeForm ??= document.activeElement;
    this.eventEditOrDisplayRegion.show(view);
    // Skips disabled and read-only inputs, so a form that can only be read gets the focus on its
    // heading instead.
    const field = view.el.querySelector<HTMLElement>('input:enabled:not([readonly])');
    if (field) field.focus();
    else holdPlace(view.el.querySelector('h2') ?? view.el); // An entry is read from its name on.
  }

  /**
   * May be called with no form open; then there is no remembered element and the focus stays where
   * it is. Forgetting the element lets the next form remember a new one.
   */
  hideEventEditView() {
    this.eventEditOrDisplayRegion.reset();
    if (this.focusedBeforeForm instanceof HTMLElement) this.focusedBeforeForm.focus();
    this.focusedBeforeForm = undefined;
  }

  updateFilterStartDate() {
    // Before the widget has a view there is no date, and the filter keeps the one it has.
    const date = this.calendar.getView()?.date;
    if (date) this.options.curEventsFilter?.set({ start_date: dayFirst(dayOf(date)) });
  }

  onClickExistingEvent(entry: Entry, _event: Event, _view: ShownView) {
    calendarBus.trigger('trigger:clickExistingEvent', {
      event: entry,
      isOccurrence: !!entry.isOccurrence,
      recurringEvent: entry.recurringEvent,
    });
  }

  /**
   * By default the three selection hooks do the same; they are separate so that a derived view can
   * change one kind of view alone.
   */
  onSelectNewEventOnMonthView(selection: Selection, _event: Event, _view: ShownView) {
    selectNewEvent(selection);
  }
  onSelectNewEventOnWeekView(selection: Selection, _event: Event, _view: ShownView) {
    selectNewEvent(selection);
  }
  onSelectNewEventOnDayView(selection: Selection, _event: Event, _view: ShownView) {
    selectNewEvent(selection);
  }

  /** What stands beside the heading. */
  protected tools(): unknown {
    // The filter needs both its record and a view class; with either missing, only the toggle
    // stands here.
    const { curEventsFilter: model, filterView: Filter } = this.options;
    return html`
      ${model && Filter ? this.place('filter', () => new Filter({ model })) : nothing}
      <button type="button" class="button small quiet toggle-edit" aria-pressed=${this.isPlanner} @click=${this.togglePlanner}>
        todo :Toggle Planner/Viewer
      </button>`;
  }

  /** A viewer neither moves entries nor selects dates. */
  private togglePlanner() {
    this.isPlanner = !this.isPlanner;
    // The widget read its settings once, so it must be told of both changes. The render afterwards
    // only brings the button's pressed state up to date.
    this.calendar.option('editable', this.isPlanner);
    this.calendar.option('selectable', this.isPlanner);
    this.render();
  }

  private drawEntry(entry: Entry, el: HTMLElement, type: ViewType) {
    const filter = this.options.curEventsFilter;
    el.setAttribute('unique-event-id', String(entry.id));
    // Matching by beginning lets every type that starts with "week" or "day" share one hook.
    // Without a hook the entry stays as the widget drew it.
    if (type === 'month') this.renderEventOnMonthView?.(entry, el, filter);
    else if (type.startsWith('week')) this.renderEventOnWeekView?.(entry, el, filter);
    else if (type.startsWith('day')) this.renderEventOnDayView?.(entry, el, filter);
  }

  private onEntryClick(entry: Entry, event: Event, view: ShownView) {
    if (event instanceof MouseEvent && event.ctrlKey) void alert('Ctrl + Click. Todo: Multiple selections');
    else this.onClickExistingEvent(entry, event, view);
    // Marks the entry after either kind of click. The occurrence flag goes along because the id
    // alone may not tell an occurrence from its series.
    this.calendar.choose(entry.id, entry.isOccurrence);
  }

  /** Only a save moves an event: an entry left at its new place would look stored. */
  private onEntryMoved(entry: Entry, revert: () => void) {
    // Read before `revert`, which puts the entry back. Dragged from nine to eleven, the entry
    // returns to nine while the event carries eleven to the edit form as the proposed time.
    const { start, end, allDay, isOccurrence = false } = entry;
    revert();
    calendarBus.trigger('trigger:onClickEditEvent', entry, isOccurrence, { start, end, allDay });
  }

  /**
   * The type must match exactly here; a selection in some other view raises nothing.
   */
  private onSelect(selection: Selection, event: Event, view: ShownView) {
    if (view.type === 'month') this.onSelectNewEventOnMonthView(selection, event, view);
    else if (view.type === 'week') this.onSelectNewEventOnWeekView(selection, event, view);
    else if (view.type === 'day') this.onSelectNewEventOnDayView(selection, event, view);
  }

  private onResize() {
    // Both hooks are optional. `windowResize` runs after the change of view, and also when there
    // is no type to change to.
    const type = this.getView?.();
    if (type) this.calendar.changeView(type);
    this.windowResize?.(type);
  }
}

const selectNewEvent = (selection: Selection) => calendarBus.trigger('trigger:selectNewEvent', selection);
