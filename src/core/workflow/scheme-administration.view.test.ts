/*
 * Tests in a browser that a step's transitions can be edited without losing the stored ones, and
 * that a scheme shown again comes fresh from the server. Each test gives `connect` a function that
 * answers by address, so records, forms and tiles do their usual work and only the transport is
 * replaced.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { show } from '../../gallery/testing';
import { connect, recordOf } from '../../lib/data';
import { TileApplication, tileTypeOf } from '../../lib/shell';
import { register } from '../../lib/shell/features';
import { Core } from '../feature';
import { editWorkflowStepScheme, showEditTransactionsView } from './scheme-administration';

register(Core);

test("a transition that is added to a step travels with its scheme, beside the step's stored ones", async () => {
  const stored = { id: 3, _transition_from_schemes: [{ id: 5, name: 'Finish', step_from_scheme_id: 3, step_to_scheme_id: 4 }] };
  // Only an address with step 3 gets the stored transition; other requests get an empty list.
  connect({ send: address => Response.json(address.includes('/api/3') ? stored : []) });
  // The steps come without their transitions, which is what makes the function fetch them for step
  // 3.
  const _step_schemes = [
    { id: 3, name: 'Asked' },
    { id: 4, name: 'Done' },
  ];
  const scheme = recordOf('Core.WorkflowScheme').set({ id: 1, _step_schemes }, { fromServer: true });
  const collection = scheme.related('step_schemes')!;
  await showEditTransactionsView({ transitionsField: { show: view => void show(() => view) } }, collection.at(0)!, { collection });

  // The first row is the one for a new entry; the stored transition stands below it.
  await page.getByPlaceholder('Name').first().fill('Again');
  await page.getByRole('combobox').first().selectOptions('Asked');
  await page.getByRole('button', { name: 'Add' }).click();
  await expect
    .poll(() => scheme.toJSON()._step_schemes[0]._transition_from_schemes)
    .toMatchObject([{ id: 5 }, { name: 'Again', step_to_scheme_id: 3 }]);
});

test('a scheme that is shown again is read again', async () => {
  // The answer reads this variable at each request, so assigning it later changes what the server
  // holds.
  let name = 'Room change';
  connect({ send: address => Response.json(address.includes('/api/1') ? { id: 1, name } : []) });
  const model = { plugin: 'Core', entity: 'WorkflowScheme' };
  const regionId = document.body.appendChild(document.createElement('div'));
  const tile = new TileApplication(tileTypeOf('core_crud_tile')!, { regionId, tileAppName: 'crud', model });
  // Registered before the start, so that the tile is stopped even if a later expectation fails.
  onTestFinished(() => tile.stop());
  await tile.start();
  await tile.open('edit/1');
  const field = page.getByRole('textbox', { name: 'Name' }).first();
  await expect.element(field).toHaveValue('Room change');
  name = 'Moving out';
  editWorkflowStepScheme({ tile });
  await expect.element(field).toHaveValue('Moving out');
});
