/*
 * Runs the workflow extension in a browser against canned server answers, and checks both what
 * reaches the page and what happens to the host's record. A test connects its answers first,
 * because opening a screen fetches at once. It then starts the extension through a shared helper,
 * which also arranges the stop, and opens a screen by call or by address. The last test needs no
 * extension and drives a form by itself.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { show } from '../../gallery/testing';
import { formFieldsOf, References } from '../admin';
import { Form } from '../controls';
import { connect, recordOf } from '../data';
import { addressHistory, feature, navigate, startTileApp, stopTileApp } from '../shell';
import { register } from '../shell/features';
import { EmptyView } from '../views';
import { WorkflowExtension, type WorkflowOptions } from '.';

/**
 * Keyed by resource name. The ids tie the answers together: the step instance points to step 3,
 * whose transition 5 leads to step 4.
 */
const answers: { [resource: string]: object } = {
  coreworkflowassociation: {},
  examplesroomchange: { id: '7', name: 'A wish', workflow_scheme_id: '1', workflow_instance_id: '2', _workflow_scheme_id: { id: '1' } },
  coreworkflowstepscheme: [
    { id: '3', name: '<b>Asked</b>', is_start: '1', _transition_from_schemes: [{ id: '5', name: 'Finish', step_to_scheme_id: '4' }] },
    { id: '4', name: 'Done', is_start: '0' },
  ],
  coreworkflowstepinstance: { id: '9', workflow_step_scheme_id: '3' },
  coreworkflowapprovalstatemententity: [{ id: 1, foreign_key: 5 }],
};
/**
 * The resource is the fourth piece of the address between slashes. One that the table lacks makes
 * Response.json throw, as undefined is no JSON, hence the empty entry for associations.
 */
const answering = () => connect({ send: address => Response.json(answers[address.split('/')[3]!]) });

function started(options: Partial<WorkflowOptions> = {}) {
  // Id and name differ from those in the answers, so a test can tell whether the record was loaded
  // over.
  const entity = recordOf('Examples.RoomChange', { id: 1, name: 'Another wish' });
  // Registered before the start, so that it also runs when the start throws.
  onTestFinished(WorkflowExtension.stop);
  // The options come last and can replace the region, as the tile test does.
  return { entity, application: WorkflowExtension.start({ region: { show: view => void show(() => view) }, entity, ...options }) };
}

test('only the sections that the host wants are shown, and names as text', async () => {
  answering();
  const { application, entity } = started({ visibleSections: { title: false, backBtn: false, transitions: false } });
  await application.showProgressWorkflow('7');
  expect(document.querySelector('.workflow-progress')!.textContent.replace(/\s+/g, ' ').trim()).toBe(
    'Current step<b>Asked</b> Finish to Done',
  );
  // The answer holds the id as the text '7', yet the record must hold the number.
  expect([entity.id, entity.get('name')]).toEqual([7, 'A wish']);
});

test('a move says what it needs, where the item stands', async () => {
  const needs = (id: string, description: string) => ({ id, name: 'Finish', description, step_to_scheme_id: '4' });
  const steps = [
    { id: '3', name: 'Asked', _transition_from_schemes: [needs('5', 'Rent paid')] },
    { id: '4', name: 'Done', _transition_from_schemes: [needs('6', 'Keys back')] },
  ];
  connect({ send: address => Response.json({ ...answers, coreworkflowstepscheme: steps }[address.split('/')[3]!]) });
  await started().application.showProgressWorkflow(7);
  // Step 3 is the current one, so the description on the transition of step 4 must stay out.
  expect([...document.querySelectorAll('.move small')].map(({ textContent }) => textContent)).toEqual(['Rent paid']);
});

test("without a tile the page's address opens a screen, and leaving it leads to the page's empty route", async () => {
  // Connection and address are both set before the start, which opens the screen without a further
  // call.
  answering();
  navigate('workflow/progress/7');
  const arrived = vi.fn();
  addressHistory.on('arrive', arrived);
  started();
  await page.getByRole('button', { name: 'Back' }).click();
  // Exactly one arrival, at the empty route.
  expect(arrived.mock.calls).toEqual([['']]);
});

test("leaving shows the start of the host's tile again, which nobody has named", async () => {
  answering();
  const load = async () => ({ default: { routes: { '': () => new EmptyView({ text: 'All wishes' }) } } });
  register(feature('Host', { tiles: { host_tile: load } }));
  const element = document.body.appendChild(document.createElement('div'));
  element.dataset.tileType = 'host_tile';
  const { region } = (await startTileApp(element))!;
  onTestFinished(() => stopTileApp(element));
  await started({ region }).application.showProgressWorkflow(7);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.element(page.getByText('All wishes')).toBeVisible();
});

test.each([
  ['a failed fetch', () => connect({ send: () => Response.json({}, { status: 500 }) }), () => {}],
  ['an answer that comes after the stop', answering, WorkflowExtension.stop],
])("%s leaves the host's screen and record alone", async (_, prepare, meanwhile) => {
  prepare();
  const { application, entity } = started();
  const showing = application.showProgressWorkflow(7);
  // Runs while the fetch is still pending. In the second case the stop therefore happens twice,
  // here and when the test finishes.
  meanwhile();
  await showing;
  expect([document.querySelector('.workflow-progress'), entity.get('name')]).toEqual([null, 'Another wish']);
});

test('an editor that cannot be loaded says so in its place until it can', async () => {
  connect({ send: () => Response.json({ message: 'Closed for the night' }, { status: 500 }) });
  const { application } = started({ entityName: 'Examples.ExamplesRoomChange' });
  await application.showWorkflowScheme();
  await expect.element(page.getByText('Closed for the night')).toBeVisible();
  // Replaces the failing connection, so that the same editor succeeds on its second try.
  answering();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByRole('heading', { name: 'Workflow Scheme' })).toBeVisible();
});

test("a step's approval is picked from the first character on, and added with its flags", async () => {
  answering();
  const [model, key] = [recordOf('Core.WorkflowStepInstance'), 'step_instance_approval_statement_entitys' as const];
  const fields = formFieldsOf(model.entity, [key], { kind: 'create', references: new References({}) });
  const form = show(() => new Form({ model, save: false, fields }));
  await page.getByRole('combobox', { name: 'Approval Statement Entity' }).fill('5');
  await page.getByRole('option', { name: '5' }).click();
  await page.getByRole('checkbox', { name: 'Approved' }).click();
  await page.getByRole('button', { name: 'Add' }).click();
  // The option is labelled by its foreign key 5, but the row stores its id 1. The untouched flag
  // arrives as 0.
  await expect
    .poll(() => form.draft.related(key)?.toJSON())
    .toMatchObject([{ approval_statement_entity_id: 1, approved: 1, rejected: 0, isChanged: true }]);
});
