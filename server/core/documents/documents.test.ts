/*
 * Checks through requests to a test server who may read documents, what sending or changing a
 * submission does, how answers are exported, and when uploads and files go. Each test makes its
 * own site. `site.as` sets who the requests after it come from, while `site.seed` and
 * `site.server` reach the records without a request. Most tests build on their own earlier steps,
 * so the order of lines within them matters.
 */
import { expect, test } from 'vitest';
import { dayOf, generateUuid } from '../../../src/lib/entity';
import { serverForTest } from '../../testing';
import { questionsIn } from '../questions';
import { seedDocument, withOptions } from '.';

const documents = '/feature/core/coredocument/api?expand=all|slides|questions';
const submissions = '/feature/core/coresubmission/api';

/**
 * The markup in the question's name and the mail address are there on purpose: tests check that
 * the one is escaped in HTML and that the other is not given to residents.
 */
function siteWithDocument() {
  const site = serverForTest();
  const tiles = [{ tile: 'Core.RadioButtonQuestionTile' as const, settings: { name: '<b>Bed</b>', ...withOptions('Soft') } }];
  const document = seedDocument(site.seed, { name: 'Check', email: 'office@example.com' }, [{ name: 'One', tiles }]);
  return { site, document, question: questionsIn(site.server.system, document.content_area_id)[0]! };
}

test('a document is read whole by whoever is signed in, without its mail settings, and only while it is published', async () => {
  const { site, document, question } = siteWithDocument();
  // The address takes the id of the page tile, but the record that comes back bears the id of the
  // question itself, `question._question.id`.
  const ofQuestion = `/feature/core/coreradiobuttonquestiontile/api/${question.id}?expand=question_options`;
  // Nobody is signed in yet. The list asks for a session with 401, whereas the single question is
  // simply not found.
  expect([(await site.request('GET', documents)).status, (await site.request('GET', ofQuestion)).status]).toEqual([401, 404]);

  site.as('resident@example.com');
  const { body } = await site.request('GET', documents);
  // The same question is expected twice, once directly under the version and once under its slide.
  const asked = [{ id: question.id, _question: { _question_options: [{ option: 'Soft' }] } }];
  expect(body).toMatchObject([{ _versions: [{ _questions: asked, _slides: [{ _slide_questions: asked }] }] }]);
  // Searching the whole text finds the address at any depth, under whatever name it might appear.
  expect(JSON.stringify(body)).not.toContain('office@example.com');
  expect((await site.request('GET', ofQuestion)).body).toMatchObject({ id: question._question.id, name: '<b>Bed</b>' });

  // Unpublishes the document as well as the version it was read with. The resident is still signed
  // in, so the list is empty rather than refused.
  for (const id of [document.id, body[0]._versions[0].id]) site.seed.save('Core.Document', { published: 0 }, id);
  expect([(await site.request('GET', documents)).body, (await site.request('GET', ofQuestion)).status]).toEqual([[], 404]);
});

test('a submission that comes again, from its screen or from the device, is the same one; its answers are read as text', async () => {
  const { site, document, question } = siteWithDocument();
  site.as('resident@example.com');
  const answer = {
    page_tile_id: question.id,
    tile_type_id: question.tile_type_id,
    question_name: '<b>Bed</b>',
    data: { id: 1, option: '<i>' },
  };
  // The `cid` is made once and shared by the three requests below. It is what lets the server
  // recognise a repeated submission.
  const sent = { cid: generateUuid(), content_area_id: document.content_area_id, _submission_datas: [answer] };
  // The first two are identical. The third adds `changes`, and must not make a second submission
  // either.
  for (const body of [sent, sent, { ...sent, changes: { id: 1, _submission_datas: 1 } }]) await site.request('POST', submissions, body);

  const { body } = await site.request('GET', `${submissions}?expand=all|plainhtml`);
  // `toMatchObject` also compares the length of arrays, so one element here proves that three
  // requests left one submission.
  expect(body).toMatchObject([{ _submission_datas: [answer] }]);
  // The answer itself keeps its markup, as the line above shows. It is escaped where it becomes
  // HTML.
  expect(body[0].plainhtml).toMatch(/&lt;b&gt;Bed.*&lt;i&gt;/);
});

test('a submission bears the time at which it was finished, and another phone still learns of it', async () => {
  const { site, document } = siteWithDocument();
  site.as('resident@example.com');
  const { content_area_id } = document;
  const today = dayOf();
  // Without a time, `created` is undefined and JSON leaves it out of the request.
  const dated = async (created: unknown) => (await site.request('POST', submissions, { content_area_id, created })).body;
  const late = await dated('2026-01-31 23:58:00');
  // `created` keeps the time that was sent, while `modified` is the day of arrival. A phone that
  // asks for what has changed since its last visit can thus still find a submission that came
  // late.
  expect([late.created, late.modified.slice(0, 10)]).toEqual(['2026-01-31 23:58:00', today]);
  // A missing time, one that cannot be read and one in the future all give way to the present.
  for (const given of [undefined, 'soon', '2999-01-01 00:00:00']) expect((await dated(given)).created.slice(0, 10)).toBe(today);
  // Once stored, the time stays: a later change does not move it, even to another valid one.
  const { body } = await site.request('PUT', `${submissions}/${late.id}`, { ...late, created: '2026-01-01 08:00:00' });
  expect(body.created).toBe(late.created);
});

test("a submission's score is the sum of its answers', or what an administrator has given it until an answer scores otherwise", async () => {
  const { site, document } = siteWithDocument();
  site.as('admin@example.com');
  const { content_area_id } = document;
  // In floating point 0.1 + 0.2 is 0.30000000000000004, so the 0.3 expected below also shows that
  // the sum is rounded.
  const { body: made } = await site.request('POST', submissions, { content_area_id, _submission_datas: [{ score: 0.1 }, { score: 0.2 }] });
  const address = `${submissions}/${made.id}?expand=all`;
  const scores = [made.score];
  const { body } = await site.request('GET', address); // It goes back whole, with its score.
  const [first, second] = body._submission_datas;
  // Each change is laid over `body` as it was first read, so the old score of 0.3 goes along
  // unless replaced. Another filename leaves 0.3, and a score of 9 is taken as given. With 9 sent
  // again but the first answer now at 4, the sum wins: 4 + 0.2 = 4.2. With only the second answer
  // left it is 0.2, although 0.3 was sent.
  for (const change of [
    { filename: 'Check' },
    { score: 9 },
    { score: 9, _submission_datas: [{ ...first, score: 4 }, second] },
    { _submission_datas: [second] },
  ])
    scores.push((await site.request('PUT', address, { ...body, ...change })).body.score);
  expect(scores).toEqual([0.3, 0.3, 9, 4.2, 0.2]);
});

test('the form of a content area takes no answers from their document', async () => {
  const { site, document } = siteWithDocument();
  site.as('admin@example.com');
  const { content_area_id } = document;
  await site.request('POST', submissions, { content_area_id });
  // An empty list would mean that the area has no submissions any more. It has to be refused, not
  // carried out.
  const { status } = await site.request('PUT', `/admin/core/corecontentarea/api/${content_area_id}`, { submissions: [] });
  // Counted on the server itself, so the test does not rest on the status alone.
  expect([status, site.server.records('Core.Submission').count({ content_area_id })]).toEqual([422, 1]);
});

test('answers are read and exported in the order of their questions, whoever was asked which and whatever came first', async () => {
  const site = serverForTest();
  const texts = ['First', 'Second', 'Third'].map(name => ({ tile: 'Core.TextFieldQuestionTile' as const, settings: { name } }));
  const { id, content_area_id } = seedDocument(site.seed, { name: 'Check' }, [{ name: 'One', tiles: texts }]);
  const [first, second, third] = questionsIn(site.server.system, content_area_id);
  // Neither submission answers all three questions, and both list a later question before an
  // earlier one.
  const submissionsId = [
    [third!, first!],
    [second!, first!],
  ].map(asked => {
    const _submission_datas = asked.map(({ id: page_tile_id, tile_type_id, _question: { name } }) => {
      return { page_tile_id, tile_type_id, question_name: name, data: { text: `${name}!` } };
    });
    return site.seed.save('Core.Submission', { content_area_id, _submission_datas }).id;
  });
  site.as('admin@example.com');
  const { body } = await site.request('GET', `${submissions}/${submissionsId[0]}?expand=plainhtml`);
  // The `s` flag lets the dot match line breaks between the two answers.
  expect(body.plainhtml).toMatch(/First!.*Third!/s);
  const query = submissionsId.map(one => `submissionsId[]=${one}`).join('&');
  const table = (await site.request('GET', `/feature/core/coredocument/exportToCsv?id=${id}&${query}`)).body;
  // The first two columns are Id and Created. The first submission knows nothing of "Second",
  // which still has to land between the others.
  expect(table[0].slice(2)).toEqual(['First', 'Second', 'Third']);
});

test('questions that share a name keep their columns in an export, whoever skipped one, and when the next version renames one', async () => {
  const site = serverForTest();
  // Two slides, each with a question called "Comment", so a name alone cannot tell the columns
  // apart.
  const slides = ['Kitchen', 'Bathroom'].map(name => {
    return { name, tiles: [{ tile: 'Core.TextFieldQuestionTile' as const, settings: { name: 'Comment' } }] };
  });
  const { id, content_area_id } = seedDocument(site.seed, { name: 'Inspection' }, slides);
  site.as('admin@example.com');
  // A POST to the address of an existing document makes its next version, with a content area of
  // its own.
  const { body: next } = await site.request('POST', `/admin/core/coredocument/api/${id}`);
  const [stove] = questionsIn(site.server.system, next.content_area_id);
  // Only the new version's question is renamed. The earlier version goes on asking for a
  // "Comment".
  site.seed.save('Core.TextFieldQuestionTile', { name: 'Stove' }, stove!._question.id);

  // Texts go to the questions by position. A null leaves the answer out altogether, as if the
  // question had been skipped.
  const submit = (area: number, ...texts: (string | null)[]) => {
    const _submission_datas = questionsIn(site.server.system, area).flatMap(({ id: page_tile_id, tile_type_id, _question }, index) => {
      const text = texts[index];
      return text ? { page_tile_id, tile_type_id, question_name: _question.name, data: { text } } : [];
    });
    return site.seed.save('Core.Submission', { content_area_id: area, _submission_datas }).id;
  };
  const ids = [
    submit(content_area_id, 'Greasy', 'Damp'),
    submit(content_area_id, null, 'Clean'),
    submit(next.content_area_id, 'Broken', 'Mouldy'),
  ];
  const query = ids.map(one => `submissionsId[]=${one}`).join('&');
  const { body: table } = await site.request('GET', `/feature/core/coredocument/exportToCsv?id=${id}&${query}`);
  // The kitchen question has two columns, as it bore two names, and the bathroom's has one across
  // both versions: "Damp", "Clean" and "Mouldy" stand together. It is the second "Comment" and so
  // gets a number. Cells without an answer are undefined in the row, which JSON turns into null.
  expect(table.map((row: unknown[]) => row.slice(2))).toEqual([
    ['Comment', 'Stove', 'Comment (2)'],
    ['Greasy', null, 'Damp'],
    [null, null, 'Clean'],
    [null, 'Broken', 'Mouldy'],
  ]);
});

test('the records that were made for an answer are read with all that was entered in them', async () => {
  const site = serverForTest();
  site.as('resident@example.com');
  const { id: tile_type_id } = site.server.records('Core.TileType').first({ type: 'CoreEntityCreatorQuestionTile' })!;
  // The ids are null because these contacts do not exist before the submission is sent.
  const data = ['Ann', 'Bo'].map((name, index) => ({ id: null, name, phone: `0491 570 15${index}` }));
  const sent = { _submission_datas: [{ tile_type_id, question_name: 'Emergency contacts', data }] };
  const { id } = (await site.request('POST', submissions, sent)).body;
  const { body } = await site.request('GET', `${submissions}/${id}?expand=plainhtml`);
  // One line for each record, with its name and phone number joined by a comma.
  expect(body.plainhtml).toContain('<p>Ann, 0491 570 150\nBo, 0491 570 151</p>');
});

test('the content of an attached file goes to the store, and comes only where it is asked for', async () => {
  const site = serverForTest();
  site.as('resident@example.com');
  const { id: tile_type_id } = site.server.records('Core.TileType').first({ type: 'CoreFileUploadQuestionTile' })!;
  // The content is a data URL that has been percent-encoded once more, so it must be decoded
  // before it can be stored.
  const picked = {
    id: 0,
    file: 'desk.png',
    name: 'desk.png',
    data: encodeURIComponent(`data:image/png;base64,${btoa('\x89PNG and so on')}`),
  };
  // Numbers where texts are expected, and an address that is no data URL. The submission is still
  // accepted, and its page must link to the file's address, not to this `data`.
  const odd = { tile_type_id, data: { file: 7, name: 7, data: 'javascript:alert(1)' } };
  const sent = { _submission_datas: [{ tile_type_id, question_name: 'Photos', data: [picked] }, odd] };
  const { id } = (await site.request('POST', submissions, sent)).body;
  const { body } = await site.request('GET', `${submissions}/${id}?expand=all|plainhtml`);
  const [{ id: answer, data }] = body._submission_datas;
  // `false` takes the place of the content, and the id of 0 gives way to that of a stored file.
  expect(data).toEqual([expect.objectContaining({ id: expect.any(Number), name: 'desk.png', data: false })]);
  expect(body.plainhtml).toContain(`src="/site/files/${data[0].file}"`);
  expect(body.plainhtml).toContain(`<a href="/site/files/${data[0].file}" download="desk.png">desk.png</a>`);
  expect(body.plainhtml).toContain('<a href="/site/files/7" download="7">7</a>');
  // The answer goes back just as it was read, with `data: false`. That must not be taken for new,
  // empty content.
  await site.request('PUT', `${submissions}/${id}`, { _submission_datas: [{ id: answer, data }] });
  expect((await site.request('GET', `${submissions}/${id}?expand=all`)).body._submission_datas[0].data).toEqual(data);
  expect((await site.request('GET', `/site/files/${data[0].file}`)).headers.get('content-type')).toBe('image/png');
  // The escape breaks off in the middle of a character, so decoding fails. This is the sender's
  // mistake and has to end in 422.
  const cut = { _submission_datas: [{ tile_type_id, question_name: 'Photos', data: [{ ...picked, data: 'data:%E0%A' }] }] };
  expect((await site.request('POST', submissions, cut)).status).toBe(422);
});

test('a file stays in the library while an answer holds it', async () => {
  const site = serverForTest();
  site.as('resident@example.com');
  const picked = { id: 0, file: 'visa.txt', name: 'visa.txt', data: `data:text/plain;base64,${btoa('Until June')}` };
  const { body } = await site.request('POST', `${submissions}?expand=submission_datas`, { _submission_datas: [{ data: [picked] }] });
  const [{ id, file }] = body._submission_datas[0].data;
  site.as('admin@example.com');
  // A function, because the same request is made twice: while the answer exists, and after it is
  // gone.
  const remove = () => site.request('DELETE', `/admin/core/corefile/api/${id}`);
  expect((await remove()).body.message).toBe("visa.txt cannot be deleted while it is part of somebody's answer.");
  expect((await site.request('GET', `/site/files/${file}`)).status).toBe(200);
  // Deleting the submission takes its answer along, which frees the file.
  await site.request('DELETE', `/admin/core/coresubmission/api/${body.id}`);
  expect((await remove()).status).toBe(200);
});

test('an upload is for people who are signed in, and goes when no answer names it', async () => {
  const site = serverForTest();
  site.as('resident@example.com');
  // Takes the three steps of an upload: ask for an address, PUT the content there, then follow
  // `getFile` to where the file is kept. The last answers with a redirect, hence the `location`
  // header.
  const upload = async (name: string) => {
    const { url, filename } = (await site.request('GET', `/custom/core/coremarkdownquestiontile/getFileUploadS3Url/${name}`)).body;
    await site.request('PUT', url, name);
    const address = (await site.request('GET', `/custom/core/coremarkdownquestiontile/getFile/${filename}`)).headers.get('location')!;
    return {
      filename,
      status: async (headers?: { [name: string]: string }) => (await site.request('GET', address, undefined, headers)).status,
    };
  };
  const [named, unnamed] = [await upload('named.txt'), await upload('unnamed.txt')];
  // The link differs from the address the file was fetched at. What they share is the filename,
  // and that is enough to count as naming it.
  await site.request('POST', submissions, { _submission_datas: [{ data: { text: `[a](/custom/getFile/${named.filename})` } }] });
  // Without an address, the requests that follow come from nobody.
  site.as();
  expect(await named.status()).toBe(401);
  // A link in the app, whose new tab has no session.
  expect(await named.status({ 'sec-fetch-dest': 'document', referer: 'http://localhost/app/' })).toBe(200);
  site.as('admin@example.com');
  expect([await named.status(), await unnamed.status()]).toEqual([200, 200]);
  // Both uploads expire, so the answer's link is the one thing that sets them apart.
  site.server.database.run('UPDATE markdown_uploads SET expires = 0');
  for (let minute = 0; minute < 2; minute++) site.server.runScheduled();
  expect([await named.status(), await unnamed.status()]).toEqual([200, 404]);
});

test('an upload address is given only to those signed in, and works once', async () => {
  const site = serverForTest();
  // The name is "a #1.txt", encoded. If the `#` came back bare in the upload address, everything
  // after it would be cut off as a fragment.
  const address = '/custom/core/coremarkdownquestiontile/getFileUploadS3Url/a%20%231.txt';
  expect((await site.request('GET', address)).status).toBe(401);
  site.as('resident@example.com');
  const { url } = (await site.request('GET', address)).body;
  expect([(await site.request('PUT', url, 'One')).status, (await site.request('PUT', url, 'Two')).status]).toEqual([204, 403]);
});

test('a logic has one action: no other takes its place, and it goes with its logic', async () => {
  const site = serverForTest();
  site.as('admin@example.com');
  // Returns the body alone. Where the status matters, as at the end, the test calls `site.request`
  // itself.
  const send = async (method: string, kind: string, body?: object) => (await site.request(method, `/admin/core/core${kind}`, body)).body;
  const _rules = [{ condition: 1, operator: '1' }];
  const any = await send('POST', 'logic/api', { name: 'Any', _rules });
  // This logic gets its action in the same request, while "Any" gets one separately below. The
  // rule has to hold for both ways.
  const other = await send('POST', 'logic/api', { name: 'Other', _rules, _action_id: { skip: '6' } });
  const { id } = await send('POST', 'action/api', { logic_id: any.id, skip: '7' });
  const skips = async () => [
    (await send('GET', `logic/api/${any.id}`))._action_id?.skip,
    (await send('GET', `logic/api/${other.id}`))._action_id?.skip,
  ];
  // Neither a new action nor one moved from another logic may push out the action that is there.
  expect((await send('POST', 'action/api', { logic_id: any.id, skip: '8' })).errors.logic_id[0]).toContain('has another action already');
  expect((await send('PUT', `action/api/${id}`, { logic_id: other.id })).errors.logic_id[0]).toContain('has another action already');
  expect(await skips()).toEqual(['7', '6']);
  await send('DELETE', `action/api/${other.action_id}`);
  // The same move that was refused above succeeds now that the other logic's action is deleted.
  await send('PUT', `action/api/${id}`, { logic_id: other.id });
  expect(await skips()).toEqual([undefined, '7']);
  // The action with skip "7" belongs to this logic by now, so it has to go too.
  await send('DELETE', `logic/api/${other.id}`);
  expect((await site.request('GET', `/admin/core/coreaction/api/${id}`)).status).toBe(404);
});
