import { baseOf, behave, type AnyRecord } from '../../lib/data';

/** A picked file, or the base64 text of a camera's JPEG. */
type Content = Blob | string | null | undefined;

export class File extends baseOf('Core.File') {
  /** The field and its name are not needed: a field follows its record. */
  setFromFile(content: Content, _field?: string | Element, _name?: string, requireImage = false) {
    return takeContent(this, content, requireImage);
  }
  setFromSelect(chosen: AnyRecord) {
    takeStored(this, chosen);
  }
}

export class Image extends baseOf('Core.Image') {
  setFromFile(content: Content, _field?: string | Element, _name?: string, requireImage = false) {
    return takeContent(this, content, requireImage);
  }
  setFromSelect(chosen: AnyRecord) {
    takeStored(this, chosen);
  }
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Core.File': File;
    'Core.Image': Image;
  }
}
behave('Core.File', File);
behave('Core.Image', Image);

/** The pick that each record waits for. One that was overtaken is dropped, however late it ends. */
const awaited = new WeakMap<AnyRecord, object>();

/** Answers whether the record took the content. A refused file rejects with `FileRefused` and changes nothing. */
async function takeContent(record: AnyRecord, content: Content, requireImage: boolean) {
  if (!content) return false;
  const pick = {};
  awaited.set(record, pick);
  const { readPicked } = await import('../../lib/files/picked');
  const picked = await readPicked(content, { requireImage });
  if (awaited.get(record) !== pick) return false;
  replace(record, picked);
  record.trigger('fileModel:fileModelUpdated', record);
  return true;
}

function takeStored(record: AnyRecord, chosen: AnyRecord) {
  if (chosen.isNew()) return;
  awaited.delete(record);
  replace(record, chosen.attributes);
}

/** Nothing of the former file stays: its content would be saved under the new id, its folder would make a wrong address. */
function replace(record: AnyRecord, values: object) {
  record.set({ ...record.entity.initial, ...values });
}
