import { pagedListOf, type RecordOf } from '../../lib/data';
import { showMessage } from '../../lib/views';

/** Returns whether no resident belongs to the place. Where some do, it says that the place stays: they would be out of everybody's sight. */
export async function isWithoutResidents(place: RecordOf<'Corvanta.Property'> | RecordOf<'Corvanta.University'>) {
  const key = place.entity.name === 'Corvanta.Property' ? 'property_id' : 'university_id';
  const { state } = await pagedListOf('Corvanta.Student', { pageSize: 1 }).fetch({ where: { [key]: place.id } });
  const residents = state.totalRecords === 1 ? '1 resident belongs' : `${state.totalRecords} residents belong`;
  if (state.totalRecords) showMessage('alert', `${place.displayText} cannot be removed while ${residents} to it.`);
  return !state.totalRecords;
}
