/*
 * Starts question tiles in a browser page and checks what they show, which requests they send and
 * what the question's record tells code outside. `ask` does the set-up: it registers the feature,
 * opens the line that catches requests and starts a tile under id 1. A test then answers requests
 * by their index, from `call(0)` on, and reads the outcome from the page or from methods on the
 * record. The signed-in member and `core().questions` outlive a single test, so a test that sets
 * them also puts them back.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { Core } from '../../core/feature';
import '../../core/late';
import { cases } from '../../core/questions/testing/cases';
import { blank, listOf, recordOf, type AnyList, type RecordOf } from '../data';
import { openLine } from '../data/testing/line';
import { entityOf, findEntity, type Row } from '../entity';
import { session } from '../session';
import { TileApplication } from '../shell';
import { register } from '../shell/features';
import { core } from './registry';

/** Starts a question outside a document. Returns the requests that were sent, and those to come. */
async function ask(slug: string, model: unknown) {
  // Starting a tile looks the feature up by name and reads its `questions`, so the feature has to
  // be registered before that.
  register(Core);
  const { calls, call } = openLine();
  const regionId = document.body.appendChild(document.createElement('div'));
  // The id 1 decides whether the tile finds an entry: a test that puts a page tile with id 1 into
  // `core().questions` gives this question a stored answer.
  const tile = new TileApplication(Core.tileTypes[slug]!, { regionId, tileAppId: 1, tileAppName: 'question', model });
  // Registered before the start, so that a tile that fails to start is still stopped and its
  // region removed.
  onTestFinished(() => {
    tile.stop();
    regionId.remove();
  });
  await tile.start();
  return { calls, call, tile };
}

// A model with at least one key is taken as it is, which is why no request goes out. Without an
// entry the starting answer comes from the record's own `data`.
test('outside a document a question that is handed its record asks for nothing and shows the text in it', async () => {
  const { calls } = await ask('core_text_field_question_tile', { name: 'Room number', data: 'A204' });
  await expect.element(page.getByLabelText('Room number')).toHaveValue('A204');
  expect(calls).toEqual([]);
});

// The settings have no name. A record from a document would be passed over for that and fetched
// again, but a handed model is used before that check is reached.
test.each(['text_area', 'radio_button', 'markdown', 'entity_selector', 'signature'])(
  'whatever the record says that code outside starts a question with, nothing is asked for: %s',
  async kind => {
    const { calls, tile } = await ask(`core_${kind}_question_tile`, { placeholder: 'Anything else?' });
    expect([tile.hasFailed, calls]).toEqual([false, []]);
  },
);

// The tile gets a finished record here, not a plain row, and keeps that same object. So the test
// can question it while its view is on screen.
test('the record of a question on screen says whether it is answered, and with what', async () => {
  const _question_options = [{ id: 7, option: 'Twin', score: '2' }];
  const question = blank.record(entityOf('Core.CheckboxQuestionTile'), { name: 'Beds', required: 1, _question_options });
  const { isValid, setCollection, setData, setScore } = question as unknown as {
    isValid(): boolean;
    setCollection(options: AnyList): void;
    setData(): Row[];
    setScore(): number;
  };
  await ask('core_checkbox_question_tile', question);
  expect(isValid.call(question)).toBe(false);
  // The new list replaces the options of the running question, and "Bunk" can be clicked only
  // after that. With it alone ticked the score is 3, from the text '3'; the 2 of "Twin" is not
  // added.
  setCollection.call(question, listOf('Core.QuestionOption', [..._question_options, { id: 8, option: 'Bunk', score: '3' }]));
  await page.getByLabelText('Bunk').click();
  expect([isValid.call(question), setData.call(question), setScore.call(question)]).toMatchObject([true, [{ id: 8, option: 'Bunk' }], 3]);
});

// Nothing presses a button to add the row. `preValidation` alone has to bring the typed text into
// the answer.
test('code outside can have a row taken that was typed and not added', async () => {
  const question = recordOf('Core.EntityCreatorQuestionTile', { name: 'Contacts', feature: 'Corvanta', entity: 'portfolio' });
  const { tile } = await ask('core_entity_creator_question_tile', question);
  await page.getByRole('textbox').first().fill('Harbour');
  await (tile as unknown as { preValidation(): Promise<void> }).preValidation();
  const { setData } = question as unknown as { setData(): Row[] };
  expect(JSON.stringify(setData.call(question))).toContain('Harbour');
});

/**
 * The content is a single full stop, not image data. The test answers the upload itself, so only
 * the name and type need to look like a picture.
 */
const dot = new File(['.'], 'a.png', { type: 'image/png' });
const university = { name: 'College', feature: 'Corvanta', entity: 'university', allow_custom_entries: 1 };

test.each([
  [
    'a picture',
    'markdown',
    { use_s3_image_upload: 1 },
    () => page.elementLocator(document.querySelector('[id$=-image-upload]')!).upload(dot),
  ],
  ['a new record', 'entity_chips_selector', university, () => page.getByLabelText('College').fill('Old College')],
])('whoever goes on waits for %s that is being saved, but not for a line that hangs', async (_, kind, settings, enter) => {
  onTestFinished(() => void vi.useRealTimers());
  const { call, tile } = await ask(`core_${kind}_question_tile`, settings);
  // Only `setTimeout` is faked, and only after the tile has started, so the start itself runs on
  // real time.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await enter();
  // Not awaited yet: the promise can't end before the requests below have been dealt with.
  const ready = (tile as unknown as { preValidation(): Promise<void> }).preValidation();
  (await call(0)).answer(kind === 'markdown' ? { url: 'https://store.example/1', filename: '1' } : []);
  // The second request is left without an answer. It must be out before the clock moves, so that
  // the wait for it is what the 30 seconds run against.
  await call(1);
  await vi.advanceTimersByTimeAsync(30_000);
  await ready;
});

// No tile is started: the record converts by itself. The stored form of the drawing is
// percent-encoded, so '[]' goes out as '%5B%5D' and comes back as '[]'.
test('the record of a question for one signer takes and gives that one', () => {
  const question = blank.record(entityOf('Core.SignatureQuestionTile'), { data: { entity: 'Ann', signature: { json: '[]' } } });
  const { getData, setData } = question as unknown as { getData(stored: object): void; setData(): Row };
  const data = setData.call(question);
  expect(data).toMatchObject({ entity: 'Ann', signature: { json: '%5B%5D' } });
  getData.call(question, recordOf('Core.SubmissionData', { data }));
  expect(question.get('data')).toMatchObject({ entity: 'Ann', signature: { json: '[]' } });
});

test.each(cases)(
  'the record of a question on screen takes the answer that code outside gives it: $kind',
  async ({ kind, settings, stored }) => {
    const entity = findEntity(`Core.${kind}QuestionTile`)!;
    const question = blank.record(entity, { name: 'Q', ...settings });
    const { getData, setData } = question as unknown as { getData(stored: object): void; setData(): unknown };
    await ask(entity.tile!.slug, question);
    getData.call(question, recordOf('Core.SubmissionData', { data: stored }));
    // A partial match: the answer may carry more fields than the stored one, but must not lose or
    // change any of them.
    expect(setData.call(question)).toMatchObject(stored as object);
  },
);

test('the record of a question for one file has an empty one from the start, which code outside may fill', async () => {
  const question = recordOf('Core.FileUploadQuestionTile', { name: 'Lease' });
  await ask('core_file_upload_question_tile', question);
  const { setData } = question as unknown as { setData(): Row };
  const file = question.attributes._data as RecordOf<'Core.File'>;
  // Awaited because the file has to be read before the record can give it as an answer.
  await file.setFromFile(new File(['Room 7'], 'lease.txt', { type: 'text/plain' }));
  expect(setData.call(question)).toMatchObject({ name: 'lease.txt' });
  await expect.element(page.getByRole('button', { name: 'Remove lease.txt' })).toBeVisible();
});

test.each([
  ['nothing', 'Core.EntitySelectorQuestionTile', []],
  ['only records whose names are closed to them', 'Core.EntitySelectorQuestionTile', [{ id: 3 }]],
  ['nobody to sign', 'Core.SignatureQuestionTile', []],
  ['a signature of their own without a record for it', 'Core.SignatureQuestionTile', [{ id: 3, member_id: 5, member_name: 'Noah Li' }]],
] as const)('a required question holds nobody up whom it offers %s', async (_, kind, offered) => {
  session.member.set({ id: 4 });
  onTestFinished(() => void session.member.clear());
  // The length doubles as the switch: 0 for the empty lists, 1 where one row is offered.
  const settings = { name: 'Who let you in', required: 1, feature: 'Corvanta', entity: 'pelbrook_staff', logged_in_user: offered.length };
  const question = blank.record(entityOf(kind), settings);
  const { isValid } = question as unknown as { isValid(): boolean };
  const { call } = await ask(entityOf(kind).tile!.slug, question);
  expect(isValid.call(question)).toBe(false); // The list has not come yet.
  (await call(0)).answer(offered);
  // With nothing to choose, the view skips the demand for an answer, so the required question
  // counts as valid although it is still empty.
  await expect.poll(() => isValid.call(question)).toBe(true);
});

const college = { id: 9, name: 'Old College' };

test.each([
  ['EntitySelector', college],
  ['Signature', { entity: 9, _entity: college, signature: { json: '%5B%5D' } }],
] as const)('%s: a stored record keeps its name where it is no longer offered', async (kind, data) => {
  register(Core);
  // The entry has the tile's id 1, so its submission supplies the stored answer. College 9 is
  // missing from the list that the server sends below.
  core().questions = listOf('Core.PageTile', [{ id: 1, _submission_data: recordOf('Core.SubmissionData', { data }) }], {
    fromServer: true,
  });
  onTestFinished(() => void (core().questions = listOf('Core.PageTile')));
  const settings = { name: 'Where', feature: 'Corvanta', entity: 'university' };
  const { call } = await ask(entityOf(`Core.${kind}QuestionTile`).tile!.slug, settings);
  (await call(0)).answer([{ id: 1, name: 'Ferngate University' }]);
  // Waits until the new list is drawn. Checked earlier, the stored name could be there merely
  // because no list had replaced it.
  await expect.element(page.getByRole('option', { name: 'Ferngate University' })).toBeInTheDocument();
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('Old College');
});

test('whoever signs again in place of somebody else signs under their own name', async () => {
  register(Core);
  session.member.set({ id: 4 });
  // Member 4 is signed in, so Noah's row is their own, while the stored signature points to Mia's
  // row 1.
  const [mia, noah] = [
    { id: 1, member_id: 2, member_name: 'Mia Reed' },
    { id: 3, member_id: 4, member_name: 'Noah Li' },
  ];
  const _submission_data = recordOf('Core.SubmissionData', { data: { entity: 1, _entity: mia, signature: { json: '%5B%5D' } } });
  core().questions = listOf('Core.PageTile', [{ id: 1, _submission_data }], { fromServer: true });
  onTestFinished(() => {
    session.member.clear();
    core().questions = listOf('Core.PageTile');
  });
  const settings = { name: 'Signature', feature: 'Corvanta', entity: 'Student', logged_in_user: 1 };
  const { call } = await ask('core_signature_question_tile', settings);
  await expect.element(page.getByText('Mia Reed', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Sign again' })).not.toBeInTheDocument(); // Nobody knows yet who that would be.
  (await call(0)).answer([noah]);
  await page.getByRole('button', { name: 'Sign again' }).click();
  await expect.element(page.getByText('Noah Li', { exact: true })).toBeVisible();
});
