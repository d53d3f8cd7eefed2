import earlier from '@tabler/icons/outline/chevron-left.svg?raw';
import later from '@tabler/icons/outline/chevron-right.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { icon } from '../../views';
import { DropDown } from '../choices/drop-down';
import { calendarViews, cellsOf, isWithin, viewNames, type Limits, type ViewName } from './calendar-views';

export interface CalendarSettings {
  /** The view that opens, the finest and the coarsest: by name, or 0 (hour) to 4 (decade). */
  startView: ViewName | number;
  minView: ViewName | number;
  maxView: ViewName | number;
  /** 0 is Sunday. */
  weekStart: number;
  closeButton: boolean;
  /** Closes when the person goes elsewhere. */
  autoclose: boolean;
}
interface DatePanelOptions extends CalendarSettings {
  limits: Limits;
  /** Off where the day of the value does not matter. */
  showsDay: boolean;
  read(text: string): Date | undefined;
  onPick(date: Date): void;
  /** Whether the field may be left empty. */
  mayClear(): boolean;
  onClear(): void;
}

const weekdays = ['Su', 'Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa'];
const levelOf = (view: ViewName | number) => (typeof view === 'number' ? view : viewNames.indexOf(view));

/** The calendar under a date field. Choosing goes from the view on show down to the finest one, which gives the date. */
export class DatePanel extends DropDown<DatePanelOptions> {
  static override className = 'date-panel';

  private level = 0;
  private cursor = new Date();
  /** The arrow keys belong to the text until Down is pressed. */
  private hasKeys = false;

  private get view() {
    return calendarViews[viewNames[this.level]!];
  }
  private get firstLevel() {
    return Math.max(levelOf(this.options.startView), levelOf(this.options.minView));
  }
  private get chosen() {
    return this.options.read(this.input?.value ?? '');
  }

  override open() {
    this.level = this.firstLevel;
    this.hasKeys = false;
    // Whoever picks an hour and goes on means the full hour, not the minutes of now.
    this.cursor = this.chosen ?? calendarViews.day.cellOf(new Date());
    this.keepWithinLimits();
    super.open();
  }

  protected content() {
    const cells = cellsOf(this.view, this.cursor);
    const marks = {
      active: this.hasKeys ? this.cursor : undefined,
      chosen: this.chosen,
      now: this.options.showsDay ? new Date() : undefined,
    };
    return html`
      ${this.options.showsDay ? this.header() : nothing}
      <div role="listbox" aria-label=${this.view.title(this.cursor)} style="--columns: ${this.view.columns}">
        ${this.view === calendarViews.month ? this.weekdays(cells[0]!) : nothing}
        ${cells.map(cell => this.cell(cell, marks))}
      </div>
      ${
        this.chosen && this.options.mayClear()
          ? html`<footer><button type="button" class="button small quiet" tabindex="-1" @click=${this.clear}>Clear</button></footer>`
          : nothing
      }`;
  }

  // The calendar would lie over the message that says what is wrong: there it waits for a press.
  protected onFocus() {
    if (this.input?.ariaInvalid !== 'true') this.onClick();
  }
  protected override onClick() {
    if (!this.isOpen) this.open();
  }
  protected onInput() {
    this.level = this.firstLevel; // A day that was chosen before no longer counts.
    if (this.chosen || !this.isOpen || this.hasKeys) this.open();
    else this.render();
  }
  protected override onBlur() {
    if (!this.options.autoclose) return;
    // Whoever has chosen the day may leave the time as it is, and go on to the next field.
    const isDayChosen = this.isOpen && this.level < Math.min(levelOf('month'), levelOf(this.options.startView));
    this.close();
    if (isDayChosen) this.options.onPick(this.cursor);
  }

  protected onKey({ key, shiftKey }: KeyboardEvent) {
    const { columns, addCells, addPages } = this.view;
    const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[key];
    const pages = { PageUp: -1, PageDown: 1 }[key];
    if (key === 'ArrowDown' && !(this.isOpen && this.hasKeys)) return this.takeKeys();
    if (key === 'Enter' && !this.hasKeys) this.close();
    if (!this.isOpen || !this.hasKeys) return false;
    if (step) this.moveTo(addCells(this.cursor, step));
    if (pages) this.moveTo(addPages(this.cursor, shiftKey ? pages * 12 : pages));
    if (key === 'Enter') this.choose(this.view.cellOf(this.cursor));
    return !!step || !!pages || key === 'Enter';
  }

  private header() {
    const isCoarsest = this.level >= levelOf(this.options.maxView);
    return html`<header>
      ${this.turner(-1, 'Earlier', earlier)}
      <button type="button" class="title" tabindex="-1" aria-live="polite" ?disabled=${isCoarsest} @click=${this.zoomOut}>${this.view.title(this.cursor)}</button>
      ${this.turner(+1, 'Later', later)}
      ${
        this.options.closeButton
          ? html`<button type="button" class="round" tabindex="-1" aria-label="Close" @click=${this.close}>${icon(cross)}</button>`
          : nothing
      }
    </header>`;
  }

  private turner(pages: number, name: string, picture: string) {
    const { addPages, pageOf } = this.view;
    const page = addPages(pageOf(this.cursor), pages);
    return html`<button type="button" class="round" tabindex="-1" aria-label=${name}
      ?disabled=${!isWithin(this.options.limits, page, addPages(page, 1))}
      @click=${() => this.moveTo(addPages(this.cursor, pages))}>${icon(picture)}</button>`;
  }

  private weekdays(firstDay: Date) {
    const { weekStart } = this.options;
    const blanks = Array.from({ length: (firstDay.getDay() - weekStart + 7) % 7 }, () => html`<span></span>`);
    return html`${weekdays.map((_, position) => html`<small aria-hidden="true">${weekdays[(position + weekStart) % 7]}</small>`)}${blanks}`;
  }

  private cell(cell: Date, { active, chosen, now }: { active?: Date; chosen?: Date; now?: Date }) {
    const { addCells, cellOf, name, text } = this.view;
    const holds = (date?: Date) => !!date && +cellOf(date) === +cell;
    return html`<button type="button" role="option" tabindex="-1" id="${this.el.id}-${this.level}-${+cell}" class=${holds(active) ? 'active' : ''}
      aria-label=${name(cell)} aria-selected=${holds(chosen)} aria-current=${holds(now) ? 'date' : nothing}
      ?disabled=${!isWithin(this.options.limits, cell, addCells(cell, 1))} @click=${() => this.choose(cell)}>${text(cell)}</button>`;
  }

  private takeKeys() {
    if (!this.isOpen) this.open();
    this.hasKeys = true;
    this.render();
    return true;
  }

  private zoomOut() {
    this.level++;
    this.render();
  }

  private clear() {
    this.close();
    this.options.onClear();
  }

  private choose(cell: Date) {
    if (this.level <= levelOf(this.options.minView)) {
      this.close();
      return this.options.onPick(cell);
    }
    // What was chosen further down stays, so that two more presses of Enter confirm it.
    const moved = this.view.carriedTo(cell, this.cursor);
    this.level--;
    this.moveTo(moved);
  }

  private moveTo(date: Date) {
    this.cursor = date;
    this.keepWithinLimits();
    this.render();
  }

  private keepWithinLimits() {
    const { first, last } = this.options.limits;
    if (isWithin({ first, last }, this.cursor, new Date(+this.cursor + 1))) return;
    this.cursor = first && this.cursor < first ? first : last!;
  }
}
