/*
 * Shows two calendars that get their events in different ways. EventCalendar asks for them over an
 * emitter, and the listeners here answer with the planned entries and react to clicks and drags.
 * DiaryHost gives CalendarExtension a region and the diary's options when it is shown, and stops
 * the application when it is destroyed.
 */
import '../../entities';
import '../../corvanta/model';
import { EventCalendar } from '../../corvanta/events/calendar';
import { CalendarExtension, type CalendarApplication, type CalendarOptions, type Entry, type EntryRequest } from '../../lib/calendar';
import { Emitter, recordOf } from '../../lib/data';
import { momentOf } from '../../lib/entity';
import { confirm, Region, showMessage, View } from '../../lib/views';
import { dayOfMonth, diary } from '../diary';
import { group } from '../example';

const planned: [day: number, time: string, title: string][] = [
  [2, '18:00', 'Welcome barbecue'],
  [4, '20:00', 'Trivia at the long table'],
  [9, '18:00', 'Budgets that survive'],
  [13, '09:00', 'Clothes swap'],
  [17, '17:00', 'Bike repair hour'],
  [17, '18:30', 'Futsal, everybody welcome'],
  [17, '20:00', 'Board games'],
  [19, '19:30', 'Rooftop film night'],
  [23, '18:00', 'Dumplings for beginners'],
  [25, '18:00', 'Portfolio dinner'],
  [27, '11:00', 'Repot your plants'],
];

/**
 * Built anew on every request, with ids counted from 1, so the barbecue is entry 1. The dinner is
 * the one entry that can't be edited, the repair hour the one tentative entry.
 */
const entries = () =>
  planned.map(([day, time, title], at): Entry => {
    const start = momentOf(`${dayOfMonth(day)} ${time}`)!;
    const editable = title !== 'Portfolio dinner';
    const realTitle = editable ? 'Property Wattle House' : 'Portfolio Harbour';
    const isTentative = title === 'Bike repair hour';
    // Each entry lasts 90 minutes. On the 17th the one from 17:00 ends at 18:30, just as the next
    // begins, and that one ends at 20:00 with the third, so the three touch without overlapping.
    return { id: at + 1, title, start, end: new Date(Number(start) + 90 * 60_000), editable, isTentative, realTitle };
  });

function eventCalendar() {
  const vent = new Emitter();
  const calendar = new EventCalendar({ vent, model: recordOf('Corvanta.Calendar', { name: 'Event Calendar' }) });
  vent.on('trigger:getEvents', ({ callback }: EntryRequest) => callback(entries()));
  vent.on('click:button:fullcalendar:addevent', () => showMessage('message', 'A new event would open beside the calendar.'));
  vent.on('click:fullcalendar:event', ({ id }: Entry) => {
    calendar.fullCalendar('choose', id);
    calendar.fullCalendar('option', 'selectable', true);
  });
  // Only a refusal calls `revert`. A confirmed move is stored nowhere, so the next request for
  // events brings the planned time back.
  vent.on('drag:fullcalendar:event', async ({ title }: Entry, _: number, revert: () => void) => {
    if (!(await confirm(`You are about to move "${title}".`, { title: 'Do you want to move this event?' }))) revert();
  });
  return calendar;
}

export class DiaryHost extends View<Partial<CalendarOptions>> {
  application?: CalendarApplication;
  private readonly region = new Region();

  override template() {
    return this.place('calendar', () => this.region);
  }
  override onShow() {
    // The caller's options override the diary's, but `tileRegion` comes last and always stays this
    // view's own region.
    this.application = CalendarExtension.start({ ...diary(), ...this.options, tileRegion: this.region });
  }
  override onDestroy() {
    this.application?.stop();
  }
}

export const events = group({ title: 'Events of the staff', note: 'EventCalendar', isWide: true, examples: { month: eventCalendar } });

export const extension = group({
  title: 'A calendar that edits its own events',
  note: 'CalendarExtension, Calendar, EventEdit',
  isWide: true,
  examples: { diary: () => new DiaryHost({}) },
});
