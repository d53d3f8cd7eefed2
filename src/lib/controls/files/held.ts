import { AnyList, blank, type AnyRecord } from '../../data';
import { entityOf, isSame, relationOf } from '../../entity';
import { FileRefused, readPicked, type PickOptions } from '../../files';
import { alert, reportFailure } from '../../views';
import type { Control } from '../control';

interface Field extends Pick<Control, 'record' | 'name' | 'redraw'> {
  listenTo(list: AnyList, events: string, listener: () => void): unknown;
  list?: AnyList;
}
export type FileKind = 'Core.File' | 'Core.Image';

/** What the record holds under "_name". A question's answer stands there too, although it is no relation. */
export function heldBy({ record, name }: Field): unknown {
  return record && relationOf(record.entity, name) ? record.related(name) : record?.attributes[`_${name}`];
}

/** A record that came without its files is asked for them. Answers whether the field now knows all that the record has. */
export async function loadHeld(field: Field) {
  const { record, name } = field;
  const relation = record && relationOf(record.entity, name);
  const isEmpty = relation?.field.kind === 'one' ? !record?.get(name) : isSame(record?.get(name), []);
  if (!relation || record.isNew() || isEmpty || heldBy(field)) return true;
  try {
    const before = record.get(name);
    const owner = await blank.record(record.entity, { id: record.id }).fetch({ expand: [name] }, { suppressSpinner: true });
    const isUntouched = !heldBy(field) && isSame(record.get(name), before) && (before === undefined || isSame(owner.get(name), before));
    const files = owner.related(name);
    if (isUntouched && files) record.set({ [relation.held]: files }, { fromServer: true, silent: true });
    field.redraw();
    return true;
  } catch (problem) {
    reportFailure(problem);
    return false;
  }
}

/** The list under "_name", if there is one. From now on the field is drawn again when it changes. */
export function followList(field: Field) {
  const held = field.record ? heldBy(field) : field.list;
  if (!(held instanceof AnyList)) return undefined;
  if (held !== field.list) field.listenTo(held, 'update reset change', field.redraw);
  return (field.list = held);
}

/** The list under "_name", made when there is none yet. */
export function heldList(field: Field, kind: FileKind): AnyList {
  const followed = followList(field);
  if (followed) return followed;
  const list = (field.list = blank.list(entityOf(kind)));
  field.listenTo(list, 'update reset change', field.redraw);
  // Ids whose records were never shown stay tied.
  const ids = field.record?.get(field.name);
  if (Array.isArray(ids)) list.reset(ids.map(id => ({ id })));
  field.record?.set({ [`_${field.name}`]: list }, { silent: true });
  return list;
}

/** A new record with the file's content. Nothing, once the person has been told why, for a file that is refused. */
export async function recordOfFile(kind: FileKind, content: Blob, options: PickOptions): Promise<AnyRecord | undefined> {
  try {
    return blank.record(entityOf(kind), await readPicked(content, options));
  } catch (problem) {
    if (!(problem instanceof FileRefused)) throw problem;
    void alert(problem.message, { title: content instanceof File ? content.name : undefined, warning: true });
  }
}
