/*
 * Names the workflow screens to be checked, and holds the presses that bring the deeper ones into
 * view.
 */
import type { Page } from '@playwright/test';
import type { Screen } from '../screen';

const scheme = '/examples/workflow-admin#workflow/editscheme';
/**
 * nth counts from 0, so this presses the second such button on the page.
 */
const openTransitions = (page: Page) => page.getByRole('button', { name: 'Edit Transitions' }).nth(1).click();

/**
 * Opens the transitions first, because the rule button is looked for in what they show.
 */
async function openRule(page: Page) {
  await openTransitions(page);
  await page.getByRole('button', { name: 'Edit transition rules' }).first().click();
}

export default [
  { name: 'the progress of an item', as: 'staff', portal: '/examples/workflow#workflow/progress/1', shows: 'Current step' },
  {
    name: 'an item that is not started',
    as: 'staff',
    app: 'examples_room_change_workflow_tile/workflow/progress/3',
    shows: 'is not started',
  },
  { name: 'a scheme with open transitions', as: 'admin', portal: scheme, open: openTransitions, shows: 'Transition from schemes' },
  { name: 'a rule', as: 'admin', portal: scheme, open: openRule, shows: 'rent_owing' },
] satisfies Screen[];
