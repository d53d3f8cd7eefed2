// What the lists do without: for the screens about a single resident.
import { nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { listOf, recordOf } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { wayBack } from '../../../lib/views';
import { shared } from '../../state';
import { residentStatusEnum } from '../../values';
import type { Resident } from './given';

/** A new resident with their member. */
export const newResident = () => recordOf('Corvanta.Student', { _member_id: recordOf('Core.Member', { active: 1 }) });

/** For a question about somebody: the list may have a namesake of theirs in the next row. */
export function nameAndPlace(resident: Resident) {
  const house = shared.currentProperties.get(resident.get('property_id'))?.displayText;
  return [resident.displayText, house, resident.text('room_number')].filter(Boolean).join(', ');
}

/** The alerts that a resident has had, the latest first. */
export const auditLogOf = (student_id: Id) =>
  listOf('Corvanta.AuditLog').fetch({
    where: { student_id },
    params: { status: residentStatusEnum.OK }, // Which the server takes for "all others".
    sort: 'created',
    direction: 'DESC',
  });

/** Leads back from a screen about one resident. In the app the title bar has one already. */
export const backButton = (leave: () => unknown) => (config.isApp ? nothing : wayBack(leave));
