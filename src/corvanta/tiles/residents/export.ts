import { html } from 'lit-html';
import { respond } from '../../../lib/data';
import { dialog } from '../../../lib/views';
import { saveFile } from '../../../platform/download';
import type { Property } from '../../places';
import { propertyMark } from '../../views';

export type Export = 'export_students' | 'export_students2';

/**
 * A file is of one property: of several, the person chooses one.
 * It is fetched, not gone to: the app's login travels only in headers, and a refusal would take the place of the list.
 */
export async function exportCsv(kind: Export, properties: readonly Property[]) {
  const property = properties.length === 1 ? properties[0] : await chooseAmong(properties);
  if (!property) return;
  const answer = await respond('GET', `/custom/corvanta/corvantastudent/${kind}/${property.id}`);
  const [, name = 'residents.csv'] = /filename="?([^";]+)/.exec(answer.headers.get('Content-Disposition') ?? '') ?? [];
  saveFile(await answer.blob(), name);
}

async function chooseAmong(properties: readonly Property[]) {
  let chosen: Property | undefined;
  const choose = (property: Property) => {
    chosen = property;
    question.close();
  };
  const question = dialog({
    title: 'Export which property?',
    className: 'property-choice',
    buttons: ['Cancel'],
    escKey: true,
    message: html`<ul>${properties.map(property => html`
      <li><button type="button" @click=${() => choose(property)}>${propertyMark(property)}${property.get('name')}</button></li>`)}</ul>`,
  });
  await question.promise.catch(() => undefined);
  return chosen;
}
