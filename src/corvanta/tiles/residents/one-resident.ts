// What the lists do without: for the screens about a single resident.
import { nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { listOf, recordOf } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { wayBack } from '../../../lib/views';
import { residentStatusEnum } from '../../values';

/** A new resident with their member. */
export const newResident = () => recordOf('Corvanta.Student', { _member_id: recordOf('Core.Member', { active: 1 }) });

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
