import { html, nothing } from 'lit-html';
import { InlineTable, References } from '../../../lib/admin';
import { fieldView, type FieldSettings } from '../../../lib/controls';
import type { AnyRecord, RecordOf } from '../../../lib/data';
import { View } from '../../../lib/views';
import './logic.css';
import type { Outline } from './outline';
import { actionCells, rulesTable } from './rule-cells';

export type Logic = RecordOf<'Core.Logic'>;

/** How the value of a rule is to be written. Any other way is saved too, but no answer would ever match it. */
const comparing = '"Contains" compares the whole answer; a day is written like 31-12-2026.';

/** The name and the rules of one logic, and for a skip logic its action. It changes the records as they are, and saves nothing. */
export class LogicForm extends View<{ logic: Logic; outline: Outline; skips?: boolean }> {
  static override className = 'logic';

  override template() {
    const { logic, outline, skips } = this.options;
    const rules = {
      control: InlineTable,
      ...rulesTable(outline, logic.cid),
      references: new References({}),
      notes: `${skips ? 'Of several rules, the last one whose question was asked decides.' : 'One rule that holds is enough.'} ${comparing}`,
    };
    return html`
      ${this.field(logic, 'name', { placeholder: 'Name', tooltip: 'The name or description for this logic' })}
      ${this.field(logic, 'rules', rules)}
      ${skips ? this.action() : nothing}`;
  }

  private action() {
    const { logic, outline } = this.options;
    if (!logic.related('action_id')) logic.set({ _action_id: { skip: '0' } }, { silent: true });
    const action = logic.related('action_id')!;
    return html`<div class="logic-action">
      ${this.field(action, 'skip', actionCells(outline).skip)}
      ${this.field(action, 'status')}
    </div>`;
  }

  private field(record: AnyRecord, name: string, settings?: FieldSettings) {
    return this.place(name, () => fieldView(record, name, settings));
  }
}
