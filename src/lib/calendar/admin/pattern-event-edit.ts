import { recordOf, type RecordOf } from '../../data';
import { calendarBus } from '../bus';
import { coreEventOf } from '../core-event';
import { EventEdit } from '../event-edit';
import { CreateEvent } from './create-event';

/** For a calendar's `customEventEditView`: its usual frame around the form that has the recurring pattern. */
export class PatternEventEdit extends EventEdit {
  protected override form() {
    const { model: host, readonly } = this.options;
    const model = (coreEventOf(host) ?? recordOf('Core.Event')) as RecordOf<'Core.Event'>; // The calendar knows it by its key only.
    const form = new CreateEvent({ model, readonly, save: event => this.save(host.copy().set({ _event_id: event })) });
    return form.on('trigger:formCancel', () => calendarBus.trigger('trigger:clickCancel'));
  }
}
