import { blank, type AnyList } from '../../data';
import { entityOf, type EntityName } from '../../entity';
import { reportFailure } from '../../views';

interface Fetching {
  expand?: readonly string[];
  /** Whether the caller draws the list's waiting and its `problem` itself. Otherwise there is a spinner, and a message on failure. */
  isQuiet?: boolean;
}

/** The records that a relation offers. The list is empty at first: a control draws itself again when they arrive. */
export function fetchChoices(name: EntityName, fetching: Fetching = {}) {
  const list = blank.list(entityOf(name));
  loadChoices(list, fetching);
  return list;
}

/** Fills a list of choices, or fills it again after a failure. */
export function loadChoices(list: AnyList, { expand, isQuiet }: Fetching) {
  const request = list.fetch({ expand }, { suppressSpinner: isQuiet });
  if (isQuiet) void Promise.allSettled([request]);
  else request.catch(reportFailure);
}
