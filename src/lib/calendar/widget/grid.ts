import { createCalendar, DayGrid, destroyCalendar, Interaction, List, TimeGrid, type Calendar } from '@event-calendar/core';
import { formatDate } from '../../dates';
import { dayOf } from '../../entity';
import { crowdsIn, haveDaysInCommon } from './crowds';
import type { Entries } from './entries';
import './grid.css';
import { keepRows } from './rows';
import type { Entry, ShownView, ViewType, WidgetSettings } from './settings';

const viewNames: { [Type in ViewType]: string } = {
  month: 'dayGridMonth',
  week: 'timeGridWeek',
  day: 'timeGridDay',
  weekWithoutTimes: 'dayGridWeek',
  dayWithoutTimes: 'dayGridDay',
  list: 'listMonth',
};

const slotMinutes = 30;
const few = 10;

const house: Calendar.Options = {
  locale: 'en-AU',
  // Leaves times as the clock shows them. By the local zone, the package has "now" an hour off when the clocks are about to change.
  timeZone: 'UTC',
  firstDay: 1,
  height: '100%',
  dayMaxEvents: true,
  eventFilter: ({ event: { extendedProps }, view }) => !(view.type === viewNames.month ? extendedProps.isFolded : extendedProps.isLink),
  moreLinkContent: ({ num }) => ({ html: `+${num}<span> more</span>` }),
  nowIndicator: true,
  slotDuration: { minutes: slotMinutes },
  scrollTime: '07:45:00',
  eventTimeFormat: { hour: 'numeric', minute: '2-digit' },
  views: { timeGridWeek: { dayHeaderFormat: { weekday: 'short', day: 'numeric' } } },
  buttonText: usual => ({ ...usual, today: 'today', dayGridMonth: 'month', timeGridWeek: 'week', timeGridDay: 'day', listMonth: 'list' }),
};

/** The only place that knows the package which draws calendars. */
export class Grid {
  private readonly calendar: Calendar;
  private readonly ended = new AbortController();
  private isEditable: boolean;
  private isCrowded = false;

  constructor(
    private readonly el: HTMLElement,
    private readonly settings: WidgetSettings,
    private readonly entries: Entries,
  ) {
    this.isEditable = !!settings.editable;
    this.calendar = createCalendar(el, [DayGrid, Interaction, List, TimeGrid], { ...house, ...this.layout(), ...this.handlers() });
    const { signal } = this.ended;
    keepRows(el, signal);
    this.mark(() => false);
    window.addEventListener('beforeprint', () => this.print(true), { signal });
    window.addEventListener('afterprint', () => this.print(false), { signal });
  }

  get view(): ShownView {
    const { type: name, activeStart: start, activeEnd: end } = this.calendar.getView();
    const type = (Object.keys(viewNames) as ViewType[]).find(own => viewNames[own] === name)!;
    return { type, start, end, date: new Date(this.calendar.getOption('date')!) };
  }

  get scrollArea() {
    return this.el.querySelector<HTMLElement>('.ec-main') ?? undefined;
  }

  drawEntries() {
    const crowds = crowdsIn(this.entries.all);
    const folded = new Set(crowds.flat());
    const events = this.entries.all.flatMap(entry => {
      const { title, start, end, allDay = false, editable = true } = entry;
      if (!start) return [];
      const isMovable = this.isEditable && editable;
      const rights = { startEditable: isMovable, durationEditable: isMovable && !!this.settings.resizable };
      // Handed over in a function: the package would wrap an object, and give back another one.
      const extendedProps = { entry: () => entry, isFolded: folded.has(entry) };
      // Without a text the package draws a line that nobody can read or press.
      return [{ title: title || 'No name', start, end: end && end > start ? end : start, allDay, ...rights, extendedProps }];
    });
    this.fillUnseen();
    this.el.classList.toggle('shares-days', haveDaysInCommon(this.entries.all));
    // In a low window the package would fold our links too, and count each as one entry.
    this.isCrowded = crowds.length > 0;
    this.calendar.setOption('dayMaxEvents', !this.isCrowded);
    this.calendar.setOption('events', [...events, ...crowds.map(linkTo)]);
  }

  /** The package lays the month out anew after every entry that it adds. Hidden until the next frame, they are laid out once. */
  private fillUnseen() {
    if (this.entries.all.length <= few || this.el.classList.contains('filling')) return;
    this.el.classList.add('filling');
    this.stackAnew();
  }

  private readonly stackAnew = () => {
    requestAnimationFrame(() => {
      this.el.classList.remove('filling');
      this.measureAnew();
    });
  };

  /** Has the package measure the entries again. Another gap, by too little to be seen, is the one way to it. */
  private measureAnew() {
    this.calendar.setOption('eventGap', this.calendar.getOption('eventGap') === 1 ? 1.01 : 1);
  }

  /**
   * Nobody can open what is folded on paper, so the package folds nothing there. It prints the entries where they stand on the screen:
   * they are measured as narrow as they will be.
   */
  private print(isOnPaper: boolean) {
    this.el.classList.toggle('on-paper', isOnPaper);
    this.calendar.setOption('dayMaxEvents', !isOnPaper && !this.isCrowded);
    this.calendar.setOption('slotHeight', isOnPaper ? 16 : 24); // The 24 hours of a day fit on a sheet.
    this.measureAnew();
  }

  /** The elements stay, and with them the focus. */
  mark(isMarked: (entry: Entry) => boolean) {
    this.calendar.setOption('eventClassNames', ({ event }) => {
      const entry = entryOf(event);
      if (!entry) return [];
      const { editable, isTentative } = entry;
      const classes = [this.settings.entryClass, isMarked(entry) && 'open', editable === false && 'locked', isTentative && 'tentative'];
      return classes.filter(name => typeof name === 'string');
    });
  }

  option(name: 'selectable' | 'editable', isOn: boolean) {
    if (name === 'selectable') {
      this.calendar.setOption(name, isOn);
      return;
    }
    this.isEditable = isOn;
    this.drawEntries();
  }

  unselect() {
    this.calendar.unselect();
  }
  gotoDate(date: Date) {
    this.calendar.setOption('date', date);
  }
  changeView(type: ViewType) {
    this.calendar.setOption('view', viewNames[type]);
  }
  next() {
    this.calendar.next();
  }
  prev() {
    this.calendar.prev();
  }
  destroy() {
    this.ended.abort();
    void destroyCalendar(this.calendar);
  }

  private layout(): Calendar.Options {
    const {
      view = 'month',
      date = new Date(),
      allDaySlot = true,
      header,
      buttons = {},
      selectable = false,
      unselectAuto = true,
    } = this.settings;
    const named = (part: string) => part.replace(/\w+/g, name => viewNames[name as ViewType] ?? name);
    const headerToolbar = { start: named(header.start), center: named(header.center), end: named(header.end) };
    return {
      view: viewNames[view],
      date: dayOf(date),
      allDaySlot,
      headerToolbar,
      customButtons: buttons,
      selectable,
      unselectAuto,
      selectMinDistance: 20, // The mouse slips under a hasty click. That drags over nothing.
    };
  }

  private handlers(): Calendar.Options {
    const { settings } = this;
    return {
      datesSet: () => {
        this.fillUnseen(); // The entries that are there already are drawn among the new dates.
        this.entries.show(this.view);
        settings.viewDrawn?.(this.view);
      },
      eventDidMount: ({ event, el }) => {
        // Entries lie over the days, not in them: only the eye can tell where one stands.
        el.ariaDescription = formatDate(event.start, 'dddd D MMMM');
        const entry = entryOf(event);
        if (entry) settings.drawEntry?.(entry, el, this.view);
      },
      dateClick: settings.dayClick && (released => this.awaitClick(released)),
      eventClick: ({ event, jsEvent }) => {
        if (event.extendedProps.isLink) this.showDay(event.start);
        else settings.entryClick?.(entryOf(event)!, jsEvent, this.view);
      },
      // Whenever one is taken or let go, the package sets all entries of a month to the top of their days.
      eventDragStart: this.stackAnew,
      eventDragStop: this.stackAnew,
      eventResizeStart: this.stackAnew,
      eventResizeStop: this.stackAnew,
      eventDrop: ({ event, oldEvent }) => this.moved(event, oldEvent),
      eventResize: ({ event, oldEvent }) => this.moved(event, oldEvent),
      select: ({ start, end, allDay, jsEvent }) => settings.select?.({ start, end, allDay }, jsEvent, this.view),
    };
  }

  private showDay(date: Date) {
    this.gotoDate(date);
    this.changeView('day');
  }

  /** The package tells of the release. What opened then would be hit by the click that follows a tap. */
  private awaitClick(released: Calendar.DateClickInfo) {
    const waiting = new AbortController();
    this.el.addEventListener('click', () => this.clicked(released), { once: true, signal: waiting.signal });
    for (const next of ['pointerdown', 'keydown']) this.el.addEventListener(next, () => waiting.abort(), { signal: waiting.signal });
  }

  /** The package selects only by dragging or by a long press, and whoever means one day does neither. */
  private clicked({ date: start, allDay, jsEvent }: Calendar.DateClickInfo) {
    this.settings.dayClick?.(start);
    if (!this.calendar.getOption('selectable')) return;
    const end = new Date(start);
    if (allDay) end.setDate(end.getDate() + 1);
    else end.setMinutes(end.getMinutes() + slotMinutes);
    this.unselect();
    this.settings.select?.({ start, end, allDay }, jsEvent, this.view);
  }

  private moved(event: Calendar.Event, before: Calendar.Event) {
    const shift = Number(event.start) - Number(before.start);
    if (!shift && Number(event.end) === Number(before.end)) return; // Dropped where it was taken.
    const entry = entryOf(event)!;
    const moved = { ...entry, start: event.start, end: event.end };
    this.entries.replace(entry, moved);
    this.settings.entryMoved?.(moved, shift, () => this.entries.replace(moved, entry));
  }
}

/** Stands in the month for the folded entries of a day, and leads to that day. */
function linkTo(crowd: readonly Entry[]): Calendar.EventInput {
  const start = crowd.at(-1)!.start!;
  return { title: `+${crowd.length} more`, start, end: start, editable: false, classNames: ['more'], extendedProps: { isLink: true } };
}

/** The entry that is drawn here. The placeholder of a selection has none, nor has the link to a crowded day. */
const entryOf = ({ extendedProps }: Calendar.Event) => (extendedProps?.entry as (() => Entry) | undefined)?.();
