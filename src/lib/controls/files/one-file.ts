import { AnyRecord } from '../../data';
import { compareIds } from '../../entity';
import type { PickOptions } from '../../files';
import type { ControlOf } from '../definition';
import type { FileInputOptions } from './file-input';
import { heldBy, loadHeld, recordOfFile, type FileKind } from './held';
import { hasFile } from './preview';

export interface OneFileMembers {
  /** The latest pick, until it has been read. */
  reading?: object;
  /** The record under "_name" that is listened to. */
  followed?: AnyRecord;
  /** Takes a file as if the person had picked it. */
  pick(content: Blob): Promise<void>;
  /** Takes a stored file, or none. */
  choose(file: AnyRecord | null): void;
  /** For the "Remove" button, which goes with the file and would take the focus along. */
  remove(): void;
}
export type OneFile<Options extends object = {}> = ControlOf<AnyRecord | null, FileInputOptions & Options, OneFileMembers>;

/**
 * What the fields for one file share. Each file is a record of its own that takes the place of the last:
 * filled in place, the stored one would change for everybody else who shows it, saved or not.
 */
export const oneFile = (kind: FileKind, { requireImage }: PickOptions = {}) => ({
  writes: 'loudly' as const,

  read(stored: unknown, field: OneFile) {
    const held = field.record ? heldBy(field) : stored;
    follow(field, held);
    return held instanceof AnyRecord && hasFile(held) ? held : null;
  },

  write: (file: AnyRecord | null, { name }: OneFile) => ({ [name]: file ? (file.id ?? 0) : null, [`_${name}`]: file }),

  members: (field: OneFile): OneFileMembers => ({
    pick(content) {
      const pick = (field.reading = {});
      field.render();
      return field.waitFor(
        recordOfFile(kind, content, { requireImage, acceptedTypes: field.options.acceptedTypes }).then(file => {
          if (field.reading !== pick || field.isDestroyed) return; // Something else was chosen while this one was read.
          field.reading = undefined;
          if (!file) return field.redraw();
          field.change(file);
          file.trigger('fileModel:fileModelUpdated', file);
        }),
      );
    },

    choose(file) {
      field.reading = undefined;
      field.change(file);
    },

    remove() {
      field.choose(null);
      field.focus();
    },
  }),

  shown: (field: OneFile) => void loadHeld(field),
});

/** A screen may fill the held record itself, with `setFromFile` or `setFromSelect`. */
function follow(field: OneFile, held: unknown) {
  if (held === field.followed) return;
  if (field.followed) field.stopListening(field.followed);
  field.followed = held instanceof AnyRecord ? held : undefined;
  // Not at once: the change may be one step of the owner's taking an answer from the server.
  if (field.followed) field.listenTo(field.followed, 'change', () => queueMicrotask(() => keepIdInStep(field)));
}

function keepIdInStep(field: OneFile) {
  if (field.isDestroyed) return;
  const [file, id] = [field.value, field.record?.get(field.name)];
  const isInStep = file?.id ? compareIds(file.id, id) : !id;
  if (isInStep) field.render();
  else field.write(file);
}
