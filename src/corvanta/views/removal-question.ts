import type { AnyRecord } from '../../lib/data';
import { confirm } from '../../lib/views';

/** Asks before a record is deleted. The question names it, and what else follows where `loss` says so. */
export const confirmRemoval = (record: AnyRecord, { title = 'Delete', loss = `${record.displayText} will be deleted.` } = {}) =>
  confirm(`Are you sure?\n${loss}`, { title, warning: true });
