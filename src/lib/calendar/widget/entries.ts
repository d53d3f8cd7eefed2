import { compareIds, isEmpty, type Id } from '../../entity';
import type { Entry, Span, WidgetSettings } from './settings';

export const isEntryOf = (entry: Entry, id?: Id, isOccurrence = false) => compareIds(entry.id, id) && !!entry.isOccurrence === isOccurrence;

/** The entries of a calendar, and when to ask for more. */
export class Entries {
  all: readonly Entry[] = [];
  private shown?: Span;
  private fetched?: Span;
  private requests = 0;

  constructor(
    private readonly ask: WidgetSettings['entries'],
    private readonly changed: () => void,
  ) {}

  /** Called when these dates have come into sight. */
  show(span: Span) {
    if (this.shown && covers(this.shown, span) && covers(span, this.shown)) return;
    this.shown = span;
    if (!this.fetched || !covers(this.fetched, span)) this.fetch();
  }

  /** Of two overlapping requests the newer one counts, or quick paging would end on another month's entries. */
  fetch() {
    const span = this.shown;
    if (!span) return;
    const turn = ++this.requests;
    const callback = (entries: readonly Entry[]) => {
      if (turn !== this.requests) return;
      this.fetched = span;
      this.set(entries);
    };
    this.fetched = undefined;
    this.ask({ start: span.start, end: span.end, timezone: 'local', callback });
  }

  set(entries: readonly Entry[]) {
    this.all = entries;
    this.changed();
  }

  /** Adds entries, in place of those that their records had. */
  put(entries: readonly Entry[]) {
    const renewed = new Set(entries.map(markOf));
    this.set([...this.all.filter(entry => !renewed.has(markOf(entry))), ...entries]);
  }

  replace(entry: Entry, by: Entry) {
    this.set(this.all.map(one => (one === entry ? by : one)));
  }
}

/** A mark that all entries of one record share. A record without an id is like no other. */
const markOf = (entry: Entry) => (isEmpty(entry.id) ? entry : `${entry.id} ${!!entry.isOccurrence}`);

const covers = (outer: Span, inner: Span) => outer.start <= inner.start && outer.end >= inner.end;
