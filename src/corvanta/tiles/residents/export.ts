import downloadSign from '@tabler/icons/outline/download.svg?raw';
import { html, nothing } from 'lit-html';
import { busy, dialog, icon, showMessage } from '../../../lib/views';
import type { Property } from '../../places';

/** A file holds the residents of one property. Where several are listed, the button first asks which. */
export function exportButton(kind: 'export_students' | 'export_students2', properties: readonly Property[]) {
  if (!properties.length) return nothing;
  async function exportOne({ currentTarget: button }: Event) {
    const property = properties.length > 1 ? await chosenOf(properties) : properties[0];
    if (!property) return;
    await busy(button as HTMLElement, async () => {
      const { download } = await import('../../../lib/files/download');
      await download(`/custom/corvanta/corvantastudent/${kind}/${property.id}`);
      showMessage('message', `The file holds all residents of ${property.displayText}: filter and search do not narrow it.`);
    });
  }
  return html`<button type="button" class="button quiet" @click=${exportOne}>${icon(downloadSign)}<span>Export CSV</span></button>`;
}

async function chosenOf(properties: readonly Property[]) {
  const message = html`<span class="veska-select"><select aria-label="Property">
    ${properties.map(property => html`<option>${property.displayText}</option>`)}
  </select></span>`;
  const question = dialog({ title: 'Export which property?', message, buttons: ['Export', 'Cancel'], escKey: true });
  const list = question.el.querySelector('select')!;
  list.focus();
  return (await question.promise.catch(() => undefined)) === 1 ? properties[list.selectedIndex] : undefined;
}
