import { listOf, type EntityList } from '../../data';
import { reportFailure } from '../../views';
import { namedAs, ReferenceBox, type ReferenceOptions } from './reference-box';

let shared: EntityList<'Core.Currency'> | undefined;

export class Currency extends ReferenceBox {
  constructor(given: ReferenceOptions = {}) {
    super({ ...namedAs('Currency'), ...given, options: currencies() });
  }
}

/** One list for the whole run. While it is empty, each new picker asks for it again. */
export function currencies() {
  shared ??= listOf('Core.Currency');
  if (!shared.length && !shared.isLoading) shared.fetch({}, { suppressSpinner: true }).catch(reportFailure);
  return shared;
}
