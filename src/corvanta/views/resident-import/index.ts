import '../../late-definitions';
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { Form, type FormField } from '../../../lib/controls';
import { recordOf, Refused, serverAddress, type RecordOf } from '../../../lib/data';
import { busy, showMessage, View } from '../../../lib/views';
import { download } from '../../../lib/files/download';
import type { Property } from '../../places';
import './import.css';

type Upload = RecordOf<'Corvanta.StudentImport'>;

export interface ImportReport {
  success: boolean;
  message: string;
  errors: readonly string[];
}

interface Options {
  /** Where the residents may go; of several, the person chooses. Without any, each line of the file names its own. */
  properties?: readonly Property[];
  /** In place of the administration's paragraph. */
  sample?: unknown;
  hasCancel?: boolean;
}

const timeToRead = 30_000;
/** More than this are seldom more than one mistake, made in every line. */
const mostErrorsShown = 200;

export function sampleParagraph(side: 'custom' | 'admin') {
  const path = `/${side}/corvanta/corvantastudent/import_students_sample`;
  const follow = (event: Event) => {
    if (!config.isApp) return;
    event.preventDefault();
    void busy(event, () => download(path));
  };
  return html`
    <p>Download a sample file <a href=${serverAddress(path)} target="_blank" @click=${follow}>here</a>. Your file must be in this format.</p>`;
}

/**
 * Sends a file of residents, and shows what is wrong with it line by line.
 * Raises "trigger:importStudentEventSubmit" (record, report) once the server has answered, and "trigger:importStudentEventCancel" (record).
 */
export class CorvantaStudentImport extends View<Options> {
  static override className = 'resident-import stack';

  private upload = newUpload(this.options.properties?.length === 1 ? this.options.properties[0]!.id : undefined);
  private report?: ImportReport;

  override template() {
    return html`${this.place(this.upload, () => this.makeForm())}${this.report?.errors.length ? faults(this.report) : nothing}`;
  }

  private makeForm() {
    const { properties = [], sample = sampleParagraph('admin'), hasCancel } = this.options;
    const choice: FormField = { options: properties, required: true, tooltip: '' };
    const into = properties.map(house => html`<p>Import into ${house.displayText}</p>`);
    const file: FormField = {
      control: 'FileSingleField',
      label: 'File Upload',
      tooltip: 'File Upload',
      selectField: false,
      showPreview: false,
    };
    const form = new Form({
      model: this.upload,
      formId: 'CorvantaStudent',
      formClass: 'card',
      fieldset: true,
      legend: 'Import Student',
      content: own => [properties.length > 1 ? own.field('property_id', choice) : into, own.field('file', file), sample],
      saveLabel: 'Import Student(s)',
      cancelLabel: hasCancel ? 'Cancel' : false,
      save: draft => this.send(draft),
    });
    form.draft.checks = ({ _file, property_id }) => ({
      ...(!_file && { file: 'Please choose a file' }),
      ...(properties.length > 1 && !property_id && { property_id: 'Please choose the property that they live at' }),
    });
    return form
      .on('trigger:formSubmit', (upload: Upload) => this.finish(upload))
      .on('trigger:formCancel', (upload: Upload) => this.trigger('trigger:importStudentEventCancel', upload));
  }

  private async send(draft: Upload) {
    this.report = undefined;
    this.redraw();
    const { success, message, errors } = await draft.save().then(({ attributes }) => attributes, reportIn);
    this.report = { success: !!success, message: String(message ?? ''), errors: linesIn(errors) };
    if (success) showMessage('success', this.report.message);
    else showMessage('alert', this.report.message, timeToRead);
  }

  /** A mended file has to be picked anew: what was read of the old one would only fail again. */
  private finish(sent: Upload) {
    this.upload = newUpload(sent.get('property_id'));
    this.render();
    this.el.querySelector<HTMLElement>('.import-report')?.focus();
    this.trigger('trigger:importStudentEventSubmit', sent, this.report);
  }
}

const newUpload = (property: Property['id'] | null) => recordOf('Corvanta.StudentImport', { property_id: property ?? null });

/** Some servers refuse the file as a whole, and name its lines in the refusal. */
function reportIn(problem: unknown) {
  if (problem instanceof Refused && linesIn(problem.answer.errors).length) return problem.answer;
  throw problem;
}

/** What is wrong, as a list or by the number of each row. What has a field's name belongs to the form. */
function linesIn(errors: unknown): string[] {
  if (Array.isArray(errors)) return errors.map(String);
  const rows = Object.entries(errors ?? {}).filter(([row]) => Number(row));
  return rows.map(([row, texts]) => `Line ${row}: ${[texts].flat().join('; ')}`);
}

const faults = ({ message, errors }: ImportReport) => html`
  <section class="card import-report" tabindex="-1" aria-label="Import report">
    <h2>${message}</h2>
    <p>Correct what is wrong and import the file again. Nobody is added twice.</p>
    <ul>${errors.slice(0, mostErrorsShown).map(fault)}</ul>
    ${errors.length > mostErrorsShown ? html`<p>And ${errors.length - mostErrorsShown} more.</p>` : nothing}
  </section>`;

function fault(error: string) {
  const [, line, text = error] = /^(Line \d+): (.*)$/s.exec(error) ?? [];
  return html`<li>${line ? html`<b>${line}</b> ` : nothing}<span>${text}</span></li>`;
}
