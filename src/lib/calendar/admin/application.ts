import { Emitter, recordOf, type RecordOf } from '../../data';
import { matchRoute, type TileApplication } from '../../shell';
import { traced } from '../../traced';
import type { Region } from '../../views';
import { RecurringTypeEnum } from '../core-event';
import { CreateCalendar } from './create-calendar';
import { CreateEvent, type CreateEventOptions } from './create-event';

export const ExtensionCalendarRouter = { 'event/create': 'showCreateEvent' } as const;

const vent = new Emitter();
const routing = new Emitter();

/**
 * The forms that make Core events and calendars, for a host that has loaded Core's late definitions.
 * Its bus raises "trigger:onSaveEvent" and "trigger:onSaveCalendar" with what was saved, and "trigger:clickCancel".
 */
export const CalendarAdmin = {
  /** The calendar view's coding. The forms here store words instead. */
  RecurringTypeEnum,
  getChannel: () => ({ name: 'VESKA.Extension.Calendar.Admin.channel', vent }),

  /** Follows a tile's routes until the tile stops: each shows its form for a new record. */
  start(tile: Emitter & Pick<TileApplication, 'region'>) {
    const follow = (route: string) => {
      const [, operation] = Object.entries(ExtensionCalendarRouter).find(([pattern]) => matchRoute(pattern, route)) ?? [];
      if (operation) CalendarAdmin[operation]({ model: recordOf('Core.Event'), region: tile.region });
    };
    traced('Extension.Calendar', 'onStart', () =>
      routing.stopListening().listenTo(tile, 'route', follow).listenTo(tile, 'stop', CalendarAdmin.stop),
    );
  },

  stop: () => traced('Extension.Calendar', 'onStop', () => routing.stopListening()),

  showCreateEvent({ region, ...options }: CreateEventOptions & Shown) {
    region.show(announcing(new CreateEvent({ heading: 'Create Event', ...options }), 'trigger:onSaveEvent'));
  },

  showCreateCalendar({ region, model }: { model: RecordOf<'Core.Calendar'> } & Shown) {
    region.show(announcing(new CreateCalendar({ model }), 'trigger:onSaveCalendar'));
  },
};

interface Shown {
  region: Region;
}

function announcing<Form extends Emitter>(form: Form, saved: string) {
  form.on('trigger:formSubmit', record => vent.trigger(saved, record));
  form.on('trigger:formCancel', () => vent.trigger('trigger:clickCancel'));
  return form;
}
