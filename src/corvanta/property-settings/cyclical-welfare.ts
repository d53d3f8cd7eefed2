/*
 * Builds the pane for the recurring welfare question: a button that turns it on or off, the fields
 * of its cycle, a switch for text messages and an export of the answers. While the question is
 * off, only the status line with its buttons is drawn. The flag is saved at once by `flagButton`,
 * whereas the other fields wait for Save.
 */
import { html, nothing } from 'lit-html';
import type { Form, FormField } from '../../lib/controls';
import { formatDate } from '../../lib/dates';
import { busy, dialog } from '../../lib/views';
import { download } from '../../lib/files/download';
import { fieldCard } from '../management';
import type { Property } from '../places';
import { flagButton, Pane, statusLine } from './pane';
import type { Settings } from './settings';

const saved = 'Cyclical Welfare settings saved';
/**
 * `flagButton` treats a stored 0 as empty, so enabling the check also turns the messages about
 * "Poor" answers on again.
 */
const check = {
  name: 'cyclical_welfare_check_enabled',
  what: 'cyclical welfare alert',
  saved,
  // Whoever answers "Poor" has said it to nobody, unless somebody gets a text message.
  startsWith: { cyclical_welfare_check_frequency: 1, cyclical_welfare_check_day: 'monday', cyclical_welfare_notify_poor: 1 },
} as const;

const cycle: { [name: string]: FormField } = {
  cyclical_welfare_check_frequency: { fieldId: 'cycleFrequency', empty: 'Please select the frequency of the cycle' },
  cyclical_welfare_check_day: { fieldId: 'cycleStartDay', empty: 'Please select start day of the cycle' },
  cyclical_welfare_report_email: { label: 'Cyclical Welfare Report Email:' },
  cyclical_welfare_check_last_run: {
    label: 'Cyclical Welfare Report Last Run Date:',
    control: 'TextField',
    readonly: true,
    // Without a last run the empty value is passed through and not formatted as a date.
    displayValue: (time: string) => time && formatDate(time),
  },
};

const withoutNumber = html`<p class="notes">Nobody gets a text message: "Alert Configuration" has no number for welfare alerts.</p>`;

export const cyclicalWelfarePane = ({ property, alertConfig }: Settings) =>
  new Pane<Property>({
    edited: property,
    saved,
    content(form) {
      const isOn = form.draft.get(check.name);
      // The export takes the stored property, so changes that are not yet saved have no part in
      // it.
      const exportAnswers = (event: Event) => busy(event, () => downloadAnswers(property.stored));
      const buttons = html`
        ${flagButton(property, form, check)}
        <button type="button" class="button small quiet end" @click=${exportAnswers}>Export CSV</button>`;
      // The switch is read from the draft, so the warning goes by what is chosen now. The number
      // is read from the stored record: one that is typed in the other pane but not saved does not
      // count.
      const reachesNobody = form.draft.get('cyclical_welfare_notify_poor') && !/\d/.test(alertConfig.stored.text('welfare_alert_phone'));
      return [
        fieldCard('Welfare question', [statusLine('Cyclical Welfare Check:', isOn, buttons), isOn ? form.fields(cycle) : nothing]),
        isOn ? fieldCard('SMS Notification', smsSwitch(form), reachesNobody ? withoutNumber : nothing) : nothing,
      ];
    },
  });

const smsSwitch = (form: Form<Property>) => {
  // The visible label is just "Toggle"; the hidden rest tells users of screen readers what is
  // toggled.
  const label = html`Toggle<span class="only-heard"> text messages about 'Poor' responses</span>`;
  return html`<div class="status-line">
    <p>Notify on 'Poor' responses?</p>${form.field('cyclical_welfare_notify_poor', { control: 'Switch', label })}
  </div>`;
};

async function downloadAnswers(property: Property) {
  // An undefined date means the attribute is absent, which says nothing about answers, so the
  // download is tried. Only a date that is present but empty brings up the dialog.
  if (property.attributes.cyclical_welfare_check_last_run !== undefined && !property.get('cyclical_welfare_check_last_run'))
    dialog({ title: 'Cyclical welfare check - No data currently exists', escKey: true });
  else await download(`/custom/corvanta/corvantastudent/export_cyclical_welfare/${property.id}`);
}
