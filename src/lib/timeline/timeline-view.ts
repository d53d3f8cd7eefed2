import { html, nothing } from 'lit-html';
import { listOf, recordOf } from '../data';
import { formatDate } from '../dates';
import { compareIds } from '../entity';
import { confirm, showMessage, View } from '../views';
import { itemsOf, movedDate, type Entries, type Item, type Reminders } from './items';
import { Track } from './track';

interface Options {
  collection: Entries;
  /** Those that belong to no entry. */
  reminders: Reminders;
  /** The same items as a plain list, below. */
  showListView?: boolean;
}

/** Dated entries and the sendings of their reminders along a time axis. Sendings that are still to come can be moved and deleted. */
export class TimelineItemView extends View<Options> {
  static override className = 'stack';
  static override redrawOn = {};

  private items = itemsOf(this.options.collection, this.options.reminders);
  private track = this.makeTrack();

  /** Starts afresh from the two lists. */
  renderTimeline() {
    this.items = itemsOf(this.options.collection, this.options.reminders);
    this.track = this.makeTrack();
    this.render();
  }

  override template() {
    return html`
      <div id="veska-timeline-view">${this.place(this.track, () => this.track)}</div>
      ${this.options.showListView ? html`<ul id="veska-timeline-list">${this.items.map(listed)}</ul>` : nothing}`;
  }

  private makeTrack() {
    return new Track({ items: () => this.items, move: (item, to) => this.move(item, to), remove: item => this.remove(item) });
  }

  private async move(item: Item, to: number) {
    if (to < Date.now()) return showMessage('alert', 'A reminder cannot be moved into the past.');
    await item.sending!.schedule.update({ date: movedDate(item, to) });
    showMessage('success', 'The reminder has been moved.');
    item.start = to;
    this.show(this.items.toSorted((a, b) => b.start - a.start));
  }

  /** A reminder goes with its last sending, of which the axis need not show all. */
  private async remove(item: Item) {
    const { schedule, reminderId } = item.sending!;
    const question = `Delete the reminder of ${formatDate(new Date(item.start), 'DD-MM-YYYY HH:mm')}?`;
    if (!(await confirm(question, { title: item.content || 'Reminder', warning: true }))) return;
    await schedule.destroy();
    showMessage('success', 'The reminder has been deleted.');
    this.show(this.items.filter(other => other !== item));
    if (this.items.some(({ sending }) => compareIds(sending?.reminderId, reminderId))) return;
    const others = await listOf('Core.ReminderSchedule').fetch({ where: { reminder_id: reminderId } });
    if (!others.length) await recordOf('Core.Reminder', { id: reminderId }).destroy();
  }

  private show(items: Item[]) {
    this.items = items;
    this.track.render();
    this.render();
  }
}

const listed = ({ sending, action, start, content, description }: Item) => html`
  <li class=${sending ? 'reminder' : 'timeline'} data-action=${action || nothing}>
    <span class="date">${formatDate(new Date(start), 'DD/MM/YYYY')}</span>
    ${content ? html`<span class="content">${content}</span>` : nothing}
    ${description ? html`<span class="description">${description}</span>` : nothing}
  </li>`;
