/*
 * Tries the versions of a document, their copies and their PDFs by requests to a test server. Each
 * test gets a site of its own from siteWithDocument, whose document has one version that is
 * already published. The seed sets up what a test needs, such as turning published off again, and
 * the requests that follow are made as whoever signed in last. Results are judged by status codes,
 * by reading the document again, or by what was handed to Paper.headed.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Row } from '../../database';
import { serverForTest } from '../../testing';
import { seedDocument, withOptions } from '.';
import { Paper } from './paper';

const root = '/admin/core/coredocument/api';

async function siteWithDocument() {
  const site = serverForTest();
  // Both slides use this one rule, as the condition of a skip and of being shown, so the seeded
  // document has two rules in the database. A later test counts on that number.
  const rules = [{ question: 'Bed', operator: '5', value: ['Hard'] }] as const;
  const tiles = [{ tile: 'Core.RadioButtonQuestionTile' as const, settings: { name: 'Bed', ...withOptions('Soft', 'Hard') } }];
  const document = seedDocument(site.seed, { name: 'Fire & Safety' }, [
    { name: 'One', tiles, skips: [{ to: 'Two', rules }] },
    { name: 'Two', tiles: [], showIf: rules },
  ]);
  site.as('admin@example.com');
  // Asks as whoever is signed in at the time of the call, not as the administrator of the setup.
  const read = async (): Promise<Row> => (await site.request('GET', `${root}/${document.id}?expand=all|slides|questions`)).body;
  const [first] = (await read())._versions;
  return { site, document, first, read, next: `${root}/${first.id}?expand=all|tiles&action=version` };
}

test('the next version has copies of its own, whose logics name each other, and counts only once it is published', async () => {
  const { site, document, first, read, next } = await siteWithDocument();
  // Names a question of the first version, so that publishing the second has a setting to carry
  // over.
  site.seed.save('Core.Document', { prefix_question: first._questions[0].id }, document.id);
  // The two requests run one after the other: the first makes version 2, and the second is refused
  // because that draft is not published yet.
  expect([(await site.request('GET', next)).body.version, (await site.request('GET', next)).status]).toEqual([2, 409]);

  const {
    _versions: [unchanged, second],
    content_area_id,
  } = await read();
  const {
    _slides: [one, two],
    _questions: [bed],
  } = second;
  // The rule was seeded with the word Hard, but is kept with the id of that option. The draft must
  // name its own copy, the second of its two options.
  const _rules = [{ condition: bed.id, value: [bed._question._question_options[1].id] }];
  expect([unchanged, content_area_id]).toEqual([first, first.content_area_id]);
  // The copied question points back to the one it was made from. Publishing finds the successor of
  // prefix_question by this link.
  expect(bed).toMatchObject({ instance_id: first._questions[0].id, content_area_id: second.content_area_id });
  // The skip of slide One has to lead to the draft's own slide Two, named by the id of its page
  // tile, as a string.
  expect([one, two]).toMatchObject([
    { _skip_logics: [{ _rules, _action_id: { skip: String(two.page_tile_id), logic_id: one._skip_logics[0].id } }] },
    { _show_logic_id: { _rules } },
  ]);

  await site.request('PUT', `${root}/${second.id}`, { published: 1 });
  // The document itself follows only now: its content area and its prefix_question are those of
  // version 2.
  expect(await read()).toMatchObject({ content_area_id: second.content_area_id, prefix_question: bed.id });
  expect((await site.request('GET', `/admin/core/coredocument/edit_document_content/${second.id}`)).status).toBe(302);
});

test("the copy of a slide tests its own questions, and leaves the original's rules alone", async () => {
  const { site, first, read } = await siteWithDocument();
  // A published version refuses new slides, so the seed first makes it a draft again.
  site.seed.save('Core.Document', { published: 0 }, first.id);
  const slides = '/admin/core/coreslidebuildertile/api';
  const query = 'expand=page_tile_id|children|skip_logics|show_logic_id&action=duplicate';
  const { id: _id, ...source } = (await site.request('GET', `${slides}/${first._slides[0].id}?${query}`)).body;
  // Without ids of their own, the slide and its page tile are stored as new records beside the
  // source.
  await site.request('POST', slides, { ...source, page_tile_id: null, _page_tile_id: { ...source._page_tile_id, id: null } });
  const [{ _slides, _questions }] = (await read())._versions;
  const copy = _slides.find(({ id }: Row) => !first._slides.some((slide: Row) => slide.id === id));
  // The copied question is recognised by its parent, the page tile of the copied slide.
  const bed = _questions.find(({ parent_id }: Row) => parent_id === copy.page_tile_id);
  const _rules = [{ condition: bed.id, value: [bed._question._question_options[1].id] }];
  expect(copy._skip_logics).toMatchObject([{ _rules }]);
  expect(_slides.find(({ id }: Row) => id === first._slides[0].id)).toEqual(first._slides[0]);
});

test('whoever still has the editor of a draft open cannot change it once it is published', async () => {
  const { site, read, next } = await siteWithDocument();
  const { id, content_area_id } = (await site.request('GET', next)).body;
  const {
    _slides: [one, two],
    _questions: [bed],
  } = (await read())._versions[1];
  const [question, slide] = ['coreradiobuttonquestiontile', 'coreslidebuildertile'].map(name => `/admin/core/${name}/api`);
  const { id: logic, _rules, _action_id } = one._skip_logics[0];
  // A function, because the same nine requests are made twice. Their order matters when they
  // succeed: the question is renamed and moved before it is deleted, and the slide that held it
  // goes last.
  const change = async () => [
    (await site.request('PUT', `/admin/core/corelogic/api/${logic}`, { name: 'Another way' })).status,
    (await site.request('PUT', `/admin/core/corerule/api/${_rules[0].id}`, { operator: '6' })).status,
    (await site.request('DELETE', `/admin/core/coreaction/api/${_action_id.id}`)).status,
    (await site.request('DELETE', `/admin/core/corequestionoption/api/${bed._question._question_options[0].id}`)).status,
    (await site.request('PUT', `${question}/${bed._question.id}`, { name: 'Mattress' })).status,
    (await site.request('POST', slide!, { name: 'Three', _page_tile_id: { content_area_id } })).status,
    (await site.request('PUT', `/admin/pages/tiles/${content_area_id}`, { tiles: [{ id: bed.id, parent_id: two.page_tile_id, order: 1 }] }))
      .status,
    (await site.request('DELETE', `/admin/core/coretile/api/${bed.id}`)).status,
    (await site.request('DELETE', `${slide}/${one.id}`)).status,
  ];
  const published = (is: number) => site.seed.save('Core.Document', { published: is }, id);
  published(1);
  // Read after publishing, which changes the document too; an earlier reading would differ even if
  // all nine requests were refused.
  const before = await read();
  expect(await change()).toEqual(Array(9).fill(409));
  expect(await read()).toEqual(before);
  published(0);
  // The same requests pass on a draft, which shows that the refusals came from publication and not
  // from faulty requests.
  expect(await change()).toEqual(Array(9).fill(200));
});

test('a deleted draft takes its tiles along and leaves its source whole; residents make none', async () => {
  const { site, first, read, next } = await siteWithDocument();
  const { body: draft } = await site.request('POST', `${root}/${first.id}`, { version: 2, published: 0 });
  await site.request('DELETE', `${root}/${draft.id}`);
  // The draft had copies of both rules, so a count of 2 means that its copies went and the
  // originals stayed.
  expect([(await read())._versions, site.server.records('Core.Rule').count()]).toEqual([[first], 2]);
  site.as('resident@example.com');
  // The same action at the address for residents. The draft is gone by now, so no unpublished
  // version stands in the way.
  expect((await site.request('GET', next.replace('/admin/', '/feature/'))).status).toBe(403);
});

test('nothing is put into a published version by the administration of tiles', async () => {
  const { site, first } = await siteWithDocument();
  const { tile_type_id, content_area_id } = first._questions[0];
  expect((await site.request('POST', '/admin/core/coretile/api', { tile_type_id, content_area_id })).status).toBe(409);
});

test('PDFs are for those who may read the record, and a broken picture does not spoil one', async () => {
  const { site, document, first } = await siteWithDocument();
  const { id: tile_type_id } = site.server.records('Core.TileType').first({ type: 'CoreFileUploadQuestionTile' })!;
  const data = [{ name: 'torn.png', data: 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAAB' }];
  // An answer names its slide by the id of the page tile, not by that of the slide's record.
  const _submission_datas = [{ slide_id: first._slides[0].page_tile_id, tile_type_id, question_name: 'Photos', data }];
  const { id } = site.seed.save('Core.Submission', { content_area_id: document.content_area_id, _submission_datas });
  // Asks for the PDF of the document's version 1 and for that of the submission. The statuses keep
  // this order, although the requests run at the same time.
  const statuses = () =>
    Promise.all(
      ['fire_safety-001', `submission/0000000${id}`].map(async name => (await site.request('GET', `/site/files/Core/${name}.pdf`)).status),
    );

  expect(await statuses()).toEqual([200, 200]);
  site.as('resident@example.com');
  // A resident may read the document, but the submission is somebody else's, and is answered as if
  // it did not exist.
  expect(await statuses()).toEqual([200, 404]);
  site.as();
  expect(await statuses()).toEqual([401, 401]);
});

test("a submission's PDF is headed by its document's present name, and by the score of its answers where the document asks for it", async () => {
  const { site, document, first } = await siteWithDocument();
  const headed = vi.spyOn(Paper, 'headed');
  // In floating point 0.1 + 0.2 gives 0.30000000000000004, so the expected 0.3 also tests the
  // rounding. The answer without a score must not spoil the sum.
  const _submission_datas = [0.1, null, 0.2].map(score => ({ slide_id: first._slides[0].page_tile_id, question_name: 'Bed', score }));
  const { id } = site.seed.save('Core.Submission', { content_area_id: document.content_area_id, _submission_datas });
  for (const include_score of [0, 1]) {
    // The name changes after the submission was saved, and the heading must show the new one.
    site.seed.save('Core.Document', { include_score, name: 'Safety' }, document.id);
    await site.request('GET', `/site/files/Core/submission/0000000${id}.pdf`);
  }
  expect(headed.mock.calls.map(([name, about]) => [name, about.includes('Score: 0.3')])).toEqual([
    ['Safety', false],
    ['Safety', true],
  ]);
});

test('a PDF says when answers were saved again that somebody had signed before', async () => {
  const { site, document } = await siteWithDocument();
  // Only Date is replaced: timers keep running, so that requests which wait for one still finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05 10:00:00') });
  // Registered at once, so the real clock comes back even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers());
  const headed = vi.spyOn(Paper, 'headed');
  const { id } = site.seed.save('Core.Submission', { content_area_id: document.content_area_id });
  async function printed() {
    await site.request('GET', `/site/files/Core/submission/0000000${id}.pdf`);
    // Lines that do not apply are handed over as empty values; they are dropped here.
    return headed.mock.lastCall![1].filter(Boolean);
  }
  expect(await printed()).toEqual(['Version 1', `Submission ${id}, 2026-03-05 10:00:00`]);
  vi.setSystemTime(new Date('2026-03-06 09:00:00'));
  await site.request('PUT', `/feature/core/coresubmission/api/${id}`, { id, _submission_datas: [{ question_name: 'Bed', data: 'Hard' }] });
  expect(await printed()).toContain('Last saved 2026-03-06 09:00:00');
});
