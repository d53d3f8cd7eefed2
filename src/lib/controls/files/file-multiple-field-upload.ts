import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { AnyList, type AnyRecord } from '../../data';
import { compareIds, type Id } from '../../entity';
import { control, type ControlOf } from '../definition';
import { fileInput, uploadBar, type FileInputOptions } from './file-input';
import { followList, heldBy, heldList, loadHeld, recordOfFile } from './held';
import { fileRow, hasFile, removeButton } from './preview';

interface Options extends FileInputOptions {
  showPreview: boolean;
}
interface Members {
  /** Files join the list in the order in which they were picked, however long each takes to read. */
  queue: Promise<unknown>;
  reading: number;
  pick(contents: readonly Blob[]): Promise<unknown>;
  remove(file: AnyRecord): void;
}
type Field = ControlOf<readonly AnyRecord[], Options, Members>;

/** Any number of files of a record. They go to the server with it. */
export const FileMultipleFieldUpload = control<readonly AnyRecord[], Options, Members>('FileMultipleFieldUpload', {
  read: (_, field) => followList(field)?.models.filter(hasFile) ?? [],
  write: () => ({}), // The record's own list is changed in place.

  members: field => ({
    queue: Promise.resolve(),
    reading: 0,
    pick(contents) {
      field.reading++;
      field.render();
      field.queue = Promise.allSettled([field.queue])
        .then(() => add(field, contents))
        .finally(() => {
          field.reading--;
          field.redraw();
        });
      return field.waitFor(field.queue);
    },
    remove: file => remove(field, file),
  }),

  start(field) {
    // An answer to a question comes with one empty record in the place of none.
    const held = heldBy(field);
    if (held instanceof AnyList && held.length === 1 && held.at(0)!.isNew() && !hasFile(held.at(0))) held.reset();
  },

  shown: field => void loadHeld(field),

  draw: field => html`
    ${uploadBar(fileInput(field, { take: field.pick, holds: field.value, multiple: true }), 'Upload a File', field.reading > 0)}
    <div ?hidden=${field.options.showPreview === false || !field.value.length}>
      ${repeat(
        field.value,
        file => file.cid,
        file => fileRow(file, field.isLocked ? nothing : removeButton(file, () => field.remove(file))),
      )}
    </div>`,
});

async function add(field: Field, contents: readonly Blob[]) {
  if (!(await loadHeld(field))) return; // A list of the new files alone would untie the stored ones.
  for (const content of contents) {
    const file = await recordOfFile('Core.File', content, { acceptedTypes: field.options.acceptedTypes });
    if (!file || field.isDestroyed) continue;
    heldList(field, 'Core.File').add(file);
    tell(field, 'fileMultipleFieldUpload:newFileAdded');
  }
}

function remove(field: Field, file: AnyRecord) {
  const { record, name } = field;
  heldList(field, 'Core.File').remove(file);
  const ids = record?.get(name);
  // Under a relation the ids have followed the list by now; under a question's answer nobody else keeps them.
  if (file.id && Array.isArray(ids)) record!.set({ [name]: ids.filter((id: Id) => !compareIds(id, file.id)) });
  tell(field, 'fileMultipleFieldUpload:fileRemoved');
  field.focus();
}

function tell(field: Field, event: string) {
  const list = heldList(field, 'Core.File');
  list.trigger('sync', list);
  field.write(field.value);
  field.trigger(event);
}
