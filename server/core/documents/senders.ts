import { entityOf } from '../../../src/lib/entity';
import type { EntityRules } from '../../records';

/** A submission is its sender's: only administrators give it to somebody else, or change what another person has finished. */
export const senderRules: EntityRules = {
  beforeSave({ values, before }, caller) {
    if (!caller.person) return;
    const { user } = caller.person;
    if (caller.mayDoAnything) {
      if (!before) values.user_id ||= user;
      return;
    }
    if (before?.finished && before.user_id !== user) caller.refuse('change', entityOf('Core.Submission'));
    values.user_id = before ? before.user_id : user;
  },
  beforeDelete({ finished, user_id }, caller) {
    if (caller.mayDoAnything || !caller.person) return;
    if (finished && user_id !== caller.person.user) caller.refuse('delete', entityOf('Core.Submission'));
  },
};
