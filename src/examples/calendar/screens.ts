/*
 * Shows a calendar of activities in a tile, with forms for a new event and a new calendar. `start`
 * subscribes to the admin channel once for the tile, so that a save or a cancel in either form
 * leads back to the calendar at the empty route. The tile's settings say which calendar is shown
 * and which one new events join.
 */
import { html } from 'lit-html';
import { Calendar, CalendarExtension, coreEventOf, type CalendarOptions } from '../../lib/calendar';
import { CalendarAdmin, PatternEventEdit } from '../../lib/calendar/admin';
import { listOf, recordOf, type RecordOf } from '../../lib/data';
import { dayOf } from '../../lib/entity';
import { screens, type TileApplication } from '../../lib/shell';
import { showMessage } from '../../lib/views';
import { Activity } from './activity';

interface Given {
  tile: TileApplication;
  settings: RecordOf<'Examples.CalendarTile'>;
}

/**
 * `Activity.toFullCalendar` reads the event and its occurrences, so both have to come along with
 * each activity.
 */
const expand = ['event', 'event.event_occurrences', 'event.recurring_pattern', 'event.calendars'];

export default screens({
  title: 'Calendar',
  needs: { settings: (tile: TileApplication) => tile.record('Examples.CalendarTile') },
  routes: { '': showCalendar, 'event/create': showCreateEvent, 'calendar/create': showCreateCalendar },

  start({ tile }) {
    const { vent } = CalendarAdmin.getChannel();
    tile.listenTo(vent, 'trigger:onSaveEvent', () => showMessage('success', 'The event has been saved.'));
    tile.listenTo(vent, 'trigger:onSaveCalendar', () => showMessage('success', 'The calendar has been saved.'));
    tile.listenTo(vent, 'trigger:onSaveEvent trigger:onSaveCalendar trigger:clickCancel', () => tile.navigate(''));
    // `showCalendar` starts the extension anew on each visit, so it is stopped when the route is
    // left as well as when the tile stops.
    tile.on('route stop', () => CalendarExtension.stop());
  },
});

function showCalendar({ tile, settings }: Given) {
  // Declared inside the function because its link needs this tile's `href`.
  class WithCreateButton extends Calendar {
    protected override tools() {
      return html`<a class="button small" href=${tile.href('event/create')}>Create Event</a>`;
    }
  }
  const options: CalendarOptions = {
    tileRegion: tile.region,
    model: settings,
    fetchCalendarOnStart: false,
    collection: listOf('Examples.Activity'),
    eventModel: Activity,
    customCalendarView: WithCreateButton,
    customEventEditView: PatternEventEdit,
    pluginApp: {
      // Adds to the given parameters in place, so whatever they already hold besides `expand` is
      // kept.
      customExpandParams: (_, parameters) => Object.assign(parameters, { expand }),
      customNewEventStucture: activity => coreEventOf(activity)?.set(onCalendar(settings)),
    },
  };
  CalendarExtension.start(options);
}

function showCreateEvent({ tile: { region }, settings }: Given) {
  const model = recordOf('Core.Event', { ...onCalendar(settings), start_date: dayOf(), end_date: dayOf() });
  // The form edits a plain Core event. Saving wraps it in a new activity, as the calendar lists
  // activities and would not show an event without one.
  CalendarAdmin.showCreateEvent({ model, region, save: event => new Activity().save({ _event_id: event }) });
}

function showCreateCalendar({ tile: { region } }: Given) {
  CalendarAdmin.showCreateCalendar({ model: recordOf('Core.Calendar'), region });
}

/**
 * Gives a list in either case: calendar 7 becomes `[7]`, and no calendar becomes `[]` rather than
 * `[null]`.
 */
const onCalendar = (settings: Given['settings']) => ({ calendars: [settings.get('calendar_id') ?? []].flat() });
