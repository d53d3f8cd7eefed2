/*
 * Tells the user that a record was saved or deleted, naming it by its `displayText`.
 */
import type { AnyRecord } from '../../lib/data';
import { showMessage } from '../../lib/views';

export const saidSaved = (record: AnyRecord) => showMessage('success', `${record.displayText} has been saved.`);
export const saidDeleted = (record: AnyRecord) => showMessage('success', `${record.displayText} has been deleted.`);
