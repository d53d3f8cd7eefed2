import { nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../../data';
import { labelOf } from '../../entity';
import { alert, reportFailure, View } from '../../views';
import type { ChoiceOptions } from '../choices/choices';

/** What a grid is told about one column. */
export interface ColumnOptions extends Partial<Pick<ChoiceOptions, 'options' | 'valueField' | 'optionField'>> {
  /** "name" unless given. */
  attribute?: string;
  /** The header; unless given, the label of the attribute. */
  display?: string | (() => string);
  /** Shown where the record has no value; the text of a button. */
  value?: unknown;
  /** The type of a text cell's input. */
  type?: string;
  readonly?: boolean;
  disabled?: boolean;
  onClick?(cell: CellOptions): unknown;
  /** Called after a valid change. An answer that is falsy, other than undefined, keeps it from being saved. */
  onInputChanged?(cell: CellOptions): unknown;
  onRender?(this: TablegridField): void;
}

export interface CellOptions extends ColumnOptions {
  model: AnyRecord;
  collection: AnyList;
  autosave: boolean;
  silentChange: boolean;
}

export function headerOf({ display, attribute }: ColumnOptions, { entity }: AnyList) {
  if (display !== undefined) return typeof display === 'function' ? display() : display;
  return attribute ? labelOf(entity, attribute) : '';
}

/** A cell that shows a value, and the base of those that change one. */
export class TablegridField extends View<CellOptions> {
  static override redrawOn = { model: 'change sync' };

  protected error?: string;

  protected get attribute() {
    return this.options.attribute ?? 'name';
  }
  protected get header() {
    return headerOf(this.options, this.collection);
  }
  protected get isLocked() {
    return !!(this.options.readonly || this.options.disabled);
  }
  protected get fallback(): unknown {
    return typeof this.options.value === 'function' ? this.options.value() : this.options.value;
  }
  protected get text() {
    return String(this.model.get(this.attribute) ?? (this.fallback || ''));
  }

  override template(): unknown {
    return (this.model.get(this.attribute) === null ? this.text : this.model.text(this.attribute)) || nothing;
  }

  override afterRender() {
    this.el.classList.toggle('error', !!this.error);
    this.el.title = this.error ?? (this.el.querySelector('button, select') ? '' : this.model.text(this.attribute));
    this.options.onRender?.call(this);
  }

  protected clicked() {
    this.trigger('onInputClicked');
  }

  /** The record has been written: it is checked as a whole, and saved. */
  protected changed() {
    const errors = this.model.validate();
    this.error = errors?.[this.attribute];
    this.render();
    if (errors && !this.error) void alert(Object.values(errors).join('\n'));
    if (errors) return;
    const verdict = this.options.onInputChanged?.call(this, this.options);
    if (this.options.autosave && (verdict === undefined || verdict)) this.save();
  }

  /** Whoever fills in a grid saves with every cell, which must not take two requests. */
  private save() {
    this.model.save({}, { suppressSpinner: this.options.silentChange, overLatest: false }).catch(reportFailure);
  }
}
