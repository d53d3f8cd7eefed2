/*
 * Checks the guard on deleting a check-in form, using the project's test server for its records.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { Model } from '../model';
import extension from './check-in-form';

test('a check-in form with submissions stays, and the client says so itself', async () => {
  const { seed, as } = serverForTest();
  as('admin@example.com');
  const content_area_id = seed.insert('Core.ContentArea', {});
  const form = new Model.CheckInForm({
    id: seed.insert('Corvanta.CheckInForm', { check_in_form_name: 'Evening sign-in', content_area_id }),
  });
  // Passes while the content area has no submissions; the same call must fail once one is stored
  // in that area.
  await extension.beforeDelete([form]);
  seed.insert('Core.Submission', { content_area_id });
  await expect(extension.beforeDelete([form])).rejects.toThrow('Evening sign-in cannot be deleted while it has 1 submission.');
});
