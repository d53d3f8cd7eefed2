// What the questions share whose answers hold records.
import { html } from 'lit-html';
import { References } from '../../lib/admin';
import { NotReached, Refused, vent, type AnyList, type AnyRecord } from '../../lib/data';
import type { Entity, Row } from '../../lib/entity';
import type { Asked, Asking } from '../../lib/questions';
import { View } from '../../lib/views';
import { entityNamedBy } from './codecs';
import { recordFrom } from './snapshots';

/** False for somebody whose name the person may not read: they would be a number in the list. */
export const hasName = (record: AnyRecord) => !record.entity.display || !!record.text(record.entity.display);

/** Whether a list holds a record to choose, or may still get one. An author who sees them all cannot know that others see none. */
export function hasChoices({ isLoading, problem, models }: AnyList, isChoice: (record: AnyRecord) => boolean = hasName) {
  const isClosed = problem instanceof Refused && problem.status === 403;
  return isLoading || (!!problem && !isClosed) || models.some(isChoice);
}

/** What questions offer, fetched while there was a connection. */
const ahead = new Map<string, AnyList>();
vent.on('trigger:logout:after', () => ahead.clear());

const keyOf = ({ name }: Entity, expand: readonly string[] = []) => [name, ...expand].join();

/** Fetches the records that a question offers ahead of need: the app may have no connection once it is asked. */
export function fetchAhead(question: Row, expand?: readonly string[]) {
  const entity = entityNamedBy(question);
  const known = entity && ahead.get(keyOf(entity, expand));
  if (entity && (!known || known.problem)) ahead.set(keyOf(entity, expand), new References({}).of(entity.name, expand).options);
}

interface Offer {
  expand?: readonly string[];
  /** The records of the stored answer. */
  stored?: readonly Row[];
}

/**
 * The records that a question offers, and how they are called. Those of the stored answer are always among them: one may be gone, or closed
 * to whoever opens the answer now. Without a connection they are those that were fetched ahead.
 */
export function choicesOf(references: References, entity: Entity, { expand, stored = [] }: Offer = {}) {
  const offered = references.of(entity.name, expand);
  const list = offered.options;
  const records = stored.map(row => recordFrom(entity, row));
  const offerStored = () => list.add(records.filter(({ id }) => !list.get(id)));
  offerStored();
  list.on('sync', offerStored);
  list.on('error', () => {
    const known = ahead.get(keyOf(entity, expand));
    if (!known?.length || !(list.problem instanceof NotReached)) return;
    list.problem = undefined;
    list.set(known.models).trigger('sync', list);
  });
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
