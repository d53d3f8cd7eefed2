import { listOf, type EntityList } from '../../data';
import { reportFailure } from '../../views';
import { namedAs, ReferenceBox, type ReferenceOptions } from './reference-box';

let shared: EntityList<'Core.Currency'> | undefined;

/** One list for the whole run. */
export const currencies = () => (shared ??= listOf('Core.Currency'));

/** While the list is empty, each new picker asks for it again. */
export class Currency extends ReferenceBox {
  constructor(given: ReferenceOptions = {}) {
    const options = currencies();
    super({ ...namedAs('Currency'), ...given, options });
    if (!options.length && !options.isLoading) options.fetch({}, { suppressSpinner: true }).catch(reportFailure);
  }
}
