/*
 * Shows the status history of one resident, with a note on each entry that staff can edit in
 * place. `openAuditLog` loads the resident and the log before the view exists, so the template can
 * count on both. Long notes start folded; which ones are open is known only to this view and is
 * never saved with the entry.
 */
import { html, nothing } from 'lit-html';
import { Form } from '../../../lib/controls';
import { recordAt, type Emitter, type EntityList, type RecordOf } from '../../../lib/data';
import { dayFirst, momentOf, timestampOf } from '../../../lib/entity';
import { icon, onWake, SuperList, View, type Column, type SuperListItemRow } from '../../../lib/views';
import { GenericEmptyView, ProjectIcons } from '../../views';
import type { Resident } from './given';
import { auditLogOf, backButton } from './one-resident';
import { badge } from './status';

type Entry = RecordOf<'Corvanta.AuditLog'>;

/**
 * Counted in characters: a note of 125 is shown whole without a button, one of 126 starts folded.
 */
const longestShortNote = 125;

export async function openAuditLog(tile: Emitter, id: string) {
  // The two requests run side by side, and if either fails no view is made.
  const [model, collection] = await Promise.all([recordAt('Corvanta.Student', id).fetch({ expand: ['property_id'] }), auditLogOf(id)]);
  return new AuditLogView({ tile, model, collection });
}

/** The statuses that a resident has had, with the notes of staff. */
class AuditLogView extends View<{ tile: Emitter; model: Resident; collection: EntityList<'Corvanta.AuditLog'> }> {
  static override className = 'residents-screen audit-log';

  private readonly unfolded = new Set<Entry>();

  /** Colleagues close alerts and write their notes elsewhere. */
  override onShow() {
    // The refresh runs without a spinner, as the reader did not ask for it.
    onWake(this, () => this.options.collection.refresh(undefined, { suppressSpinner: true }));
  }

  override template() {
    const { tile, model } = this.options;
    // Empty parts are dropped before joining, so a resident without a room gets no trailing comma.
    const place = [model.related('property_id')?.displayText, model.get('room_number')].filter(Boolean).join(', ');
    return html`
      ${backButton(() => tile.trigger('trigger:backToResidentView', model.id))}
      <header class="page-title"><h1>${model.get('member_name')} - Audit Log</h1><p class="quiet">${place}</p></header>
      ${this.place('list', () => this.makeList())}`;
  }

  private makeList() {
    const columns: Column<Entry>[] = [
      { key: 'status', heading: 'Status', className: 'name', cell: entry => badge(entry.text('status')) },
      ...dayAndTime('created', 'Date', 'Time'),
      ...dayAndTime('resolved', 'Date Resolved', 'Time Resolved'),
      { key: 'notes', heading: 'Notes', className: 'note', cell: entry => this.notes(entry) },
      { heading: 'Edit Note', className: 'unfold', order: false, cell: entry => this.unfoldButton(entry) },
    ];
    // The pencil unfolds `noteForm` under the row, with one row open at a time.
    return new SuperList<Entry>({
      collection: this.collection,
      className: 'entries',
      columns,
      fills: true,
      defaultOrder: true,
      singleExtendOnly: true,
      extendedView: noteForm,
      extendedViewLabel: icon(ProjectIcons.iconEdit),
      emptyView: GenericEmptyView,
      emptyViewHidesAll: true,
    });
  }

  private notes(entry: Entry) {
    const notes = entry.text('notes');
    // Both cells of a row use the same limit and the same set, which keeps the text and its arrow
    // in step.
    const isFolded = notes.length > longestShortNote && !this.unfolded.has(entry);
    return notes ? html`<div class=${isFolded ? 'read-less' : 'read-more'}>${notes}</div>` : nothing;
  }

  private unfoldButton(entry: Entry) {
    if (entry.text('notes').length <= longestShortNote) return nothing;
    const toggle = () => {
      // `delete` answers false when the entry was not in the set, so this one line folds an open
      // note and unfolds a closed one.
      if (!this.unfolded.delete(entry)) this.unfolded.add(entry);
      // The set is no part of the record, so the change has to be announced by hand for the row to
      // be drawn again.
      entry.trigger('change', entry);
    };
    return html`
      <button type="button" class="round arrow" aria-label="Whole note" aria-expanded=${this.unfolded.has(entry)} @click=${toggle}>
        ${icon(ProjectIcons.iconArrowDown)}
      </button>`;
  }
}

/** What is no date stays empty. */
function dayAndTime(key: 'created' | 'resolved', day: string, time: string): Column<Entry>[] {
  // The text is split at the space into day and time, and the dashes of the day become slashes.
  // Without a moment the array is empty, so both cells get `undefined`, as with `resolved` on an
  // entry that is still open.
  const partsOf = (entry: Entry) => {
    const moment = momentOf(entry.get(key));
    return moment ? dayFirst(timestampOf(moment)).replaceAll('-', '/').split(' ') : [];
  };
  return [
    { key, heading: day, className: key, cell: entry => partsOf(entry)[0] && html`<span>${partsOf(entry)[0]}</span>` },
    { heading: time, className: key, cell: entry => partsOf(entry)[1] },
  ];
}

/**
 * The form works on the entry itself, and the row folds up only once the form reports that it is
 * done.
 */
function noteForm({ model }: { model: Entry }, row: SuperListItemRow<Entry>) {
  return new Form({
    model,
    formId: 'CorvantaResidentsTileAuditLogNote',
    fields: { notes: { control: 'TextArea' } },
    saveLabel: 'Save Note',
  }).whenDone(() => row.close());
}
