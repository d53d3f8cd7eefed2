/*
 * Lists the screens on which the admin makes documents, and the custom fields that go with them.
 * Rows about the seeded check-in start from the list of documents and press a command in its row.
 * Rows about slides and their logic start from any admin page, because `openDraft` creates a draft
 * through the API and goes to its editor itself.
 */
import { press } from '../../fixtures';
import type { Page } from '@playwright/test';
import type { Site } from '../../site';
import type { Screen } from '../screen';

const documents = '/admin/examples/documents#documents';

/** A draft with the slides of the check-in, in a document of its own. */
async function openDraft(page: Page, site: Site) {
  // These requests have the admin's login of their own, apart from what the page does.
  const request = await site.as('admin@example.com');
  const root = '/admin/core/coredocument/api';
  const [{ content_area_id }] = await request('GET', `${root}?CoreDocument_name=Room check-in`);
  // Two records are made: the first gives the `instance_id`, the second refers to it and takes
  // over the check-in's content area. The editor has to open the second, whose id is the one used
  // below.
  const { id: instance_id } = await request('POST', root, { name: 'Draft' });
  const { id } = await request('POST', root, { name: 'Draft', instance_id, content_area_id });
  await page.goto(`/admin/core/coredocument/edit_document_content/${id}`);
  await page.getByRole('button', { name: 'S2 Your room' }).click();
}

/**
 * Narrowing to the row first matters, since other documents can have the same commands.
 */
const ofCheckIn = (command: string) => (page: Page) =>
  page.getByRole('row').filter({ hasText: 'Room check-in' }).getByText(command).click();

/**
 * Each use makes a new draft, so these rows depend on no draft left by another.
 */
const logic = (tab: string) => async (page: Page, site: Site) => {
  await openDraft(page, site);
  await press(page, 'Edit slide');
  await page.getByRole('tab', { name: tab }).click();
  // The text awaited for skip logic comes up only once a rule is being edited; show logic needs no
  // further step.
  if (tab === 'Skip Logic') await page.getByRole('dialog').getByRole('button', { name: 'Edit' }).click();
};

export default [
  { name: 'documents', as: 'admin', portal: documents, shows: 'Room check-in' },
  { name: 'settings', as: 'admin', portal: documents, open: ofCheckIn('Edit'), shows: 'Email Settings' },
  { name: 'versions', as: 'admin', portal: documents, open: ofCheckIn('Versions'), shows: 'Download' },
  { name: 'submissions', as: 'admin', portal: documents, open: ofCheckIn('View Submissions'), shows: 'Export CSV' },
  {
    name: 'one submission',
    as: 'admin',
    portal: documents,
    // The pattern takes a link such as "View 12" but not "View Submissions", which also begins
    // with "View". Of those left, the last is opened.
    open: page =>
      ofCheckIn('View Submissions')(page).then(() =>
        page
          .getByRole('link', { name: /^View (?!Submissions)/ })
          .last()
          .click(),
      ),
    shows: 'Laundry card',
  },
  { name: 'slides', as: 'admin', portal: '/admin', open: openDraft, shows: 'State of the room' },
  { name: 'show logic', as: 'admin', portal: '/admin', open: logic('Show Logic'), shows: 'One rule that holds' },
  { name: 'skip logic', as: 'admin', portal: '/admin', open: logic('Skip Logic'), shows: 'Mark this submission as' },
  { name: 'data sets', as: 'admin', portal: '/admin/examples/custom-fields#custom_fields', shows: 'Moving day' },
  { name: 'one data set', as: 'admin', portal: '/admin/examples/custom-fields#custom_fields/edit/1', shows: 'Data Fields' },
  {
    name: 'custom fields',
    as: 'staff',
    portal: '/examples/custom-fields',
    open: page => page.getByRole('button', { name: 'to room 2.01' }).click(),
    shows: 'Needs a trolley',
  },
] satisfies Screen[];
