import type { AnyRecord } from '../../lib/data';
import { compareIds } from '../../lib/entity';

/** Corporate managers change everything; the firm's staff what they made themselves, unless head office has a hand in it. */
export function mayEdit(user: AnyRecord | null | undefined, made: AnyRecord) {
  const role = user?.entity.entityName;
  if (role !== 'PelbrookStaff') return role === 'CorporateManager';
  return !made.get('corporate_manager_id') && compareIds(made.get('pelbrook_staff_id'), user?.id);
}
