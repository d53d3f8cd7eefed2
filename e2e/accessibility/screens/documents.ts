/*
 * Lists the documents as staff, residents and the admin meet them: the submissions, the slides of
 * the check-in and its form in the admin. The slide rows are made from `lastQuestions`, and
 * `slideAt` replays as many of the `steps` as lie before the slide in question.
 */
import type { Page } from '@playwright/test';
import { next, startCheckIn, submissions } from '../../documents';
import { press, type Site } from '../../fixtures';
import type { Screen } from '../screen';

/**
 * The order is that of the slides. A step gives its answer before `next` is called with the
 * slide's name; an empty one has nothing to fill in and only moves on.
 */
const steps: [slide: string, answer: (page: Page) => Promise<unknown>][] = [
  ['Your room', page => page.getByLabel('Room number').fill('A204')],
  [
    'Marks and damage',
    page =>
      page
        .getByLabel('Needs a repair')
        .check()
        .then(() => press(page, '7')),
  ],
  ['The repair', page => page.getByLabel('What is damaged').fill('The blind')],
  ['About you', async () => {}],
  ['Sign', async () => {}],
];

/** Answers the check-in as far as its slide of this number, from 0. */
const slideAt = (position: number) => async (page: Page) => {
  // With 0 the slice is empty and the page stays where the check-in starts. With 2 the room number
  // and the repair are answered, and the row named "slide 3" then waits for "Mark the place".
  await startCheckIn(page);
  for (const [slide, answer] of steps.slice(0, position)) await answer(page).then(() => next(page, slide));
};

/**
 * One text for each slide, in order. There is one more than there are steps, as the sixth slide is
 * reached after all five.
 */
const lastQuestions = ['Laundry card', 'Room temperature', 'Mark the place', 'Notes for the house', 'Emergency contacts', 'Finish'];
const submitted = '/examples/documents#documents/3';
const openList = (page: Page) => page.getByRole('link', { name: 'Room check-in' }).click();

async function openSeeded(page: Page, site: Site) {
  // The address needs the id of a submission, which is looked up by its entity; the first one
  // found is opened.
  const [{ id }] = await (await site.as('admin@example.com'))('GET', `${submissions}?entity_id=3`);
  await page.goto(`/admin/corvanta_check_in_form#submission_datas/${id}`);
}

export default [
  { name: 'room changes', as: 'staff', portal: '/examples/documents', shows: 'to room 2.01' },
  { name: 'documents', as: 'staff', portal: submitted, shows: 'Room check-in' },
  { name: 'submissions', as: 'staff', portal: submitted, open: openList, shows: 'As new' },
  {
    name: 'e-mail',
    as: 'staff',
    portal: submitted,
    // The list has to be open before its e-mail button can be pressed. The pattern leaves open
    // what follows "Email ".
    open: page => openList(page).then(() => page.getByRole('button', { name: /^Email / }).click()),
    shows: 'Email Document',
  },
  ...lastQuestions.map((shows, position): Screen => ({
    name: `slide ${position + 1}`,
    as: 'resident',
    app: 'examples_room_change_documents_tile/documents/1',
    open: slideAt(position),
    shows,
  })),
  { name: 'submissions of a check-in form', as: 'admin', portal: '/admin/corvanta_check_in_form#submissions/1', shows: 'Evening sign-in' },
  { name: 'one submission', as: 'admin', portal: '/admin/corvanta_check_in_form', open: openSeeded, shows: 'As new' },
] satisfies Screen[];
