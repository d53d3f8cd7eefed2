/*
 * Uploads a file in the browser, answers the request by hand, and checks that the import report
 * names the faulty line.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../core/model';
import { show } from '../../../gallery/testing';
import { openLine } from '../../../lib/data/testing/line';
import '../../model';
import { CorvantaStudentImport } from '.';

// The same fault comes as a list with status 200, as a list with 400, and keyed by row number with
// 400; all three must read alike.
test.each([
  ['a list', 200, ['Line 3: Email is required']],
  ['a list in a refusal', 400, ['Line 3: Email is required']],
  ['the numbers of their rows', 400, { 3: ['Email is required'] }],
])('the lines that are wrong in a file are shown, told by %s', async (_, status, errors) => {
  const line = openLine();
  show(() => new CorvantaStudentImport({}));
  await page.getByLabelText('File Upload').upload(new File(['Name'], 'residents.csv', { type: 'text/csv' }));
  await page.getByRole('button', { name: 'Import Student(s)' }).click();
  (await line.call(0)).answer({ success: false, message: '1 line has errors.', errors }, { status });
  await expect
    .element(page.getByRole('region', { name: 'Import report' }))
    .toHaveTextContent(/1 line has errors.*Line 3 Email is required$/);
});
