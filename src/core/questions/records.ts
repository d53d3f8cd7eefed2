// What the questions share whose answers hold records.
import { html } from 'lit-html';
import { Refused, type AnyList, type AnyRecord } from '../../lib/data';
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

/**
 * Has a list offer the records of the stored answer too. Without a connection the list never comes, and one that has come may lack them:
 * a record may be gone, or closed to whoever opens the answer now.
 */
export function offerStored(list: AnyList, stored: readonly Row[]) {
  const records = stored.map(row => recordFrom(list.entity, row));
  const offer = () => list.add(records.filter(({ id }) => !list.get(id)));
  offer();
  list.on('sync', offer);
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
