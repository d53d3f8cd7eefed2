/*
 * Builds a form that picks a report and two dates and downloads the result as CSV. Its model is a
 * draft that holds the input, and `save` starts a download instead of storing a record.
 */
import { Form, type FormField } from '../../../lib/controls';
import { draft } from '../../../lib/data';
import { dayOf, text } from '../../../lib/entity';
import { download } from '../../../lib/files/download';

/**
 * Both the option on offer and the value that `save` compares with, so the two cannot drift apart.
 */
const propertyEventData = 'Property Event Data';

export function reportsExportView() {
  const day: FormField = { control: 'DatePicker', dateFormat: 'yyyy-mm-dd', width: 'medium-4' };
  const model = draft(
    'Report',
    {
      fields: {
        report_selector: text({ label: 'Report Name' }),
        startDate: text({ label: 'Start Date' }),
        endDate: text({ label: 'End Date' }),
      },
    },
    { startDate: dayOf(), endDate: dayOf() },
  );
  return new Form({
    model,
    className: 'card',
    fields: {
      report_selector: {
        control: 'ComboBox',
        options: [propertyEventData],
        empty: { value: 0, option: 'Select a report' },
        width: 'medium-4',
      },
      startDate: day,
      endDate: day,
    },
    saveLabel: 'Export CSV',
    cancelLabel: false,
    mayBeLost: true,
    async save(report) {
      // With no report selected the form still submits, but nothing is downloaded.
      if (report.get('report_selector') !== propertyEventData) return;
      // An emptied date goes along too: what that means is the server's to say.
      const dates = new URLSearchParams({ startDate: report.text('startDate'), endDate: report.text('endDate') });
      // URLSearchParams escapes the values, so whatever a date field holds cannot break the query
      // apart.
      await download(`/custom/corvanta/corvantaproperty/export_property_data?${dates}`);
    },
  });
}
