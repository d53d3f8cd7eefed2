import downloadSign from '@tabler/icons/outline/download.svg?raw';
import { html, nothing } from 'lit-html';
import { busy, icon } from '../../../lib/views';
import type { Property } from '../../places';

/** A file holds the residents of one property. Where several are listed, the button first asks which. */
export function exportButton(kind: 'export_students' | 'export_students2', properties: readonly Property[]) {
  if (!properties.length) return nothing;
  const run = (press: Event) => busy(press, async () => (await import('./export-steps')).exportOne(kind, properties));
  return html`<button type="button" class="button quiet" @click=${run}>${icon(downloadSign)}<span>Export CSV</span></button>`;
}
