import { listOf } from '../../data';
import { reportFailure } from '../../views';
import { countryNames } from './country-names';
import { namedAs, ReferenceBox, type ReferenceOptions } from './reference-box';

export class Country extends ReferenceBox {
  constructor(given: ReferenceOptions = {}) {
    super({ ...namedAs('Country'), isDisabled: 'isBuiltIn', ...given, options: given.options ?? countries() });
  }
}

/** The built-in names stand in until the server has answered. They have no id that could be stored, so they cannot be chosen. */
function countries() {
  const list = listOf(
    'Core.Country',
    countryNames.map(name => ({ name, isBuiltIn: true })),
  );
  list.fetch({}, { from: 'server', suppressSpinner: true }).catch(reportFailure);
  return list;
}
