/*
 * Builds two panes of the settings: the texts of the alerts that users see, and the phone numbers
 * that alerts are sent to. Both describe their fields in tables keyed by attribute name and draw
 * one card for each group or number. What is typed goes to the draft that `Pane` manages, and is
 * stored only on Save.
 */
import undo from '@tabler/icons/outline/arrow-back-up.svg?raw';
import { html } from 'lit-html';
import type { Form, FormField } from '../../lib/controls';
import type { RecordOf } from '../../lib/data';
import { icon } from '../../lib/views';
import { fieldCard } from '../management';
import { AlertMessagesEnum } from '../values';
import { Pane } from './pane';
import type { Settings } from './settings';

type Texts = RecordOf<'Corvanta.AlertSettings'>;
type Fields = { [name: string]: FormField };

const line = (label: string, width = 'medium-6'): FormField => ({ label, width });
const message = (label = 'Message'): FormField => ({ label, control: 'TextArea', rows: 1, maxlength: 255 });

/**
 * With the prefix `late_notice` the fields are `late_notice_header`,
 * `late_notice_confirm_button_text` and `late_notice_body_content`.
 */
const notice = (prefix: string): Fields => ({
  [`${prefix}_header`]: line('Title'),
  [`${prefix}_confirm_button_text`]: line('Button'),
  [`${prefix}_body_content`]: message(),
});

/**
 * The attribute of the message is passed in because its name follows no single pattern: it ends in
 * `_response_body` for "Poor" and in `_response` for the others. The other two are derived, so
 * "Poor" gives `cyclical_welfare_poor_confirm_text`.
 */
const reply = (answer: string, key: string): Fields => ({
  [key]: message(`Reply to "${answer}"`),
  [`cyclical_welfare_${answer.toLowerCase()}_confirm_text`]: line(`Button after "${answer}"`, 'medium-4'),
  [`cyclical_welfare_${answer.toLowerCase()}_confirm_link`]: line(`Link after "${answer}"`, 'medium-8'),
});

/**
 * The keys of a group also decide what its reset button may touch, so a field that moves to
 * another group is reset with that one.
 */
const textGroups: { [heading: string]: Fields } = {
  'Curfew Warning Message': notice('curfew_warning'),
  'Curfew Started Message': notice('curfew_started'),
  'Late Notice Message': notice('late_notice'),
  'Welfare Check Notice': {
    welfare_check_header: line('Title', 'medium-4'),
    welfare_check_confirm_button_text: line('Button', 'medium-4'),
    welfare_check_request_assistance_button_text: line('Second button', 'medium-4'),
    welfare_check_body_content: message(),
  },
  'Cyclical Welfare Check Notice': {
    cyclical_welfare_check_header: line('Title', ''),
    cyclical_welfare_check_content: message('Question'),
    ...reply('Poor', 'cyclical_welfare_poor_response_body'),
    ...reply('Neutral', 'cyclical_welfare_neutral_response'),
    ...reply('Good', 'cyclical_welfare_good_response'),
  },
};

export const notificationTextsPane = ({ alertMessages }: Settings) =>
  new Pane<Texts>({
    edited: alertMessages,
    saved: 'Notification settings saved',
    content: form => html`
      <p class="quiet">Notification configuration allows you to configure alert messages which are shown to users.</p>
      ${Object.entries(textGroups).map(([heading, fields]) => fieldCard(heading, form.fields(fields), resetButton(form, fields)))}`,
  });

/** Puts the default texts of a group back. The replies have none, and keep what they say. */
function resetButton(form: Form<Texts>, fields: Fields) {
  function reset() {
    // The filter keeps the defaults of this card only; without it one button would reset every
    // group. Only the draft changes, so Save is still needed.
    form.draft.set(Object.fromEntries(Object.entries(AlertMessagesEnum).filter(([key]) => key in fields)));
    form.controls.find(({ name }) => name in fields)?.focus(); // Which says what has changed.
  }
  return html`<button type="button" class="button small quiet" @click=${reset}>${icon(undo)}Reset to default</button>`;
}

/**
 * Attribute names with the headings of their cards. The cyclical welfare pane reads
 * `welfare_alert_phone` too, to warn when it holds no number.
 */
const numberLists = {
  resident_late_phone: 'Resident is Late',
  isolation_breach_phone: 'Isolation Breach',
  curfew_breach_phone: 'Curfew Breach',
  welfare_alert_phone: 'Welfare & Cyclical Welfare Alert',
};

/** What somebody would otherwise learn only from an alert that has reached nobody. */
function noteOn(typed: string) {
  // The first test that applies gives the note, and a list that passes all of them gets none.
  // Digits are counted between commas, whatever spaces or signs stand among them: two numbers of
  // ten digits with only a space between make 20 and are taken for one, while "000" has three and
  // counts as short.
  if (!/\d/.test(typed)) return 'Without a number nobody gets a text message: the alert shows only in the list of residents.';
  // No telephone number has more than 15 digits.
  if (/(\d[^,\d]*){16}/.test(typed)) return 'Two numbers without a comma between them count as one, which reaches nobody.';
  // "000" brings an ambulance to whoever calls it. Nobody reads what is texted there.
  if (/(^|,)\D*(\d[^,\d]*){1,6}(,|$)/.test(typed)) return 'Emergency numbers and other short ones get no text messages.';
}

const numbers: FormField = { label: 'Phone Number(s)', placeholder: 'e.g. +61XXXXXXXXX, +61XXXXXXXXX' };

export const alertNumbersPane = ({ alertConfig }: Settings) =>
  new Pane({
    edited: alertConfig,
    saved: 'Alert settings saved',
    // `notes` is a function so that it reads the draft whenever it is called, not once when the
    // card is built. A number that was never set counts as an empty text and gets the first note.
    content: form => html`
      <p class="quiet">
        Alert configuration allows you to assign phone numbers to alert types.
        <i>You can add multiple phone numbers by separating them with commas.</i>
      </p>
      ${Object.entries(numberLists).map(([name, heading]) => {
        const notes = () => noteOn(form.draft.attributes[name] ?? '');
        return fieldCard(heading, form.field(name, { ...numbers, notes }));
      })}`,
  });
