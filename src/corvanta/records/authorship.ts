import type { AnyRecord } from '../../lib/data';
import { compareIds } from '../../lib/entity';
import { shared } from '../state/shared';
import type { Event } from './event';
import type { Post } from './post';

/** Corporate managers change everything; the firm's staff what they made themselves, unless head office has a hand in it. */
export function mayEdit(user: AnyRecord | null | undefined, made: AnyRecord) {
  const role = user?.entity.entityName;
  if (role !== 'PelbrookStaff') return role === 'CorporateManager';
  return !made.get('corporate_manager_id') && compareIds(made.get('pelbrook_staff_id'), user?.id);
}

/** Whether a screen lets the person who is signed in change it. An administrator has no role, and may do what managers may. */
export const mayChange = (made: Event | Post) => made.isNew() || !shared.currentUser || made.canBeEdited();
