/*
 * Adds import and export to the administration of residents. The commands raise triggers on the
 * tile, and `start` ties these to the import route and to the download, so raising a trigger
 * elsewhere has the same effect. Export asks for confirmation before it raises its trigger; import
 * opens a screen that closes itself once a report has no errors.
 */
import { html } from 'lit-html';
import { heading, type Administration, type AdminExtension } from '../../lib/admin';
import { serverAddress } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { setTitle } from '../../lib/shell';
import { confirm, View } from '../../lib/views';
import { device } from '../../platform/device';
import { CorvantaStudentImport, type ImportReport } from '../views/resident-import';

const exportQuestion = 'Export these Student(s)?';

export default {
  start(admin) {
    admin.tile.on('trigger:importStudentEvent', () => admin.go('import'));
    admin.tile.on('trigger:exportStudentEvent', exportStudents);
  },
  commands: [
    { label: 'Import Student(s)', run: admin => admin.tile.trigger('trigger:importStudentEvent') },
    { label: 'Export Student(s)', title: exportQuestion, run: exportTicked },
  ],
  routes: { import: admin => new ImportScreen({ admin }) },
} satisfies AdminExtension;

async function exportTicked(admin: Administration) {
  const ids = await admin.tickedIds();
  // "Select All" ticks one page.
  const question = `${exportQuestion}\n${ids.length} of ${admin.list.state.totalRecords}`;
  // With nothing ticked, neither the question nor the download appears. With 20 ticked of 134, the
  // question ends in "20 of 134".
  if (ids.length && (await confirm(question))) admin.tile.trigger('trigger:exportStudentEvent', ids);
}

function exportStudents(ids: readonly Id[]) {
  // The ids travel in the path: 3, 5 and 8 become "3|5|8".
  return device.openWindow(serverAddress(`/admin/corvanta/corvantastudent/export_students/${ids.join('|')}`));
}

class ImportScreen extends View<{ admin: Administration }> {
  static override className = 'admin-screen';

  override onShow() {
    setTitle('Import Student');
  }

  override template() {
    return html`${heading(this.options.admin, 'Import Student')}${this.place('form', () => this.makeForm())}`;
  }

  /** Lines that have to be corrected stay in sight. */
  private makeForm() {
    const { admin } = this.options;
    // Read while the form is being made, since the report comes later, when the tile may be on
    // another route.
    const { route } = admin.tile;
    return new CorvantaStudentImport({ hasCancel: true })
      .on('trigger:importStudentEventSubmit', (_, { errors }: ImportReport) => errors.length || admin.returnFrom(route))
      .on('trigger:importStudentEventCancel', () => admin.showList());
  }
}
