import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { busy, icon, onFirstClick } from '../../lib/views';

export interface Action {
  label: string;
  /** Imported as text. */
  icon: string;
  /** The button is busy until this ends, and a failure is shown. */
  run(): unknown;
  isMain?: boolean;
  /** It can be pressed during a save, and waits for the answer. */
  leaves?: boolean;
}

/** The line of buttons under a side panel. An entry that is false is left out. What comes to another place is a new button, which takes no press at first. */
export function actionBar(actions: readonly (Action | false)[]) {
  const offered = actions.filter(action => !!action);
  return html`<div class="action-bar">${offered.map(action => keyed(action.label, button(action)))}</div>`;
}

const button = ({ label, icon: sign, run, isMain, leaves }: Action) => html`
  <button type="button" class=${isMain ? 'main' : nothing} ?data-while-saving=${leaves} @click=${onFirstClick(press => busy(press, run))}>${icon(sign)}${label}</button>`;
