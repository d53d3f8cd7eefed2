import { blank } from '../../data';
import { entityOf, type EntityName } from '../../entity';
import { reportFailure } from '../../views';

/** The records that a relation offers. The list is empty at first: a control draws itself again when they arrive. */
export function fetchChoices(name: EntityName) {
  const list = blank.list(entityOf(name));
  list.fetch().catch(reportFailure);
  return list;
}
