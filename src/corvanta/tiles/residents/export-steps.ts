/*
 * Downloads the export of one property's residents: it settles on the property, by a dialog if
 * there are several, fetches the file and then says that the list's filter does not apply to it.
 */
import { html } from 'lit-html';
import { download } from '../../../lib/files/download';
import { dialog, showMessage } from '../../../lib/views';
import type { Property } from '../../places';

/** Saves the file of one property's residents. Of several properties it first asks which. */
export async function exportOne(kind: string, properties: readonly Property[]) {
  const property = properties.length > 1 ? await chosenOf(properties) : properties[0];
  // Undefined after a cancelled question, and also for an empty list.
  if (!property) return;
  await download(`/custom/corvanta/corvantastudent/${kind}/${property.id}`);
  showMessage('message', `The file holds all residents of ${property.displayText}: filter and search do not narrow it.`);
}

async function chosenOf(properties: readonly Property[]) {
  const message = html`<span class="veska-select"><select aria-label="Property">
    ${properties.map(property => html`<option>${property.displayText}</option>`)}
  </select></span>`;
  const question = dialog({ title: 'Export which property?', message, buttons: ['Export', 'Cancel'], escKey: true });
  const list = question.el.querySelector('select')!;
  list.focus();
  // Buttons count from 1, so 1 is "Export". The options stand in the order of `properties`, so the
  // index finds the right one even where two share a name.
  return (await question.answer) === 1 ? properties[list.selectedIndex] : undefined;
}
