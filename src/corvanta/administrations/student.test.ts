/*
 * Checks that three fields are demanded of a new resident, but not of one already stored without
 * them.
 */
import { expect, test } from 'vitest';
import { demandFields } from '../../lib/admin/form-fields';
import { recordOf } from '../../lib/data';
import '../model';

test.each([
  ['new', undefined, ['dob', 'lease_start', 'lease_end']],
  ['stored without them', 4, []],
])('an administrator enters a resident who is %s', (_, id, missing) => {
  const resident = recordOf('Corvanta.Student').set({ id, property_id: 1, member_id: 2 }, { fromServer: true });
  demandFields(resident);
  // A valid record may give no object at all, hence the fallback.
  expect(Object.keys(resident.validate() ?? {})).toEqual(missing);
});
