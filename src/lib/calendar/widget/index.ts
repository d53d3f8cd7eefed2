import type { Id } from '../../entity';
import { Widget, type Part } from '../../views';
import './calendar.css';
import { Entries, isEntryOf } from './entries';
import type { Grid } from './grid';
import type { CalendarCommands, Entry, ViewType, WidgetSettings } from './settings';

/** What draws a calendar is most of its code. A page that will show one fetches it while it finds out whose entries to ask for. */
export const loadGrid = () => import('./grid');

/** A calendar that takes commands at once, while the code that draws it is still on its way. */
export class CalendarWidget implements Part, CalendarCommands {
  private readonly widget = new Widget(undefined, el => this.start(el));
  readonly el = Object.assign(this.widget.el, { className: 'veska-calendar-view' });
  private readonly entries: Entries;
  private grid?: Grid;
  private readonly waiting: ((grid: Grid) => void)[] = [];
  private isRedrawAsked = false;
  private isGone = false;

  constructor(private readonly settings: WidgetSettings) {
    this.entries = new Entries(settings.entries, () => this.rerenderEvents());
  }

  /** The part below the header, which scrolls in views that are too high. */
  get scrollArea() {
    return this.grid?.scrollArea;
  }

  attached() {
    this.widget.attached();
  }

  destroy() {
    this.isGone = true;
    this.grid = undefined;
    this.widget.destroy();
  }

  /** Once, however many entries come or go in a row. */
  rerenderEvents() {
    if (this.isRedrawAsked) return;
    this.isRedrawAsked = true;
    queueMicrotask(() => {
      this.isRedrawAsked = false;
      this.whenDrawn(grid => grid.drawEntries());
    });
  }

  refetchEvents() {
    this.entries.fetch();
  }
  renderEvent(entry: Entry) {
    this.entries.set([...this.entries.all, entry]);
  }
  putEvents(entries: readonly Entry[]) {
    this.entries.put(entries);
  }

  removeEvents(id?: Id, isOccurrence?: boolean) {
    this.entries.set(id === undefined ? [] : this.entries.all.filter(entry => !isEntryOf(entry, id, isOccurrence)));
  }

  choose(id?: Id, isOccurrence?: boolean) {
    this.whenDrawn(grid => grid.mark(entry => isEntryOf(entry, id, isOccurrence)));
  }
  unselect() {
    this.grid?.unselect();
  }
  gotoDate(date: Date) {
    this.whenDrawn(grid => grid.gotoDate(date));
  }
  changeView(type: ViewType) {
    this.whenDrawn(grid => grid.changeView(type));
  }
  next() {
    this.whenDrawn(grid => grid.next());
  }
  prev() {
    this.whenDrawn(grid => grid.prev());
  }
  option(name: 'selectable' | 'editable', isOn: boolean) {
    this.whenDrawn(grid => grid.option(name, isOn));
  }
  getView() {
    return this.grid?.view;
  }

  private whenDrawn(command: (grid: Grid) => void) {
    if (this.grid) command(this.grid);
    else this.waiting.push(command);
  }

  private async start(el: HTMLElement) {
    const { Grid } = await loadGrid();
    if (this.isGone) return {};
    const grid = (this.grid = new Grid(el, this.settings, this.entries));
    for (const command of this.waiting.splice(0)) command(grid);
    return grid;
  }
}
