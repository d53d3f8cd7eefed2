import type { RecordOf } from '../../lib/data';
import { shared } from './shared';

/** For a question or a choice about somebody: the next row may be a namesake of theirs. */
export function nameAndPlace(resident: RecordOf<'Corvanta.Student'>) {
  const house = shared.currentProperties.get(resident.get('property_id'))?.displayText;
  return [resident.displayText, house, resident.text('room_number')].filter(Boolean).join(', ');
}
