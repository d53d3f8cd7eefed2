/*
 * Shows text inputs, long text with and without formatting, and a button that acts as a view. Some
 * fields are bound to a sample record by name, others get a label and a value directly and need no
 * model. Refused states are set by a shared helper, not by running a check. The Markdown example
 * also answers the editor's upload events, so that its upload buttons lead somewhere without a
 * server.
 */
import { Button, MarkdownArea, Password, TextArea, TextField } from '../../lib/controls';
import { showMessage } from '../../lib/views';
import { group } from '../example';
import { refused, sample } from '../samples';

export const text = group({
  title: 'Text',
  note: 'TextField, Password',
  examples: {
    filled: () => new TextField({ model: sample({ firstname: 'Mia' }), name: 'firstname' }),
    empty: () => new TextField({ model: sample(), name: 'email', placeholder: 'Email' }),
    // The message comes from the helper and does not depend on the value; the address without a
    // domain is there so that the two fit together.
    refused: () => refused(new TextField({ model: sample({ email: 'mia.reed@' }), name: 'email' }), 'Valid email is required'),
    'read-only': () => new TextField({ label: 'Read-only', value: 'Wattle House', readonly: true }),
    disabled: () => new TextField({ label: 'Disabled', value: 'Wattle House', disabled: true }),
    // The sign in front is passed as pretext, apart from the value, so the record keeps the bare
    // number 15.
    number: () => new TextField({ model: sample({ price: 15 }), name: 'price', pretext: '$' }),
    // There is no model here, so the type of input has to be named through fieldType.
    unit: () => new TextField({ label: 'Distance', value: 12, fieldType: 'number', postfix: 'km' }),
    slug: () => new TextField({ label: 'Address of the page', value: 'house-rules', fieldClass: 'veska-slug' }),
    'with a clear button': () =>
      new TextField({ label: 'Search', value: 'noodle', clearButton: true, tooltip: 'The cross empties the field' }),
    'double click': () =>
      new TextField({
        model: sample({ title: 'Long table' }),
        name: 'title',
        label: 'Double Click to edit',
        notes: 'Enter keeps, Escape discards',
        doubleClickToEdit: true,
        discardChangesButton: true,
      }),
    password: () => new Password({ label: 'Password', value: 'a long secret' }),
  },
});

/**
 * The same markup serves both rich text examples: once through a record, where it can be edited,
 * and once as a plain value that is read-only.
 */
const summary = '<p><b>Beanbags</b>, blankets and a film that the house has voted for.</p>';
/**
 * Holds Markdown, in which the line breaks matter: the heading and the list items each need a line
 * of their own.
 */
const terms = '## Before you come\n- Over 15s only\n- No glass on the terrace';
const files = [
  { name: 'House rules', url: '/site/files/rules.pdf' },
  { name: 'Fire plan', url: '/site/files/fire.pdf' },
];

/**
 * The rich examples show both forms of the wysiwyg option: true takes the editor's own buttons,
 * and an object names the ones wanted.
 */
export const longText = group({
  title: 'Long text',
  note: 'TextArea, MarkdownArea',
  examples: {
    plain: () => new TextArea({ model: sample({ details: 'Bring a jumper, it gets windy up there.' }), name: 'details', rows: 2 }),
    refused: () => refused(new TextArea({ label: 'Reason', required: true, placeholder: 'Tell us why', rows: 2 }), 'Reason is required'),
    rich: () => new TextArea({ model: sample({ summary }), name: 'summary', wysiwyg: true, rows: 3 }),
    'rich, read-only': () => new TextArea({ label: 'Summary', value: summary, wysiwyg: { buttons: ['bold', 'italic'] }, readonly: true }),
    // The area is kept in a constant because the handlers have to call back into it. An upload
    // only starts with an event; the editor learns the address when the handler reports it.
    markdown() {
      const area = new MarkdownArea({
        model: sample({ details: terms }),
        name: 'details',
        label: 'Terms',
        rows: 5,
        canImageUpload: true,
        canFileUpload: true,
        canFileEmbed: true,
        embeddedFileWhitelist: files,
      });
      // Nothing is sent: the path is made from the file name alone, so a picture named pool.png is
      // reported as /site/img/pool.png. No file need exist there, in which case the preview has no
      // picture to load.
      area.on('trigger:coreMarkdownAreaStartImageUpload', ({ name }: File) => area.imageUploaded(`/site/img/${name}`));
      // The result of on is returned as the example's view, which works because it gives back the
      // area itself.
      return area.on('trigger:coreMarkdownAreaStartFileUpload', ({ name }: File) => area.fileUploaded(`/site/files/${name}`));
    },
  },
});

export const button = group({
  title: 'A button as a view',
  note: 'Button',
  examples: {
    // Listens to the button's own trigger event, not to a DOM click, and the chained call still
    // yields the button.
    usual: () => new Button({ label: 'Get Tickets' }).on('trigger:onButtonClicked', () => showMessage('message', 'Pressed')),
    secondary: () => new Button({ label: 'Join Waitlist', classTag: 'secondary' }),
    // The busy state is passed as a plain attribute with the string true, the form in which ARIA
    // states are written.
    busy: () => new Button({ label: 'Save', attributes: { 'aria-busy': 'true' } }),
    disabled: () => new Button({ label: 'Event Full', disabled: true }),
  },
});
