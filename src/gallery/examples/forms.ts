/*
 * Shows forms in use: one built from field settings, one whose save is rejected, a list edited
 * through forms, and a long one with 50 controls. No server is needed, since a timer stands for
 * the save and a thrown Refused for the server's answer. The list example skips saving and adds
 * the submitted record to its collection by itself. The long form derives its fields and their
 * settings from one short array of field kinds.
 */
import { html } from 'lit-html';
import { EditableList, Form, form } from '../../lib/controls';
import { draft, listOf, recordOf, Refused, type AnyRecord } from '../../lib/data';
import { choice, flag, longText, number, one, text, type Fields } from '../../lib/entity';
import { showMessage } from '../../lib/views';
import { Model } from '../../corvanta/model';
import { group } from '../example';
import { properties, sample } from '../samples';

/**
 * Resolves after 800 milliseconds, long enough for the state of a form during saving to be seen.
 */
const moment = () => new Promise(done => setTimeout(done, 800));
const saySaved = () => showMessage('success', 'It has been saved.');

/**
 * With save switched off, the form does not store the link; whoever uses it has to act on its
 * submit event, as the list example does.
 */
const LinkForm = form<'Corvanta.Link'>({ fields: { link_name: { width: '' }, link_url: { width: '' } }, save: false });

export const forms = group({
  title: 'Forms',
  note: 'Form, form(…), EditableList',
  examples: {
    'from fields': () =>
      new Form({
        model: sample({ firstname: 'Mia' }),
        fields: {
          firstname: {},
          email: {},
          property_id: { options: properties() },
          published: {},
          summary: { rows: 2, when: edited => edited.get('published') },
        },
        save: moment,
      }).on('trigger:formSubmit', saySaved),

    'refused by the server': () =>
      new Form({
        model: sample({ firstname: 'Mia', email: 'mia.reed@example.org' }),
        // Only email is placed in this content. The refusal below also names room, which has no
        // field here, so the example covers an error that cannot be shown beside a control.
        content: form => html`<p>Tell us where to send the code.</p>${form.field('email')}`,
        saveLabel: 'Send',
        cancelLabel: false,
        // The wait comes before the throw, so the refusal arrives later, as an answer from a
        // server would.
        async save() {
          await moment();
          throw new Refused(422, {
            message: 'Please check your form',
            errors: { email: 'This email is taken', room: 'Your room is not known' },
          });
        },
      }),

    'a list edited in forms'() {
      const links = listOf('Corvanta.Link', [
        recordOf('Corvanta.Link', { id: 1, link_name: 'House rules', link_url: 'https://example.org/rules', property_id: 1 }),
        recordOf('Corvanta.Link', { id: 2, link_name: 'Report a repair', link_url: 'https://example.org/repairs', property_id: 1 }),
      ]);
      // The same collection goes to the list and into the submit handler. Adding the link there is
      // what brings a new entry into the list, because LinkForm saves nothing.
      return new EditableList({
        collection: links,
        modelName: Model.Link,
        form: LinkForm,
        formEvents: { 'trigger:formSubmit': (link: AnyRecord) => links.add(link) },
        childViewOptions: { deleteItem: true },
      });
    },
  },
});

const kinds = [text(), number(), flag(), choice(['Daily', 'Weekly', 'Never']), longText(), one('Corvanta.Property')];

export const longForm = group({
  title: 'A form of 50 controls',
  isWide: true,
  examples: {
    empty() {
      // The remainder walks through the six kinds again and again: field_1 is a text, field_6 a
      // relation, field_7 a text again. Fifty fields make eight full rounds and two more, so eight
      // of them are relations. The field definitions are shared between the rounds, not copied.
      const fields: Fields = Object.fromEntries(Array.from({ length: 50 }, (_, at) => [`field_${at + 1}`, kinds[at % kinds.length]!]));
      const options = properties(200);
      // Only relations need choices, and the eight of them share one list of options instead of
      // building one each.
      const settings = Object.entries(fields).map(([name, { kind }]) => [name, kind === 'one' ? { options } : {}]);
      return new Form({
        model: draft('Long', { fields }) as AnyRecord,
        fields: Object.fromEntries(settings),
        className: 'card',
        save: moment,
      });
    },
  },
});
