import { baseOf, behave, type AnyList, type AnyRecord } from '../../lib/data';
import { compareIds } from '../../lib/entity';
import { shared } from '../state/shared';

/** A house's or university's name. If another one that the person knows has it too, that of its portfolio or region follows: "Block 1 (Harbour)". */
export function nameToldApart({ id }: AnyRecord, name: string, known?: AnyList, place?: AnyRecord) {
  const isShared = known?.models.some(other => other.attributes.name === name && !compareIds(other.id, id));
  const placeName = isShared && place?.text('name'); // A house of no portfolio has a nameless one.
  return placeName ? `${name} (${placeName})` : name;
}

class University extends baseOf('Corvanta.University') {
  override get displayText(): string {
    return nameToldApart(this, super.displayText, shared?.currentUniversities, shared?.currentRegions.get(this.get('region_id')));
  }
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Corvanta.University': University;
  }
}
behave('Corvanta.University', University);
