/*
 * Checks when a save is refused because the server holds a longer text that this person has not
 * met, and when it goes through. The first test runs against a server for tests, with a
 * colleague's changes written straight into its records. The others use `openLine`, where
 * `saveOver` answers the save's read of the present record and gives back the PUT, which leaves
 * only if the save was not refused.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { recordOf } from './classes';
import { openLine } from './testing/line';

test('a longer text that a colleague has changed is shown before it is replaced, once for each change', async () => {
  const { server, as } = serverForTest();
  as('admin@example.com');
  const pages = server.records('Core.Page');
  const { id } = pages.save({ name: 'Rules', slug: 'our-rules', meta_description: 'Be kind.' });
  const page = await recordOf('Core.Page', { id }).fetch();
  const stored = () => pages.get(id)!.meta_description;
  const draft = page.copy().set({ meta_description: 'No pets.' });
  // Each refusal makes only the shown text known. 'Quiet after eleven.' has a word that stands in
  // none of the known texts, so it is refused again.
  for (const theirs of ['Quiet after ten.', 'Quiet after eleven.']) {
    pages.save({ meta_description: theirs }, id);
    await expect(draft.save()).rejects.toMatchObject({
      message: expect.stringContaining('Save again'),
      errors: { meta_description: expect.stringContaining(theirs) },
    });
    expect(stored()).toBe(theirs);
  }
  // A save that fails over another field does not use up what was shown: the next one still
  // replaces the text.
  await expect(draft.save({ slug: 'home' })).rejects.toMatchObject({ errors: { slug: expect.any(String) } });
  await draft.save({ slug: 'our-rules' });
  expect(stored()).toBe('No pets.');

  // The same words were shown before, but a save has gone through since, so their return counts as
  // a new change.
  pages.save({ meta_description: 'Quiet after eleven.' }, id);
  draft.set({ meta_description: 'No pets, no smoke.' });
  await expect(draft.save(), 'they insist on theirs').rejects.toThrow();
  await page.update({ meta_description: 'Closed.' }); // A button's work: nobody has a form in which to read theirs and press again.
  expect(stored()).toBe('Closed.');
});

// Each row gives the text held here and what the server has. Only words count, in their order:
// 'Tom' and 'Ana' both stand in the markup that was held, so losing the script is no news.
test.each([
  ['nothing, in another form', null, ''],
  ['the same lines, trimmed', 'Quiet.\nNo pets. ', 'Quiet.\r\nNo pets.'],
  ['cleaned markup', '<p onclick="go()">Tom &amp; Ana<script>go()</script></p>', '<p>Tom & Ana</p>'],
  ['its lines as markup', 'Quiet.\n**No** pets.', '<p>Quiet.<br />&nbsp;<strong>No</strong> pets.</p>'],
])('what a server makes of a text by itself is no change of a colleague: %s', async (_, meta_description, present) => {
  const line = openLine();
  const page = recordOf('Core.Page').set({ id: 1, name: 'Rules', slug: 'rules', meta_description }, { fromServer: true });
  void page.set({ meta_description: 'New' }).save();
  expect((await line.saveOver({ ...page.attributes, meta_description: present })).json).toMatchObject({ meta_description: 'New' });
});

test('who goes on writing while a save is under way does not meet their own text as that of a colleague', async () => {
  const line = openLine();
  const row = (meta_description: string) => ({ id: 2, name: 'Rules', slug: 'rules', meta_description });
  const page = recordOf('Core.Page').set(row('Quiet.'), { fromServer: true });
  void page.set({ meta_description: 'No pets.' }).save();
  // As 'Quiet.' was known, this save notes 'No pets.' as known too, before the server has answered
  // the PUT.
  const first = await line.saveOver(row('Quiet.'));
  void page.set({ meta_description: 'No smoke.' }).save();
  first.answer(row('No pets.'));
  // Position 2 is the second save's read, after the read and the PUT of the first.
  expect((await line.saveOver(row('No pets.'), 2)).json).toMatchObject({ meta_description: 'No smoke.' });
});
