/*
 * Renders real forms in a browser page and checks how relation fields behave when records belong
 * to others, were not fetched, or hold more than the form shows. Where choices matter, `connect`
 * is given canned rows first; then a record is made, `formFieldsOf` derives the settings for one
 * key, and `show` draws a `Form` with both. A record set with `fromServer` stands for a stored
 * one, and keys with a leading underscore carry whole related rows rather than ids.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { show } from '../../gallery/testing';
import { Form } from '../controls';
import { connect, recordOf } from '../data';
import type { EntityName, Row } from '../entity';
import { formFieldsOf } from './form-fields';
import { References } from './references';

it.each<[name: EntityName, key: string, others: Row, offered: string[]]>([
  ['Core.WorkflowStepScheme', 'rules', { step_scheme_id: 8 }, ['Free', 'Own']],
  ['Core.WorkflowTransitionScheme', 'rule_id', { transition_scheme_id: 8 }, ['Free', 'Own']],
  ['Core.Plugin', 'dependancys', { plugins: [8] }, ['Free', 'Theirs']],
])('%s: for %s nothing is offered that only another record may have, nor the record itself', async (name, key, others, offered) => {
  // Row 7 gets the edited record's id as its holder. In the first two cases that makes it this
  // record's own, so it stays on offer; for the plugin, row 7 is the edited record itself and
  // drops out.
  const own = Object.fromEntries(Object.keys(others).map(holder => [holder, 7]));
  const records = [
    { id: 4, name: 'Free' },
    { id: 5, name: 'Theirs', ...others },
    { id: 7, name: 'Own', ...own },
  ];
  // Whatever a request asks for, all three rows come back, so a name absent from the options was
  // dropped in the browser.
  connect({ send: () => Response.json(records) });
  const model = recordOf(name).set({ id: 7, [key]: [] }, { fromServer: true });
  const fields = formFieldsOf(model.entity, [key], { kind: 'edit', recordId: 7, references: new References({}) });
  show(() => new Form({ model, fields, save: false }));
  const options = page.getByRole('option').filter({ hasNotText: 'Select' });
  await expect.poll(() => options.elements().map(option => option.textContent)).toEqual(offered);
});

// The only row is held by scheme 8, so a new scheme has nothing left to choose.
it('a form says why it has nothing to offer', async () => {
  connect({ send: () => Response.json([{ id: 5, name: 'Theirs', step_scheme_id: 8 }]) });
  const model = recordOf('Core.WorkflowStepScheme', { rules: [] });
  const fields = formFieldsOf(model.entity, ['rules'], { kind: 'create', references: new References({}) });
  show(() => new Form({ model, fields, save: false }));
  await expect.element(page.getByRole('group', { name: 'Rule' })).toHaveAccessibleDescription(/None is free/);
});

// With `{}` the key is undefined; with `[3]` there is an id but no row for it. Both count as
// unseen, which locks the table and hides Add, because an added row would take the place of those
// already stored.
it.each([{}, { chat_channel_participants: [3] }])('rows that did not come with a stored record stay as they are: %j', async answer => {
  const [model, key] = [recordOf('Core.ChatParticipant').set({ id: 7, ...answer }, { fromServer: true }), 'chat_channel_participants'];
  const fields = formFieldsOf(model.entity, [key], { kind: 'edit', references: new References({}) });
  show(() => new Form({ model, fields, save: false }));
  await expect.element(page.getByText('These could not be loaded, and stay as they are.')).toBeVisible();
  expect(page.getByRole('button', { name: 'Add' }).elements()).toEqual([]);
});

// Only the first case asks: its row has an id, and records with an administration of their own
// point at its kind. Without an id, nothing stored would be lost.
it.each<[name: EntityName, key: string, row: Row, asks: boolean]>([
  ['Core.DataSet', 'data_fields', { id: 4, name: 'Boxes' }, true],
  ['Core.DataSet', 'data_fields', { name: 'Boxes' }, false],
  ['Corvanta.Polygon', 'coordinates', { id: 4, latitude: 1, longitude: 2 }, false],
  ['Core.Reminder', 'reminder_schedules', { id: 4, type: 'Relative', date: -3600 }, false],
])('%s, %s %j: a stored row that holds others is not taken out without a question', async (name, key, row, asks) => {
  const model = recordOf(name).set({ id: 7, [`_${key}`]: [row] }, { fromServer: true });
  const fields = formFieldsOf(model.entity, [key], { kind: 'edit', references: new References({}) });
  show(() => new Form({ model, fields, save: false }));
  const remove = page.getByRole('button', { name: 'Delete' });
  // No comes first, since the row must survive it to be deleted by Yes. Where nothing is asked the
  // loop is empty, and a single click has to be enough.
  for (const answer of asks ? ['No', 'Yes'] : []) {
    await remove.click();
    await expect.element(page.getByRole('dialog')).toHaveTextContent('and everything entered for it? Boxes');
    await expect.element(remove).toBeInTheDocument();
    await page.getByRole('button', { name: answer, exact: true }).click();
  }
  if (!asks) await remove.click();
  await expect.element(remove).not.toBeInTheDocument();
});
