// What the questions share whose answers hold records.
import { html } from 'lit-html';
import { References } from '../../lib/admin';
import { isClosed, isUnanswered, localStore, vent, type AnyList, type AnyRecord, type LocalStore } from '../../lib/data';
import type { Entity, Row } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import type { Asked, Asking } from '../../lib/questions';
import { View } from '../../lib/views';
import { entityNamedBy } from './codecs';
import { recordFrom, rowsOf } from './snapshots';

/** False for somebody whose name the person may not read: they would be a number in the list. */
export const hasName = (record: AnyRecord) => !record.entity.display || !!record.text(record.entity.display);

/** Whether a list holds a record to choose, or may still get one. An author who sees them all cannot know that others see none. */
export function hasChoices({ isLoading, problem, models }: AnyList, isChoice: (record: AnyRecord) => boolean = hasName) {
  return isLoading || (!!problem && !isClosed(problem)) || models.some(isChoice);
}

/** When choices were last brought onto the device. A phone keeps the app for days, in which people move in and out. */
const fetchedAt = new Map<string, number>();
const staysFresh = 3_600_000;
vent.on('trigger:logout:after', () => fetchedAt.clear());

/** The name under which the device keeps a list of choices. */
const keyOf = ({ name }: Entity, expand: readonly string[] = []) => `choices ${[name, ...expand]}`;

/** Brings the records that a question offers onto the device: there may be no connection once it is asked. */
export async function fetchAhead(question: Row, expand?: readonly string[]) {
  const entity = entityNamedBy(question);
  const key = entity && keyOf(entity, expand);
  if (!key || Date.now() - (fetchedAt.get(key) ?? 0) < staysFresh) return;
  fetchedAt.set(key, Date.now());
  const own = await onDevice(async device => device);
  if (!own) return;
  const { options: list } = new References({}).of(entity.name, expand);
  // The answer may come after its person has signed out.
  const keep = () => onDevice(async device => device === own && device.remember(key, JSON.stringify(rowsOf(list))));
  list.on('sync', keep);
  // A closed list is an empty one. What a proxy says tells nothing of it.
  list.on('error', () => (isClosed(list.problem) && !isUnanswered(list.problem) ? keep() : fetchedAt.delete(key)));
}

/** Does without a device that fails: a question can be answered with a connection. */
async function onDevice<Answer>(work: (device: LocalStore) => Promise<Answer>) {
  try {
    const device = await localStore();
    return device && (await work(device));
  } catch (problem) {
    getLogger('VESKA.Database').warn('The choices of a question are not on the device', problem);
  }
}

interface Offer {
  expand?: readonly string[];
  /** The records of the stored answer. */
  stored?: readonly Row[];
}

/**
 * The records that a question offers, and how they are called. Those of the stored answer are always among them: one may be gone, or closed
 * to whoever opens the answer now. Until the server has answered they are those that the device has.
 */
export function choicesOf(references: References, entity: Entity, { expand, stored = [] }: Offer = {}) {
  const offered = references.of(entity.name, expand);
  const list = offered.options;
  const records = stored.map(row => recordFrom(entity, row));
  const offerStored = () => list.add(records.filter(({ id }) => !list.get(id)));
  async function offerKept() {
    const kept = await onDevice(device => device.recall(keyOf(entity, expand)));
    if (!kept || !(list.isLoading || isUnanswered(list.problem))) return;
    Object.assign(list, { isLoading: false, problem: undefined });
    list.set(JSON.parse(String(kept)), { fromServer: true }).trigger('sync', list);
  }
  offerStored();
  void offerKept(); // A line may hang for ten minutes.
  list.on('sync', offerStored);
  list.on('error', () => (isUnanswered(list.problem) ? offerKept() : list.set(records)));
  return offered;
}

/** Asks with the entity that the question names. While it names none, a notice stands for the control and the stored answer stays. */
export const aboutEntity = (ask: (asked: Asked<Row[]>, entity: Entity) => Asking<Row[]>) => (asked: Asked<Row[]>) => {
  const entity = entityNamedBy(asked.question);
  return entity ? ask(asked, entity) : { views: [new NoEntity({ kind: asked.model.entity.label.replace(' Question Tile', '') })] };
};

class NoEntity extends View<{ kind: string }> {
  override template() {
    return html`<b>${this.options.kind}</b><p class="quiet">Please edit the question and select an Entity</p>`;
  }
}
