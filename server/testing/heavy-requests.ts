import { randomBytes } from 'node:crypto';
import { pngOf } from './png';

export type Ask = (
  method: string,
  address: string,
  sent?: unknown,
  headers?: { [name: string]: string },
) => Promise<{ status: number; body: any }>;

/** A request that would keep the server busy for seconds, or end it, if it were let in as it is. */
export interface HeavyRequest {
  /** The login that sends it; without one, a visitor does. */
  email?: string;
  /** What its sender has stored before, with usual requests. The result is handed on. */
  prepare?(ask: Ask): Promise<any>;
  send(ask: Ask, prepared: any): Promise<{ status: number }>;
  /** Its answer, unless the time that it takes decides whether it is refused. */
  status?: number;
}

const [resident, staff, corporate] = ['resident@example.com', 'staff@example.com', 'corporate@example.com'];
const login = '/feature/core/core/login/local';
const submissions = '/feature/core/coresubmission/api';
const chat = '/feature/core/corechat';
const cards = '/feature/examples/examplesboardcard/api';
const roomChanges = '/feature/examples/examplesroomchange/api';
const importing = (ask: Ask, text: string) =>
  ask('POST', '/custom/corvanta/corvantastudent/import_students', { _file: { data: `data:;base64,${btoa(text)}` } });
const part = (name: string, content: string) => `--part\r\ncontent-disposition: form-data; name="${name}"\r\n\r\n${content}\r\n`;
const form = { 'content-type': 'application/x-www-form-urlencoded' };

async function newChatOf(ask: Ask, email: string) {
  const own = (await ask('GET', `/feature/core/coremember/api/0?email=${email}`)).body.id;
  const { id: chat_participant_id } = (await ask('GET', `${chat}participant/api/0?member_id=${own}`)).body;
  const { id: chat_channel_id } = (await ask('POST', `${chat}channel/api`, { name: `Long-texts-${own}`, type: 'private' })).body;
  await ask('POST', `${chat}channelparticipant/api`, { chat_channel_id, participant_id: chat_participant_id, is_owner: 1 });
  return { chat_channel_id, chat_participant_id };
}

export const heavyRequests: { [name: string]: HeavyRequest } = {
  'a login with 12 MB': { send: ask => ask('POST', login, `{"email":[${'{},'.repeat(4_000_000)}{}]}`), status: 413 },
  'a login with a form of 12 MB': { send: ask => ask('POST', login, 'a=1&'.repeat(3_000_000), form), status: 413 },
  'a form with 40 MB of blanks': { email: resident, send: ask => ask('POST', submissions, `a=${'+'.repeat(4e7)}`, form), status: 413 },
  'a form that names another boundary than its own': {
    email: resident,
    send: ask => ask('POST', submissions, 'a=1&'.repeat(7_000_000), { 'content-type': `${form['content-type']}; boundary=part` }),
    status: 413,
  },
  'a form that names two types, of which its reader takes the other': {
    email: resident,
    send: ask =>
      ask('POST', submissions, 'a=1&'.repeat(7_000_000), { 'content-type': `multipart/form-data; boundary=part, ${form['content-type']}` }),
    status: 400,
  },
  'a form whose parts say nothing of themselves': {
    send: ask =>
      ask('POST', login, `${'--part\r\n'.repeat(4900)}${'\r'.repeat(900_000)}`, { 'content-type': 'multipart/form-data; boundary=part' }),
    status: 400,
  },
  'a form of 29 MB that says little else than what its parts are': {
    email: resident,
    send(ask) {
      const head = `content-disposition: form-data; name="${'%22'.repeat(3000)}"`;
      return ask('POST', submissions, `--part\r\n${head}\r\n\r\na\r\n`.repeat(3000), {
        'content-type': 'multipart/form-data; boundary=part',
      });
    },
    status: 413,
  },
  'a form with a boundary of 15,000 letters': {
    send(ask) {
      const half = '-'.repeat(7500);
      return ask('POST', login, '-'.repeat(950_000), { 'content-type': `multipart/form-data; boundary=${half}b${half}` });
    },
    status: 400,
  },
  'a save of 1.5 million ids': {
    email: resident,
    send: ask => ask('POST', submissions, { linked_submissions: Array(1_500_000).fill(1) }),
    status: 413,
  },
  'an answer that is a text of 7 million lists in one another': {
    email: resident,
    send: ask => ask('POST', submissions, `{"_submission_datas":[{"data":"${'\\u005b'.repeat(7_000_000)}${']'.repeat(7_000_000)}"}]}`),
    status: 413,
  },
  'a save of 10,000 parts': {
    email: resident,
    send: ask => ask('POST', submissions, { _submission_datas: Array(10_000).fill({ data: 'a' }) }),
  },
  'a long word looked for in long texts': {
    email: resident,
    async prepare(ask) {
      const message = { ...(await newChatOf(ask, resident)), message: 'a'.repeat(20_000) };
      for (let batch = 0; batch < 4; batch++) await ask('PUT', `${chat}message/api`, Array(49).fill(message));
    },
    send: ask => ask('GET', `${chat}message/api?page=1&CoreChatMessage_message=${'a'.repeat(10_000)}b`),
    status: 200,
  },
  '39 words looked for in them': {
    email: resident,
    send: ask => ask('GET', `${chat}message/api?page=1${'&CoreChatMessage_message=a'.repeat(39)}`),
  },
  'a word of 12,000 letters looked for in a text of 2 million': {
    email: staff,
    async prepare(ask) {
      const [event] = (await ask('GET', '/feature/corvanta/corvantaevent/api?limit=1')).body;
      await ask('PUT', `/feature/corvanta/corvantaevent/api/${event.id}`, { terms: 'a'.repeat(2_000_000) });
    },
    send: ask => ask('GET', `/feature/corvanta/corvantastudentevent/api?page=1&CorvantaEvent_terms=ab${'a'.repeat(12_000)}`),
    status: 200,
  },
  'a word looked for in a text of accents': {
    email: staff,
    async prepare(ask) {
      const [event] = (await ask('GET', '/feature/corvanta/corvantaevent/api?limit=1')).body;
      await ask('PUT', `/feature/corvanta/corvantaevent/api/${event.id}`, {
        terms: `a${'\u0301'.repeat(400_000)}${'\u0323'.repeat(400_000)}`,
      });
    },
    send: ask => ask('GET', '/feature/corvanta/corvantastudentevent/api?page=1&CorvantaEvent_terms=hello'),
    status: 200,
  },
  '39 questions for what has no pictures': {
    email: staff,
    send: ask => ask('GET', `/feature/core/coreplugin/api?page=1${'&images=0|1'.repeat(39)}`),
  },
  '39 questions about the pictures of events': {
    email: staff,
    send: ask => ask('GET', `/feature/corvanta/corvantaevent/api?page=1${'&feature_image.is_active=1'.repeat(39)}`),
  },
  '500 messages in the same chat': {
    email: resident,
    async prepare(ask) {
      const [{ chat_channel_id, chat_participant_id }] = (await ask('GET', `${chat}message/api?limit=1&CoreChatMessage_message=aaa`)).body;
      return { chat_channel_id, chat_participant_id, message: 'a' };
    },
    send: (ask, message) => ask('PUT', `${chat}message/api`, Array(500).fill(message)),
    status: 200,
  },
  'a list sorted by texts that begin alike': {
    email: corporate,
    async prepare(ask) {
      const sender = await newChatOf(ask, corporate);
      const messages = Array.from({ length: 480 }, (_, at) => ({ ...sender, message: `${'一'.repeat(1995)}${at}` }));
      for (let batch = 0; batch < 10; batch++) await ask('PUT', `${chat}message/api`, messages);
    },
    send: ask => ask('GET', `${chat}message/api?page=9&per_page=1000&sort=message`),
    status: 200,
  },
  'custom fields of 16 MB': {
    email: resident,
    prepare: async ask => (await ask('GET', `${roomChanges}?expand=data_sets`)).body[0],
    send(ask, { id, _data_sets }) {
      const valuesOf = (fields: { id: number }[]) => fields.map(field => ({ data_field_id: field.id, data: 'a'.repeat(4_000_000) }));
      const _data_submissions = _data_sets.map((set: any) => ({ data_set_id: set.id, _data_submission_datas: valuesOf(set._data_fields) }));
      return ask('PUT', `${roomChanges}/${id}`, { _data_submissions });
    },
    status: 422,
  },
  "a phone's 90,000 changes": {
    email: resident,
    send(ask) {
      const _submission_datas = Array.from({ length: 90_000 }, (_, id) => ({ id }));
      const changes = Object.fromEntries(_submission_datas.map(({ id }) => [`_submission_datas.${id + 90_000}`, 1]));
      return ask('POST', submissions, { cid: crypto.randomUUID(), changes, _submission_datas });
    },
    status: 413,
  },
  "a phone's database with a description of 12 MB": {
    email: resident,
    send(ask) {
      const file = part('file"; filename="a.sqlite', 'SQLite format 3\0');
      const sent = `${file}${part('info', `[${'{},'.repeat(4_000_000)}{}]`)}--part--`;
      return ask('POST', '/feature/core/core/uploadMobileAppDatabase', sent, { 'content-type': 'multipart/form-data; boundary=part' });
    },
    status: 413,
  },
  "a phone's database that is named with 400,000 accents": {
    email: resident,
    send(ask) {
      const file = part(`file"; filename="e${'\u0301\u0323'.repeat(200_000)}.sqlite`, 'SQLite format 3\0');
      const sent = `${file}${part('info', '{}')}--part--`;
      return ask('POST', '/feature/core/core/uploadMobileAppDatabase', sent, { 'content-type': 'multipart/form-data; boundary=part' });
    },
    status: 200,
  },
  '500 workflows started': {
    email: staff,
    send: ask =>
      ask(
        'PUT',
        '/feature/core/coreworkflowinstance/api?expand=workflow',
        Array(500).fill({ workflow_scheme_id: 1, command: 'start_workflow' }),
      ),
  },
  'an import of short lines': { email: staff, send: ask => importing(ask, 'a\n'.repeat(4_900_000)), status: 422 },
  'an import of commas': { email: staff, send: ask => importing(ask, ','.repeat(9_600_000)) },
  'an import of quotation marks': { email: staff, send: ask => importing(ask, '"'.repeat(9_600_000)), status: 422 },
  'an import of 250,000 columns': {
    email: staff,
    send: ask =>
      importing(ask, `First name,Last name,Property,Date of birth,Lease start,Lease end${',Email'.repeat(250_000)}${'\na'.repeat(19_000)}`),
    status: 200,
  },
  'an export of submissions that have nothing in common': {
    email: resident,
    async prepare(ask) {
      const [document] = (await ask('GET', '/feature/core/coredocument/api')).body;
      const ids = [];
      for (let at = 0; at < 150; at++) {
        const _submission_datas = Array.from({ length: 160 }, (_, question) => ({ question_name: `${at} ${question}`, data: 'a' }));
        ids.push((await ask('POST', submissions, { content_area_id: document.content_area_id, _submission_datas })).body.id);
      }
      return `?id=${document.id}&${ids.map(id => `submissionsId[]=${id}`).join('&')}`;
    },
    send: (ask, query) => ask('GET', `/feature/core/coredocument/exportToCsv${query}`),
  },
  'an export of long answers': {
    email: staff,
    async prepare(ask) {
      const [document] = (await ask('GET', '/feature/core/coredocument/api')).body;
      const sent = { content_area_id: document.content_area_id, _submission_datas: [{ question_name: 'Long', data: 'a'.repeat(990_000) }] };
      const ids = [];
      for (let at = 0; at < 9; at++) ids.push((await ask('POST', submissions, sent)).body.id);
      return `?id=${document.id}&${ids.map(id => `submissionsId[]=${id}`).join('&')}`;
    },
    send: (ask, query) => ask('GET', `/feature/core/coredocument/exportToCsv${query}`),
    status: 200,
  },
  'the list of these answers': { email: staff, send: ask => ask('GET', `${submissions}?expand=all`), status: 200 },
  'a list of 22,000 answers as markup': {
    email: resident,
    async prepare(ask) {
      const _submission_datas = Array(2000).fill({ question_name: 'Many', data: 'a' });
      for (let at = 0; at < 11; at++) await ask('POST', submissions, { _submission_datas });
    },
    send: ask => ask('GET', `${submissions}?sort=id&direction=DESC&limit=11&expand=plainhtml`),
    status: 200,
  },
  'an answer of 20 million "<" as markup': {
    email: resident,
    async prepare(ask) {
      const toUrl = encodeURIComponent('<img src="data:image/png;base64,') + '<'.repeat(2e7);
      return (await ask('POST', submissions, JSON.stringify({ _submission_datas: [{ data: { toUrl } }] }))).body.id;
    },
    send: (ask, id) => ask('GET', `${submissions}/${id}?expand=plainhtml`),
  },
  'a document with 120 versions': {
    email: 'admin@example.com',
    async prepare(ask) {
      const documents = '/admin/core/coredocument/api';
      const [{ id }] = (await ask('GET', `${documents}?CoreDocument_name=Room check-in`)).body;
      for (let version = 1; version < 120; version++) {
        const next = (await ask('POST', `${documents}/${id}?action=version`)).body;
        await ask('PUT', `${documents}/${next.id}`, { published: 1 });
      }
      return `${documents}/${id}?expand=all|slides|questions`;
    },
    send: (ask, address) => ask('GET', address),
    status: 200,
  },
  'this document deleted with them': {
    email: 'admin@example.com',
    async prepare(ask) {
      const { body } = await ask('GET', '/admin/core/coresubmission/api'); // They would keep it.
      await ask('DELETE', `/admin/core/coresubmission/api?ids=${body.map(({ id }: { id: number }) => id).join('|')}`);
      return (await ask('GET', '/admin/core/coredocument/api?CoreDocument_name=Room check-in')).body[0].id;
    },
    send: (ask, id) => ask('DELETE', `/admin/core/coredocument/api/${id}`),
    status: 200,
  },
  'a long answer repeated with the markup of each other one': {
    email: resident,
    async prepare(ask) {
      const _submission_datas = [{ data: '€'.repeat(900_000) }, ...Array(1900).fill({ data: 'a' })];
      return (await ask('POST', submissions, { _submission_datas })).body.id;
    },
    send: (ask, id) => ask('GET', `${submissions}/${id}?expand=submission_datas.submission_id.plainhtml`),
    status: 413,
  },
  'the outbox with a long document that was mailed 30 times': {
    email: resident,
    async prepare(ask) {
      const submission_id = (await ask('POST', submissions, { _submission_datas: [{ data: 'a'.repeat(20_000_000) }] })).body.id;
      const letter = { submission_id, name: 'Mia', email: 'mia@example.com' };
      for (let sent = 0; sent < 30; sent++) await ask('POST', '/feature/examples/examplessubmissionemail/api', letter);
    },
    send: ask => ask('GET', '/outbox'),
    status: 200,
  },
  'a document with three drawings on photos': {
    email: resident,
    async prepare() {
      const picture = `<img src="data:image/png;base64,${randomBytes(5_000_000).toString('base64')}"/>`;
      const data = { json: encodeURIComponent('[{"strokes":[{}]}]'), toUrl: encodeURIComponent(picture) };
      return JSON.stringify({ _submission_datas: Array(3).fill({ question_name: 'Damage', data }) });
    },
    send: (ask, document) => ask('POST', submissions, document),
    status: 200,
  },
  'one of these drawings named 300 times': {
    email: resident,
    prepare: async ask => (await ask('GET', `${submissions}?sort=id&direction=DESC&limit=1&expand=submission_datas`)).body[0],
    send: (ask, { id, _submission_datas: [{ id: answer }] }) =>
      ask('PUT', `${submissions}/${id}`, { _submission_datas: Array(300).fill({ id: answer }) }),
  },
  'this document with its markup': {
    email: resident,
    prepare: async ask => (await ask('GET', `${submissions}?sort=id&direction=DESC&limit=1`)).body[0].id,
    send: (ask, id) => ask('GET', `${submissions}/${id}?expand=all|plainhtml`),
    status: 200,
  },
  'a PDF with a hundred photos': {
    email: resident,
    async prepare(ask) {
      const { id: tile_type_id } = (await ask('GET', '/feature/core/coretiletype/api/0?type=CoreFileUploadQuestionTile')).body;
      const save = async (data: unknown[]) =>
        (await ask('POST', submissions, { _submission_datas: [{ tile_type_id, question_name: 'Photos', data }] })).body;
      const frame = Buffer.from([255, 216, 255, 192, 0, 17, 8, 4, 0, 4, 0, 3]);
      const photo = `data:image/jpeg;base64,${Buffer.concat([frame, Buffer.alloc(9_900_000)]).toString('base64')}`;
      const { _submission_datas: answers } = await save([{ file: 'room.jpg', name: 'room.jpg', data: photo }]);
      return (await save(Array(100).fill(answers[0].data[0]))).id;
    },
    send: (ask, id) => ask('GET', `/site/files/Core/submission/${id}.pdf`),
    status: 200,
  },
  'a PDF with a large transparent picture': {
    email: resident,
    async prepare(ask) {
      const { id: tile_type_id } = (await ask('GET', '/feature/core/coretiletype/api/0?type=CoreDrawingCanvasQuestionTile')).body;
      const noise = randomBytes((2440 * 4 + 1) * 2440).map(byte => byte & 1); // It packs well, and slowly.
      const picture = `<img src="data:image/png;base64,${pngOf(2440, Buffer.from(noise)).toString('base64')}"/>`;
      const data = { json: encodeURIComponent('[{"strokes":[{}]}]'), toUrl: encodeURIComponent(picture) };
      return (await ask('POST', submissions, { _submission_datas: [{ tile_type_id, question_name: 'Damage', data }] })).body.id;
    },
    send: (ask, id) => ask('GET', `/site/files/Core/submission/${id}.pdf`),
    status: 200,
  },
  'a page with 300,000 paragraphs': {
    email: 'admin@example.com',
    async prepare(ask) {
      const [{ id }] = (await ask('GET', '/admin/core/corehtmltile/api?limit=1')).body;
      await ask('PUT', `/admin/core/corehtmltile/api/${id}`, { html: '<p>'.repeat(300_000) });
    },
    send: ask => ask('GET', '/', undefined, { accept: 'text/html' }),
    status: 200,
  },
  'a board with 8,000 cards deleted': {
    email: resident,
    async prepare(ask) {
      const { id: board_id } = (await ask('POST', '/feature/examples/examplesboard/api', { name: 'Full' })).body;
      const { id: column_id } = (await ask('POST', '/feature/examples/examplesboardcolumn/api', { name: 'Full', board_id })).body;
      for (let batch = 0; batch < 16; batch++) await ask('PUT', cards, Array(500).fill({ title: 'Card', column_id }));
      return board_id;
    },
    send: (ask, board) => ask('DELETE', `/feature/examples/examplesboard/api/${board}`),
    status: 200,
  },
};
