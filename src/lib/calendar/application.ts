import type { AnyRecord, SaveOptions } from '../data';
import { matchRoute } from '../shell';
import { traced } from '../traced';
import { mayLeave, reportFailure } from '../views';
import { calendarBus, type Waiting } from './bus';
import { Calendar } from './calendar-view';
import { EventEditing } from './editing';
import { EventFilterView } from './event-filter-view';
import { ExtensionCalendarRouter, type CalendarOptions, type EventRecord } from './options';
import { entriesOf, fetchEvents } from './ranges';
import type { EntryRequest, ViewType } from './widget/settings';

let running: CalendarApplication | undefined;

/** A host starts it, and stops it when it goes itself. The bus serves one calendar, so a start ends the one before it. */
export const CalendarExtension = {
  getChannel: () => ({ name: 'VESKA.Extension.Calendar.channel', vent: calendarBus }),

  start(options: CalendarOptions) {
    const application = new CalendarApplication({ fetchCalendarOnStart: true, initialiseCalendarView: true, ...options });
    // A ready view without a collection asks its host, so the bus is left to the calendar that stands beside it.
    if (application.config.initialiseCalendarView || options.collection) {
      CalendarExtension.stop();
      running = application;
    }
    traced('Extension.Calendar', 'onStart', () => application.start());
    return application;
  },

  stop() {
    running?.stop();
  },
};

/** Shows a calendar in its host's region, and answers what that calendar asks on the bus. */
export class CalendarApplication extends EventEditing {
  readonly vent = calendarBus;
  /** These two outlive a rebuilt calendar, which so opens where the last one stood. */
  curEventsFilter = this.config.filterModel && new this.config.filterModel();
  curCalendarViewType: ViewType | '' = '';
  curUsageScenario: unknown;

  private answerBus() {
    const answers: { [event: string]: (...details: any[]) => unknown } = {
      // Each event tells something else.
      'trigger:getEvents': this.getEvents,
      'trigger:filterChanged': this.onceFormIsFree(this.onfilterChange),
      'trigger:showCalendar': this.showCalendar,
      'trigger:selectNewEvent': this.onceFormIsFree(this.onSelectNewEvent),
      'trigger:clickExistingEvent': this.onceFormIsFree(this.onClickExistingEvent),
      'trigger:onClickEditEvent': this.onEditEvent,
      'trigger:onShowEditEvent': this.showEditEvent,
      'trigger:clickConfirm': ({ event, options, waitFor }: { event: EventRecord; options?: SaveOptions } & Waiting) =>
        handOver(this.onEventEditConfirm({ event, options }), { waitFor }),
      'trigger:clickCancel': this.onEventEditCancel,
      'trigger:deleteEvent': (record: EventRecord, waiting?: Waiting) => handOver(this.onDeleteEvent(record), waiting),
    };
    for (const [event, answer] of Object.entries(answers)) {
      this.listenTo(calendarBus, event, (...details) => Promise.resolve(answer.apply(this, details)).catch(reportFailure));
    }
  }

  start() {
    if (running === this) this.answerBus();
    const { tile } = this.config;
    const follow = (route: string) => this.enter(route).catch(reportFailure);
    if (tile) this.listenTo(tile, 'route', follow).listenTo(tile, 'stop', this.stop);
    void follow(tile?.route ?? '');
  }

  stop() {
    if (running === this) running = undefined;
    this.turn++;
    traced('Extension.Calendar', 'onStop', () => this.stopListening());
  }

  async showCalendar(scenario?: unknown) {
    const turn = ++this.turn;
    this.curUsageScenario = scenario;
    if (this.config.fetchCalendarOnStart) await this.config.model?.fetch();
    if (turn === this.turn) this.renderCalendar();
  }

  renderCalendar() {
    const { config, curEventsFilter } = this;
    const {
      model,
      collection,
      pluginApp,
      customCalendarView: given = Calendar,
      customEventFilterView: filterView = EventFilterView,
    } = config;
    const isReady = given instanceof Calendar;
    if (!isReady && !config.initialiseCalendarView)
      throw new Error('Without initialiseCalendarView, customCalendarView must be a ready view');
    const view = isReady ? given : new given({ config, model, collection, pluginApp, calendarApp: this, curEventsFilter, filterView });
    // A ready view is not built anew: it would keep its open form and its old entries.
    if (view === this.calendarView) {
      view.hideEventEditView();
      view.fullCalendar('refetchEvents');
    }
    this.calendarView = view;
    config.tileRegion.show(view);
    calendarBus.trigger('trigger:calendarRendered', model);
  }

  async getEvents(request: EntryRequest) {
    await fetchEvents(request, this.config, this.curEventsFilter);
    request.callback(entriesOf(this.config));
  }

  onfilterChange(filter: AnyRecord) {
    this.curEventsFilter = filter;
    this.renderCalendar();
  }

  async pageNotFound() {
    const { pluginApp } = this.config;
    this.setRoute('', { replace: true }); // Or Back would lead to the unknown route, and from there here again.
    if (pluginApp?.pageNotFound) pluginApp.pageNotFound();
    else await this.showCalendar();
  }

  /** For a press that would take the open event off the page. */
  private onceFormIsFree<Given extends unknown[]>(step: (...given: Given) => unknown) {
    return async (...given: Given) => (await mayLeave(...(this.eventEditView ? [this.eventEditView.el] : []))) && step.apply(this, given);
  }

  private async enter(route: string) {
    const routes = Object.entries(this.config.customCalendarRouter ?? ExtensionCalendarRouter);
    const [pattern = '', operation] = routes.find(([pattern]) => matchRoute(pattern, route)) ?? [];
    if (operation === 'fetchEditEvent' && !this.calendarView) {
      const showing = this.showCalendar(); // A form stands in its calendar.
      const { turn } = this;
      await showing;
      if (turn !== this.turn) return; // Going on would keep a newer route from showing the calendar.
    }
    if (operation) await this[operation](Object.values(matchRoute(pattern, route)!)[0]);
  }
}

const handOver = (work: Promise<unknown>, { waitFor }: Waiting = {}) => (waitFor ? waitFor(work) : work);
