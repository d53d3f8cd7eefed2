/*
 * Narrows the given properties to those that pass takesNewResidents and builds the import form for
 * these alone. Beside it stands a picture of the registration mail. With no property left, an
 * empty state replaces both, so the form is never made without one.
 */
import { html } from 'lit-html';
import { serverAddress } from '../../../../lib/data';
import { emptyState, View } from '../../../../lib/views';
import { CorvantaStudentImport, sampleParagraph } from '../../../views/resident-import';
import { takesNewResidents, type Place } from '../given';

/** The import form, beside the mail that those imported are going to get. */
export class ImportTab extends View<Place> {
  static override className = 'fills pane import-tab';

  override template() {
    // Two properties of which one passes give a form for that one; an empty result ends at the
    // next line.
    const properties = this.options.properties.filter(takesNewResidents);
    if (!properties.length) return emptyState({ text: 'There is no property here that residents can be imported into.' });
    return html`
      ${this.place('form', () => new CorvantaStudentImport({ properties, sample: sampleParagraph('custom') }))}
      <section class="card stack">
        <h2>Resident Registration Example Email</h2>
        <p>Once you have imported your students they will receive an email like the following.
          Once they have confirmed their registration by clicking the attached link,
          they will need to reset their password to gain access to the mobile app.</p>
        <img src=${serverAddress('/Corvanta/img/student-registration-email.png')} alt="The email, with the link that confirms a registration">
      </section>`;
  }
}
