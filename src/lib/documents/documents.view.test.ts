/*
 * Runs whole visits to the documents of a record in a real browser page, with the server replaced
 * by a line on which each test answers, refuses or drops the requests by hand. Requests are
 * numbered from 0 in the order in which they are sent, so a position also proves that nothing else
 * was asked before it. Small builders make the rows of questions, slides and submissions, and one
 * of two openers starts the screens: straight at the submissions of a document, or as in the app
 * with a store in memory. The tests then press buttons and fill in fields by their labels, and
 * compare what is shown with what was sent. Configuration, session and store are shared by the
 * tests, so whoever changes them puts them back at the end.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Core } from '../../core/feature';
import '../../core/late';
import { keepInMemory } from '../../gallery/memory';
import { show } from '../../gallery/testing';
import { configure } from '../config';
import { keepRecordsOn, localStore, vent } from '../data';
import { openLine } from '../data/testing/line';
import { findEntity, type Row } from '../entity';
import { session } from '../session';
import { destroyContentArea, renderContentArea } from '../shell';
import { register } from '../shell/features';
import { backStep, Region, View, whenFree } from '../views';
import { runTilesWith } from '../views/content';
import { Documents } from '.';

// The question builder looks its tiles up by entity name and relies on finding them, so Core has
// to be registered before the first test runs.
beforeAll(() => {
  register(Core);
  runTilesWith({ renderContentArea, destroyContentArea });
});

/**
 * Exact, because a name otherwise matches any button that contains it, which is too loose for
 * short ones such as "No".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Retries until the text is visible. The first match is taken because a locator that finds several
 * elements would fail.
 */
const sees = (text: string) => expect.element(page.getByText(text).first()).toBeVisible();

/**
 * The id is that of the tile on the slide, and the question behind it has that id plus 50: tile 1
 * asks question 51. The name, which becomes the label, is the kind unless the caller gives
 * another.
 */
function question(id: number, kind: string, _question: Row) {
  const { prefix, entityName, tile } = findEntity(`Core.${kind}QuestionTile`)!;
  const _tile_type_id = { id: 5, type: prefix, plugin: 'Core', extends: entityName, question: '1' };
  return { id, _tile_type_id, _question: { id: id + 50, name: kind, ..._question }, slug: tile!.slug };
}

/**
 * The html holds one placeholder for each question, tied to it by the tile's id. The slide has a
 * tile id of its own, its id plus 90, so answers on slide 1 are sent with slide_id 91.
 */
const slide = (id: number, _slide_questions: Row[], more = {}) => ({
  id,
  page_tile_id: id + 90,
  _slide_questions,
  html: _slide_questions.map(one => `<div class="veska-tile" data-tile-type="${one.slug}" data-page-tile-id="${one.id}"></div>`).join(''),
  ...more,
});

/** Opens the submissions of a document with these slides. The next request on the line is the third. */
async function open(_slides: ReturnType<typeof slide>[], submissions: Row[] = []) {
  // The line is opened before anything can send a request, so the document is request 0 and its
  // submissions are request 1.
  const line = openLine();
  const region = new Region(show(() => new View({})).el);
  const documents = new Documents({ region, entity: 'Room', entity_id: 3, tile: { navigate() {} } });
  // Stopping comes first: it moves the count of screens on, so an answer that is still under way
  // no longer shows anything in the region.
  onTestFinished(() => {
    documents.stop();
    region.reset();
  });
  // Not awaited, since it ends only after the two answers below have been given.
  void documents.getDocumentSubmissions(1);
  // The version names its content area with the text '40', the document with the number 40. Both
  // must lead to the same version, or no run would start.
  const version = { id: 2, content_area_id: '40', _slides, _questions: _slides.flatMap(one => one._slide_questions) };
  (await line.call(0)).answer({ id: 1, name: 'Check', content_area_id: 40, _versions: [version] });
  // This request is sent only after the document has arrived, because the submissions are fetched
  // with it.
  (await line.call(1)).answer({ state: { total: submissions.length }, items: submissions });
  return line;
}

/**
 * One stored answer, row 9 of submission 8, which belongs to the question with tile id 1. Tests
 * push further rows for further questions.
 */
const submitted = (data: unknown) => ({ id: 8, content_area_id: 40, _submission_datas: [{ id: 9, page_tile_id: '1', data }] });
const answersIn = ({ json }: { json: any }) => json._submission_datas.map(({ data }: Row) => data); // As the server gets it.

test('Next waits for a question that has to be read, and does not pass one that is required and failed', async () => {
  const line = await open([slide(1, [question(1, 'RadioButton', { required: 1 })]), slide(2, [])]);
  await press('Create new Document');
  await press('Next >>');
  // The question was built without options, so it has to be read. Next was pressed before that
  // read is answered, and dropping it must bring the message, not the second slide.
  const read = await line.call(2);
  expect(read.address).toBe('/feature/core/coreradiobuttonquestiontile/api/1?expand=question_options');
  read.drop();
  await sees('A required question could not be loaded.');

  await press('Try again');
  // The retry is a request of its own. Finish appears only on the last slide, so seeing it below
  // shows that the required question was passed.
  (await line.call(3)).answer({ id: 51, name: 'Bed', required: 1, _question_options: [{ id: 7, option: 'Soft' }] });
  await page.getByLabelText('Soft').click();
  await press('Next >>');
  await sees('Finish');
});

test('each slide comes into view from its beginning, also below other parts of a page', async () => {
  show(() => new View({})).el.style.height = '2000px';
  // Ten questions make a slide long. Their ids run from 10 to 19 on slide 1 and from 20 to 29 on
  // slide 2, so no two tiles share one.
  const long = (id: number, name: string) =>
    slide(id, [
      question(id * 10, 'TextField', { name }),
      ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map(more => question(id * 10 + more, 'TextField', {})),
    ]);
  await open([long(1, 'One'), long(2, 'Two')]);
  // The distance of a field from the top of the window as a share of its height: 0 is the upper
  // edge, 1 the lower. A field 300 pixels down in a window of 1000 gives 0.3 and passes the limit
  // of 0.4.
  const heightOf = (label: string) => page.getByLabelText(label).element().getBoundingClientRect().top / innerHeight;
  await press('Create new Document');
  await expect.poll(() => heightOf('One')).toBeLessThan(0.4);
  await press('Next >>');
  await expect.poll(() => heightOf('Two')).toBeLessThan(0.4);
});

test('the first answer after a refusal counts, and what was answered can be taken back', async () => {
  const line = await open([
    slide(1, [
      question(1, 'Combobox', { required: 1, _question_options: [{ id: 7, option: 'Twin' }] }),
      question(2, 'DatePicker', { required: 1 }),
      question(3, 'FileUpload', { required: 1 }),
    ]),
  ]);
  await press('Create new Document');
  await press('Finish');
  await sees('DatePicker is required');
  await page.getByLabelText('Combobox').selectOptions('Twin');
  await page.getByLabelText('DatePicker').click();
  await page.getByRole('option', { name: '15' }).click();
  // A file that is added and removed again must count as no answer, so the next Finish is refused
  // because of this question alone.
  await page.getByLabelText('FileUpload').upload(new File(['Hi'], 'note.txt', { type: 'text/plain' }));
  await press('Remove note.txt');
  await press('Finish');
  await expect.element(page.getByRole('alert')).toHaveTextContent('FileUpload is required');
  await page.getByLabelText('FileUpload').upload(new File(['Ho'], 'other.txt', { type: 'text/plain' }));
  await press('Finish');
  // The calendar opens at the current month, so only the chosen day can be foretold.
  const date = expect.stringMatching(/^15-/);
  // Still request 2: neither refused Finish sent anything. Matching an array also checks its
  // length, so the removed file would show up as a fourth answer.
  expect(answersIn(await line.call(2))).toMatchObject([{ option: 'Twin' }, { date }, { name: 'other.txt' }]);
});

test('answers are sent in the order of the document, also those that were refused at first', async () => {
  // Two is filled in before One is accepted, so answers kept in the order of their arrival would
  // be sent as b, a.
  const line = await open([slide(1, [question(1, 'TextField', { name: 'One', required: 1 }), question(2, 'TextField', { name: 'Two' })])]);
  await press('Create new Document');
  await page.getByLabelText('Two').fill('b');
  await press('Finish');
  await sees('One is required');
  await page.getByLabelText('One').fill('a');
  await press('Finish');
  expect(answersIn(await line.call(2))).toEqual([{ text: 'a' }, { text: 'b' }]);
});

test('of two questions with one name, each has its own label', async () => {
  await open([slide(1, [question(1, 'TextField', { name: 'Why' }), question(2, 'TextField', { name: 'Why' })])]);
  await press('Create new Document');
  // The click on the second label has to reach the second field. Labels tied to their fields by
  // name would lead to the first.
  await page.getByText('Why').last().click();
  await expect.element(page.getByLabelText('Why').last()).toHaveFocus();
  expect(page.getByLabelText('Why').elements()).toHaveLength(2);
});

test('a document whose remaining slides are hidden is saved; whoever leaves waits for that, a refusal keeps its answers, and the next one starts empty', async () => {
  // Logic without a rule keeps the slide hidden here, so Next on the first slide is already the
  // end of the document and sends it.
  const hidden = { _show_logic_id: { id: 1, _rules: [] } };
  const line = await open([slide(1, [question(1, 'TextField', {})]), slide(2, [], hidden)]);
  await press('Create new Document');
  await page.getByLabelText('TextField').fill('Mine');
  await press('Next >>');
  const first = await line.call(2);
  const leave = vi.fn();
  // Asked for while the first save is under way. The refusal must cancel this wish to leave,
  // because the answers are not stored yet.
  whenFree(document.body, leave);
  first.answer({ message: 'Not today.', errors: { slide: ['No'] } }, { status: 422 });
  await sees('Not today.');

  await press('Next >>');
  const second = await line.call(3);
  const row = { page_tile_id: 1, slide_id: 91, question_name: 'TextField', data: { text: 'Mine' }, score: 0 };
  expect(leave).not.toHaveBeenCalled();
  whenFree(document.body, leave);
  // The second attempt carries the cid of the first, by which a server can tell that both are one
  // submission.
  expect(second.json).toMatchObject({ cid: (first.json as Row).cid, finished: 1, slide: 1, entity_id: 3, _submission_datas: [row] });
  second.answer({ id: 8 });
  // Only the submissions are fetched after a save, since the document is still the chosen one.
  (await line.call(4)).answer({ state: { total: 0 }, items: [] });
  // The same function was handed over at both saves. One call shows that the accepted save let the
  // person go and the refused one did not.
  expect(leave).toHaveBeenCalledOnce();
  await press('Create new Document');
  await expect.element(page.getByLabelText('TextField')).toHaveValue('');
});

test('an answer on a slide that the logic no longer leads to is not handed in and decides nothing, but is there again for whoever goes back', async () => {
  const ask = (id: number, name: string) => [question(id, 'TextField', { name })];
  // The condition is the id of the question whose answer decides. Slide 2 needs "Yes" from
  // question 1, and slide 3 needs "Electric" from question 2.
  const shownFor = (condition: number, value: string) => ({ _show_logic_id: { id: 1, _rules: [{ condition, operator: '3', value }] } });
  const line = await open([
    slide(1, ask(1, 'A bike')),
    slide(2, ask(2, 'Its motor'), shownFor(1, 'Yes')),
    slide(3, ask(3, 'Its battery'), shownFor(2, 'Electric')),
    slide(4, ask(4, 'Your name')),
  ]);
  const enter = async (name: string, text: string) => {
    await page.getByLabelText(name).fill(text);
    await press('Next >>');
  };
  await press('Create new Document');
  await enter('A bike', 'Yes');
  await enter('Its motor', 'Electric');
  await enter('Its battery', 'Flat');
  // Back passes the slides in reverse, from the fourth to the first, and each of them is still
  // part of the way.
  for (const name of ['Its battery', 'Its motor', 'A bike']) {
    await press('<< Back');
    await expect.element(page.getByLabelText(name)).toBeVisible();
  }
  // "No" hides slide 2. Its answer "Electric" is kept but no longer counts, so slide 3 is hidden
  // too and Next leads straight to slide 4.
  await enter('A bike', 'No');
  await page.getByLabelText('Your name').fill('Ann');
  await press('Finish');
  const refused = await line.call(2);
  expect(answersIn(refused)).toEqual([{ text: 'No' }, { text: 'Ann' }]);
  refused.answer({ message: 'Not today.' }, { status: 422 });
  await sees('Not today.');

  await press('<< Back');
  await press('Discard');
  await enter('A bike', 'Yes');
  // "Electric" was left out of the refused request, yet it is back in its field as soon as slide 2
  // is shown again.
  await expect.element(page.getByLabelText('Its motor')).toHaveValue('Electric');
});

test('Back during a save waits for its answer, and does not let anybody hand the document in twice', async () => {
  const line = await open([slide(1, []), slide(2, [])]);
  await press('Create new Document');
  await press('Next >>');
  await press('Finish');
  const sent = await line.call(2);
  backStep()!();
  // Gives a departure that does not wait the time to happen, before the button is found still
  // busy.
  await new Promise(resolve => setTimeout(resolve, 50));
  await expect.element(page.getByRole('button', { name: 'Finish' })).toHaveAttribute('aria-busy', 'true');
  sent.answer({ id: 8 });
  // Request 3 is the list of submissions. Had the document been handed in twice, a second save
  // would stand at this position.
  (await line.call(3)).answer({ state: { total: 0 }, items: [] });
  await expect.element(page.getByRole('button', { name: 'Create new Document' })).toBeVisible();
});

test('answers to a submission that somebody has deleted meanwhile can be saved as a new one', async () => {
  const line = await open([slide(1, [question(1, 'TextField', {})])], [submitted({ text: 'Mine' })]);
  await page.getByRole('button', { name: /^Edit/ }).click();
  await page.getByLabelText('TextField').fill('Still mine');
  // The positions are 0 and 1, so the two attempts meet requests 2 and 3. After "No" the answer
  // must still be in its field, and after "Yes" there is nothing to wait for here.
  for (const [at, reply] of ['No', 'Yes'].entries()) {
    await press('Finish');
    (await line.call(2 + at)).answer({ message: 'Not found' }, { status: 404 });
    await press(reply);
    await (reply === 'No' && expect.element(page.getByLabelText('TextField')).toHaveValue('Still mine'));
  }
  const { method, json } = await line.call(4);
  // A new submission needs new rows: the ids 8 and 9 of the deleted one are both sent as null.
  expect([method, json]).toMatchObject([
    'POST',
    { id: null, finished: 1, _submission_datas: [{ id: null, data: { text: 'Still mine' } }] },
  ]);
});

test('the signature of whoever is signed in outlasts the list of signers, and an option that is gone stays stored', async () => {
  session.member.set({ id: 4 });
  onTestFinished(() => void session.member.clear());
  const signature = {
    entity: 6,
    _entity: { id: 6, member_id: 4, member_name: 'Bo Li' },
    signature: { json: '%5B%5D', toUrl: 'data%3A%2C' },
  };
  const stored = submitted(signature);
  // The question offers only option 7, so the stored option 1 cannot be shown as a choice. It must
  // still be sent back unchanged.
  stored._submission_datas.push({ id: 10, page_tile_id: '2', data: [{ id: 1, option: 'Gone' }] });
  const own = question(1, 'Signature', { feature: 'Core', entity: 'User', logged_in_user: 1 });
  const line = await open([slide(1, [own, question(2, 'Checkbox', { _question_options: [{ id: 7, option: 'Key' }] })])], [stored]);
  await page.getByRole('button', { name: /^Edit/ }).click();
  // The list has no name for this signer, so "Bo Li" can come only from the stored answer.
  (await line.call(2)).answer([{ id: 6, member_id: 4 }]);
  await sees('Bo Li');
  await press('Finish');
  // After Finish on a stored submission, it is read first and the answers follow in the next
  // request. The clone keeps the test's own rows apart from what is handed over.
  (await line.call(3)).answer(structuredClone(stored));
  expect(answersIn(await line.call(4))).toEqual([signature, [{ id: 1, option: 'Gone' }]]);
});

test('the buttons of a submission name its answers: a file as it is called, a drawing as such, and without any the submission', async () => {
  const file = { id: 5, file: 'key-17.pdf', name: 'key.pdf', data: false };
  const drawn = { json: encodeURIComponent('{"strokes":[{}]}'), toUrl: encodeURIComponent('<img src="data:image/png;base64,aaaa">') };
  // Submission 12 has an empty answer, which gives no name, so its button falls back on the id.
  // The other joins the names of its two answers with a comma.
  const [first, second] = [submitted(file), submitted({})];
  first._submission_datas.push({ id: 10, page_tile_id: '2', data: drawn });
  await open([slide(1, [question(1, 'FileUpload', {}), question(2, 'DrawingCanvas', {})])], [first, { ...second, id: 12 }]);
  const names = () =>
    page
      .getByRole('button', { name: /^Edit/ })
      .elements()
      .map(({ ariaLabel }) => ariaLabel);
  await expect.poll(names).toEqual(['Edit key.pdf, Drawing', 'Edit submission 12']);
});

test('a signer whose typed name is corrected stays signed', async () => {
  const signature = { json: '%5B%5D', toUrl: 'data%3A%2C' };
  // The signer is stored as typed text, not as the id of a record, so a corrected name replaces
  // the value that the signature belongs to.
  const stored = submitted({ entity: 'Jon Smth', signature });
  const line = await open([slide(1, [question(1, 'Signature', {})])], [stored]);
  await page.getByRole('button', { name: /^Edit/ }).click();
  await page.getByLabelText('Name of the signer').fill('Jon Smith');
  await press('Finish');
  (await line.call(2)).answer(structuredClone(stored));
  expect(answersIn(await line.call(3))).toEqual([{ entity: 'Jon Smith', signature }]);
});

test('several people sign, chosen from a list or typed in', async () => {
  // The label for others is itself a choice in the list. Choosing it brings the field in which a
  // name is typed.
  const settings = { feature: 'Core', entity: 'Country', multiple: 1, allow_other: 1, other_label: 'A guest' };
  const line = await open([slide(1, [question(1, 'Signature', settings)])]);
  await press('Create new Document');
  (await line.call(2)).answer([{ id: 6, name: 'Kenya' }]);
  await page.getByLabelText('Signer').selectOptions('Kenya');
  await press('Add a signer');
  await page.getByLabelText('Signer').last().selectOptions('A guest');
  await page.getByLabelText('Name of the signer').fill('Ann');
  await press('Finish');
  // With several signers the one question has one answer that is a list: an id for whoever was
  // chosen, the bare text for whoever was typed in.
  expect(answersIn(await line.call(3))).toMatchObject([[{ entity: 6, _entity: { member_name: 'Kenya' } }, { entity: 'Ann' }]]);
});

test('rich text is shown without its script; a single file, a linked choice and a question without an entity are stored', async () => {
  const questions = [
    question(1, 'TextArea', { show_wysiwyg: 1 }),
    question(2, 'FileUpload', {}),
    question(3, 'EntitySelector', { feature: 'Core', entity: 'user', linked_entity: 'group' }),
    question(4, 'EntityCreator', { feature: 'Core', entity: 'Entity', required: 1 }),
  ];
  const stored = submitted({ text: '<p>Hello<img src="x" onerror="document.title = 1"></p>' });
  const line = await open([slide(1, questions)], [stored]);
  await page.getByRole('button', { name: /^Edit/ }).click();
  (await line.call(2)).answer([
    { id: 6, email: 'bo@example.org', _groups: [{ id: 2, name: 'Tutors' }], _member_id: { id: 4, token: 'of-a-phone' } },
  ]);
  await sees('Hello');
  await sees('Please edit the question and select an Entity');
  // The element may stay, but no attribute that runs script may reach the page.
  expect(document.querySelector('[onerror]')).toBeNull();
  await page.getByLabelText('EntitySelector').selectOptions('6');
  await page.getByLabelText('Group').selectOptions('Tutors');
  await page.getByLabelText('FileUpload').upload(new File(['Hi'], 'note.txt', { type: 'text/plain' }));
  await sees('note.txt');
  await press('Finish');
  (await line.call(3)).answer(structuredClone(stored));
  const file = { id: 0, name: 'note.txt', data: 'data%3Atext%2Fplain%3Bbase64%2CSGk%3D' };
  // The first answer is the rich text and is skipped. The creator question is required but has no
  // entity, and it is stored as an empty list without holding up Finish.
  expect(answersIn(await line.call(4)).slice(1)).toMatchObject([file, { id: 6, group: '2', _group: { name: 'Tutors' } }, []]);
  // The token came along in the row of the chosen user. The answer takes its data from that row,
  // but must leave this out.
  expect(JSON.stringify(answersIn(await line.call(4)))).not.toContain('of-a-phone');
});

/** In the app, on a device to which nothing has come yet. */
function startInApp() {
  // In the app a load goes on after the documents have come: it fetches the recent submissions and
  // then raises the sync event. The setting is global, so it is taken back at the end.
  configure({ isApp: true });
  keepInMemory({});
  const line = openLine();
  const region = new Region(show(() => new View({})).el);
  const documents = new Documents({ region, entity: 'Room', entity_id: 3, tile: { navigate() {} } });
  onTestFinished(() => {
    configure({ isApp: false });
    keepRecordsOn(undefined);
    documents.stop();
    region.reset();
  });
  return { line, documents };
}

test('in the app the recent submissions come once a visit, not at each return to the documents; after a failure they are asked for again', async () => {
  const { line, documents } = startInApp();
  const complete = vi.fn();
  vent.on('trigger:documentTypes:sync', complete);
  onTestFinished(() => void vent.off('trigger:documentTypes:sync', complete));
  const list = async (position: number) => {
    documents.showDocumentTypes();
    (await line.call(position)).answer([{ id: 1, name: 'Check', content_area_id: 40, _versions: [{ id: 2, content_area_id: 40 }] }]);
  };
  await list(0);
  // This failure ends the load before the event is raised. It is not remembered as done either, so
  // the next visit to the screen asks again.
  (await line.call(1)).answer({ message: 'Busy.' }, { status: 503 });
  await list(2);
  (await line.call(3)).answer({ state: { total: 0 }, items: [] });
  await expect.poll(() => complete.mock.calls).toHaveLength(1);
  await list(4);
  await expect.poll(() => complete.mock.calls).toHaveLength(2);
  // Three lists of documents and two requests for recent submissions. The third visit raises the
  // event without asking for them again.
  expect(line.calls).toHaveLength(5);
});

test('a device to which no documents have come does not say that there are none', async () => {
  const { line, documents } = startInApp();
  documents.showDocumentTypes();
  // Two requests fail before the screen gives up, here and again at the first retry below.
  for (const position of [0, 1]) (await line.call(position)).drop();
  await sees('The server could not be reached.');
  // Faked before the retry, because a timeout that is already set would go on running on the real
  // clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await press('Try again');
  for (const position of [2, 3]) {
    await line.call(position);
    await vi.advanceTimersByTimeAsync(30_000);
  }
  await sees('The server could not be reached.');
  await press('Try again');
  // Only an answer from the server, even an empty one, allows the screen to say that there is
  // nothing.
  (await line.call(4)).answer([]);
  await sees('There are no documents to fill in.');
});

test.each([
  ['is cut', (drop: () => void) => drop()],
  ['hangs', () => vi.advanceTimersByTimeAsync(30_000)],
])('where the line %s, an empty list from the device does not say that nothing was submitted', async (_, fail) => {
  const { line, documents } = startInApp();
  // Replaces the empty store with one that has a list of submissions without entries, which must
  // not be taken for the server's word either.
  keepInMemory({ 'Core.Submission': [] });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  void documents.getDocumentSubmissions(1);
  const version = { id: 2, content_area_id: '40', _slides: [], _questions: [] };
  (await line.call(0)).answer({ id: 1, name: 'Check', content_area_id: 40, _versions: [version] });
  // Both ways are handed the function that cuts the line. The second ignores it and lets 30
  // seconds pass without an answer.
  await fail((await line.call(1)).drop);
  await sees('Nothing that was submitted is on this device.');
});

test('whoever leaves while the documents are being fetched takes none of them from the device', async () => {
  const { line, documents } = startInApp();
  const device = (await localStore())!;
  vi.spyOn(device, 'read').mockResolvedValue([{ id: 1, name: 'Check' }]);
  const mirror = vi.spyOn(device, 'mirror');
  // Listens before the load begins, so the event cannot be missed. It is raised even after a stop,
  // which skips only the work that needs the list.
  const listed = new Promise<void>(resolve => vent.once('trigger:documentTypes:sync', resolve));
  documents.showDocumentTypes();
  const { answer } = await line.call(0);
  // Stopping empties the list while request 0 is open. What is written to the device has to come
  // from the answer itself, since the emptied list would remove the documents there.
  documents.stop();
  answer([{ id: 1, name: 'Check' }]);
  await listed;
  expect(mirror.mock.calls.map(([, answer]) => answer)).toEqual(['[{"id":1,"name":"Check"}]']);
});

test('a document whose save is never answered goes to the device before its person gives up', async () => {
  keepInMemory({ 'Core.Submission': [] });
  onTestFinished(() => {
    vi.useRealTimers();
    keepRecordsOn(undefined);
  });
  const line = await open([slide(1, [question(1, 'TextField', {})])]);
  await press('Create new Document');
  // Faked only now, after the slide is open and before Finish sets the timeout of the save.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  await press('Finish');
  const { signal } = await line.call(2);
  await vi.advanceTimersByTimeAsync(30_000);
  await sees('The safety document has been saved locally');
  // The request is given up as well, not merely no longer waited for.
  expect(signal?.aborted).toBe(true);
});

test('a procedure opens from the copy on the device', async () => {
  // Needed only for its constructor, which starts listening for the event that is raised below.
  await open([]);
  const opened: string[] = [];
  window.VESKA = Object.assign(window.VESKA ?? {}, {
    cachedFilesLocalCollection: [{ type: 'Procedure', file: 'fire_drill-234.pdf', path: '/a' }],
  });
  vent.on('trigger:file:open', path => opened.push(path));
  // The event says "Fire Drill" where the file is called fire_drill, so names are compared
  // loosely. The versions are not: one of the two opens the file, the other opens nothing. The
  // check follows at once, so the path has to be raised within the trigger.
  for (const version of [7, 1234]) vent.trigger('trigger:coreComboBoxVersionFileClicked', { name: 'Fire Drill', version }, '');
  expect(opened).toEqual(['/a']);
});
