/*
 * Checks that a form built by editorForm refuses a name already taken, even one written with
 * different capitals.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../gallery/testing';
import { listOf, recordOf } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import { editorForm } from './frames';

test('a house does not get the name of another one, whatever the server allows', async () => {
  const line = openLine();
  const house = recordOf('Corvanta.Property').set({ id: 2, name: 'Annexe' }, { fromServer: true });
  show(() => editorForm(house, { content: form => form.fields({ name: {} }) }, listOf('Corvanta.Property'), {}));
  await page.getByLabelText('Name').fill('The Garden');
  await page.getByRole('button', { name: 'Save' }).click();
  // Answers the lookup with another record, id 1 against 2, whose name differs only in its
  // capital.
  (await line.call(0)).answer([{ id: 1, name: 'The garden' }]);
  await expect.element(page.getByText('The garden has this name already.').first()).toBeVisible();
  // The lookup stays the only request, so no save was sent.
  expect(line.calls).toHaveLength(1);
});
