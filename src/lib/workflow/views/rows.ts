import plus from '@tabler/icons/outline/plus.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { controlsIn, fieldIdOf, fieldView, focusRefused, settle, type FieldSettings } from '../../controls';
import { requiredMark, tooltipMark } from '../../controls/label';
import type { AnyRecord, ListOf } from '../../data';
import { countOf } from '../../entity';
import { alert, busy, confirm, icon, isEnterInInput, isTouched, onFirstClick, touch, View } from '../../views';

export interface Column extends FieldSettings {
  label: string;
  tooltip: string;
}

/** Records as rows of fields under one line of column names, and above them the row that makes a new one. */
export abstract class Rows<R extends AnyRecord, More extends object> extends View<{ collection: ListOf<R> } & More> {
  static override tag = 'fieldset';
  static override redrawOn = { collection: 'update reset sync change:name' };

  protected abstract readonly legend: string;
  protected abstract readonly columns: { readonly [key: string]: Column };
  private fresh?: R;

  /** The record that the row for a new one starts with. */
  protected abstract blank(): R;
  /** The keys whose rules cannot hold before the scheme is saved. */
  protected abstract lifted(record: R): string[];
  /** The button that stands before Delete. */
  protected abstract command(record: R): unknown;
  protected added?(record: R): void;
  protected removed?(record: R): void;
  /** Why a stored record cannot go. Refused with all the rest at the save, its deletion could not be taken back. */
  protected reasonToStay?(record: R): Promise<string | undefined>;
  /** What is deleted with the record. */
  protected goingWith?(record: R): readonly AnyRecord[];
  /** What stands under a row that is open. */
  protected below?(record: R): unknown;

  /** Adds what was typed into the row for a new record, if anything was. Answers false when that is refused. */
  addTyped() {
    return !isTouched(this.el.querySelector<HTMLElement>('.new')!) || this.add();
  }

  override template() {
    const fresh = (this.fresh ??= this.blank());
    const add = onFirstClick(() => this.addAndGoOn());
    const heading = ({ label, tooltip, required }: Column) =>
      html`<span>${label}${required ? requiredMark() : nothing}${tooltipMark(tooltip)}</span>`;
    return html`
      <legend>${this.legend}</legend>
      <div class="scheme-row heads" aria-hidden="true">${Object.values(this.columns).map(heading)}<span title="Commands">Commands</span></div>
      <div class="scheme-row new" @keydown=${this.addOnEnter}>
        ${this.cells(fresh)}
        <span class="commands">${roundButton('Add', plus, 'add', add)}${roundButton('Clear', cross, 'clear', () => this.clear())}</span>
      </div>
      <ol>${repeat(
        this.options.collection.models,
        record => record.cid,
        record => this.row(record),
      )}</ol>
      <output class="only-heard">${countOf(this.options.collection.length, fresh.entity)}</output>`;
  }

  private row(record: R) {
    const below = this.below?.(record);
    const question = `Are you sure you want to delete this ${record.entity.label}?`;
    return html`<li aria-label=${record.displayText} class=${below ? 'veska-workflow-selected-step' : nothing}>
      <div class="scheme-row">
        ${this.cells(record)}
        <span class="commands">${this.command(record)}${roundButton('Delete', trash, 'delete', event => busy(event, () => this.remove(record, question)), question)}</span>
      </div>
      ${below}
    </li>`;
  }

  private cells(record: R) {
    return Object.entries(this.columns).map(([key, column]) => {
      const fieldId = fieldIdOf(record.entity.prefix, key) + record.cid;
      return this.place(fieldId, () => fieldView(record, key, { ...column, fieldId, silentChange: false }));
    });
  }

  /** Left alone, Enter would save the whole scheme and leave the editor. */
  private addOnEnter(event: KeyboardEvent) {
    if (!isEnterInInput(event)) return;
    event.preventDefault();
    void this.addAndGoOn();
  }

  private async addAndGoOn() {
    await settle(this.el);
    if (this.add()) controlsIn(this.el)[0]?.focus();
    else focusRefused(this.el.querySelector('.new')!);
  }

  private add() {
    const record = this.fresh!;
    const cells = controlsIn(this.el.querySelector('.new')!);
    if (record.validate(this.lifted(record)) || cells.some(({ isHeldBack }) => isHeldBack)) return false;
    this.options.collection.add(record);
    this.added?.(record);
    this.clear();
    return true;
  }

  private clear() {
    this.fresh = undefined;
    this.render();
  }

  private async remove(record: R, question: string) {
    const reason = record.id && (await this.reasonToStay?.(record));
    if (reason) return alert(reason);
    const going = [record, ...(this.goingWith?.(record) ?? [])].map(({ displayText }) => displayText);
    if (!(await confirm([question, ...going].join('\n'), { warning: true }))) return;
    this.options.collection.remove(record);
    touch(this.el);
    this.removed?.(record);
    controlsIn(this.el)[0]?.focus();
  }
}

/** The two columns with which every row begins. `noun` is "step" or "transition". */
export const nameColumns = (noun: string): { [key: string]: Column } => ({
  name: { label: 'Name', placeholder: 'Name', tooltip: `The Name for your workflow ${noun} scheme`, required: true },
  description: {
    control: 'TextField',
    label: 'Description',
    placeholder: 'Description',
    tooltip: `The Description for your workflow ${noun} scheme`,
  },
});

export const roundButton = (label: string, picture: string, look: string, press: (event: MouseEvent) => unknown, title = label) =>
  html`<button type="button" class="round ${look}" aria-label=${label} title=${title} @click=${press}>${icon(picture)}</button>`;
