import { html } from 'lit-html';
import type { AnyRecord } from '../../lib/data';

/** Tells whoever may not change an event or a post who can. What names none of the firm's staff, as once its author has left, is head office's alone. */
export function lockedNote(made: AnyRecord) {
  const isOfStaff = made.get('pelbrook_staff_id') && !made.get('corporate_manager_id');
  const who = isOfStaff ? 'its author or head office' : 'head office';
  return html`<p class="panel-note">Only ${who} can change this ${made.entity.label.toLowerCase()}.</p>`;
}
