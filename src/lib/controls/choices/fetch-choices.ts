import { blank } from '../../data';
import { entityOf, type EntityName } from '../../entity';
import { reportFailure } from '../../views';

interface Fetching {
  expand?: readonly string[];
  /** Whether the caller draws the list's waiting and its `problem` itself. Otherwise there is a spinner, and a message on failure. */
  isQuiet?: boolean;
}

/** The records that a relation offers. The list is empty at first: a control draws itself again when they arrive. */
export function fetchChoices(name: EntityName, { expand, isQuiet }: Fetching = {}) {
  const list = blank.list(entityOf(name));
  if (isQuiet) void list.refresh({ expand }, { suppressSpinner: true });
  else list.fetch({ expand }).catch(reportFailure);
  return list;
}
