import type { AnyRecord } from '../../lib/data';
import { confirm } from '../../lib/views';

/** What the deletion of a person who signs in comes to. */
export const lossOfLogin = ({ displayText }: AnyRecord) => `${displayText} will be deleted, and can no longer sign in.`;

/** Asks before a record is deleted. The question names it, and what else follows where `loss` says so. */
export const confirmRemoval = (record: AnyRecord, { title = 'Delete', loss = `${record.displayText} will be deleted.` } = {}) =>
  confirm(`Are you sure?\n${loss}`, { title, warning: true });
