import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { entityOf, type EntityName } from '../../src/lib/entity';
import { startDevice } from '../../src/lib/offline/testing/device';
import type { Row } from '../database';
import { pairsOf, storedEntities } from '../records';
import { testServer } from '../testing';

// SEEDS=1000 plays more years; SEED=77 SEEDS=1 plays one of them again.
const [firstSeed, seeds] = [Number(process.env.SEED ?? 1), Number(process.env.SEEDS ?? 1)];

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterAll(() => void vi.useRealTimers());

/** The audiences whose pages each of them may open, beside those for everybody. */
const people = {
  visitor: [],
  resident: ['members', 'residents'],
  staff: ['members', 'staff'],
  corporate: ['members', 'staff', 'corporate'],
};
type Who = keyof typeof people;
const audiences = [null, 'public', 'members', 'residents', 'staff', 'corporate', 'administrators'];

/** What an administrator changes in a record of some kind. Each is picked by lot, and some are refused. */
const changes: [kind: EntityName, step: string, change: (year: Year, one: Row) => Row][] = [
  ['Core.Page', 'is renamed', year => ({ name: year.word() })],
  ['Core.Page', 'moves', year => ({ slug: year.word() })],
  ['Core.Page', 'is switched off or on', (_, { is_active }) => ({ is_active: 1 - is_active })],
  ['Core.Page', 'is opened to others', year => ({ security_scheme: year.pick(audiences) })],
  ['Core.Page', 'becomes the home page', () => ({ home_page: 1 })],
  ['Core.Tile', 'gets another place in its form', year => year.place()],
  ['Core.Tile', 'goes to another page', year => ({ content_area_id: year.any('Core.Page').content_area_id })],
  ['Core.SupermenuLink', 'is put under another', year => ({ parent_id: year.any('Core.SupermenuLink').id })],
  ['Core.SupermenuLink', 'is taken out again', () => ({ parent_id: null })],
  ['Core.Document', 'is published', (_, { instance_id }) => ({ published: instance_id ? 1 : undefined })],
  ['Core.TextFieldQuestionTile', 'is renamed', year => ({ name: year.word() })],
  ['Core.QuestionOption', 'is corrected', year => ({ option: year.word() })],
];

const deleted = `Page HtmlTile SupermenuLink TextFieldQuestionTile RadioButtonQuestionTile QuestionOption Submission DataField
  WorkflowStepScheme Group`.split(/\s+/);

const steps: { [step: string]: (year: Year) => unknown } = {
  ...Object.fromEntries(changes.map(([kind, step, change]) => [`${kind} ${step}`, year => year.change(kind, one => change(year, one))])),
  ...Object.fromEntries(deleted.map(name => [`Core.${name} is deleted`, year => year.remove(`Core.${name}` as EntityName)])),
  'a page is made': year => year.save('Core.Page', { name: year.word(), slug: `in/${year.word()} & out` }),
  'a text links to a page': year => year.write(year.any('Core.Page')),
  'a tile is dragged': year => year.drag(year.any('Core.PageTile')),
  'a page is put into a menu': year => year.offer(year.any('Core.Page')),
  'the next version is begun': year => year.ask('POST', `${entityOf('Core.Document').urls.admin}/${year.document}`, {}),
  'a resident answers': year => year.answer(),
  'another resident answers': year => year.answer(),
};

/** What a resident answers to these kinds of questions. */
const answers: { [type: string]: (year: Year, options: Row[]) => Row | undefined } = {
  CoreTextFieldQuestionTile: year => ({ text: year.word() }),
  CoreSliderQuestionTile: year => ({ value: year.pick([17, 25]) }),
  CoreRadioButtonQuestionTile: (year, options) => year.pick(options),
};
/** The question whose answers are charted. */
const slider = 'Room temperature';

const truths: { [truth: string]: (year: Year, who: Who) => unknown } = {
  async 'every link that somebody is offered leads to a page that they may open'(year, who) {
    const offered = new Set(['/']);
    for (const { slug, ...page } of [year.any('Core.Page'), year.any('Core.Page'), year.any('Core.Page')]) {
      const { status, body } = await year.site.request('GET', `/${encodeURI(slug)}`);
      expect([slug, status === 200]).toEqual([slug, isOpenTo(who, page)]);
      const menus = status === 200 ? body.replace(/<div class="prose">.*?<\/div>/gs, '') : '';
      for (const [, address] of menus.matchAll(/(?:href=|"url":)"(\/[^"]*)"/g)) offered.add(address.replaceAll('&amp;', '&'));
    }
    if (who === 'visitor') offered.delete('/'); // Where it is for members, a visitor signs in first.
    for (const address of offered) expect([address, (await year.site.request('GET', address)).status]).toEqual([address, 200]);
  },
  'a link in a text follows its page'(year) {
    const links = year.all('Core.HtmlTile').flatMap(({ html }) => [...html.matchAll(/href="([^"]*)" id="to(\d+)"/g)]);
    for (const { id, slug } of year.all('Core.Page'))
      for (const [, address, to] of links) if (Number(to) === id) expect(address).toBe(`/${encodeURI(slug)}`);
  },
  'the client finds the pages that it needs'(year) {
    const active = year.all('Core.Page').filter(({ is_active }) => is_active);
    expect(active.map(({ slug }) => slug)).toEqual(expect.arrayContaining(year.needed));
  },
  'the tiles of a cell are numbered from 1'(year) {
    const counts = new Map<string, number>();
    for (const { content_area_id, parent_id, row, column, order } of year.all('Core.PageTile', 'order')) {
      if (!content_area_id) continue; // It stands on no page.
      const cell = [content_area_id, parent_id, row || 0, column || 0].join();
      counts.set(cell, (counts.get(cell) ?? 0) + 1);
      expect([cell, order]).toEqual([cell, counts.get(cell)]);
    }
  },
  'nothing points at a record that is gone'({ site }) {
    for (const entity of storedEntities())
      for (const { key, field } of entity.relations.filter(({ field }) => !field.computed && !field.snapshot)) {
        const { table, other, place } = pairsOf(entity, key);
        const isGone = `"${other}" > 0 AND "${other}" NOT IN (SELECT id FROM ${entityOf(field.to).table})`;
        if (place === 'here' || place === 'between')
          expect([table, site.server.database.all(`SELECT * FROM ${table} WHERE ${isGone}`)]).toEqual([table, []]);
      }
  },
  async 'a published version stays as it was'(year) {
    for (const { id, published, _slides, _questions } of await year.versions()) {
      const now = JSON.stringify([_slides, _questions]).replace(/"modified":"[^"]*"/g, '');
      if (published) expect(now).toBe(year.published.get(id) ?? now);
      if (published) year.published.set(id, now);
    }
  },
  async 'each answer reads as it was given, in the list, the export and the chart'(year) {
    year.as('administrator');
    const ids = [...year.given.keys()].map(id => `submissionsId[]=${id}`).join('&');
    const [headings, ...rows] = (await year.site.request('GET', `/feature/core/coredocument/exportToCsv?id=${year.document}&${ids}`)).body;
    expect(rows).toHaveLength(year.given.size);
    for (const [id, , ...cells] of rows) {
      const { plainhtml } = (await year.site.request('GET', `/feature/core/coresubmission/api/${id}?expand=plainhtml`)).body;
      const read = [...plainhtml.matchAll(/<dt>(.*?)<\/dt><dd class=""><p>(.*?)<\/p>/g)].map(([, name, words]) => [name, words]);
      const exported = cells.flatMap((words: string | null, index: number) => (words === null ? [] : [[headings[index + 2], words]]));
      expect([read, exported]).toEqual([year.given.get(id), year.given.get(id)]);
    }
    const { body } = await year.site.request('GET', `/admin/core/coredocumententitytile/data/${year.chart}`);
    expect(body.data.datasets[0].data[0]).toBe([...year.given.values()].flat().reduce((sum, [, words]) => sum + (Number(words) || 0), 0));
  },
  async 'a phone has the pages that the server has'(year) {
    year.as('resident');
    await year.phone.synchronise({ entities: [entityOf('Core.Page')] });
    const shown = (rows: Row[]) => new Map(rows.map(({ id, slug, html }) => [id, slug + html]));
    const { body } = await year.site.request('GET', '/feature/core/corepage/api?expand=html');
    expect(shown(await year.phone.tables.runSql(`SELECT * FROM ${entityOf('Core.Page').table} WHERE destroyed IS NULL`))).toEqual(
      shown(body),
    );
  },
  async 'who may not open a page finds its words nowhere'(year, who) {
    const shown = [...year.all('Core.Page').filter(page => isOpenTo(who, page)), ...year.all('Core.Layout')];
    const open = new Set(shown.map(one => one.content_area_id));
    const lists = 'page/api?expand=html|childs htmltile/api pagetile/api?expand=tile_type_id supermenulink/api?expand=page_id'.split(' ');
    const answers = await Promise.all(lists.map(list => year.site.request('GET', `/feature/core/core${list}`)));
    const found = JSON.stringify(answers.map(({ body }) => body));
    for (const { html, page_tile_id } of year.all('Core.HtmlTile')) {
      const [word] = /^~\d+~/.exec(html) ?? [];
      if (word && !open.has(year.site.server.records('Core.PageTile').get(page_tile_id).content_area_id)) expect(found).not.toContain(word);
    }
  },
};
const isOpenTo = (who: Who, { is_active, security_scheme }: Row) =>
  !!is_active && [null, '', 'public', ...people[who]].includes(security_scheme);

/** The same seed gives the same year. */
class Year {
  readonly log: string[] = [];
  readonly published = new Map<number, string>();
  /** The answers in each submission: the question, as it was called then, and the words. */
  readonly given = new Map<number, string[][]>();
  phone!: Awaited<ReturnType<typeof startDevice>>['copy'];
  private time = Date.parse('2026-01-10T10:00:00Z');
  private written = 0;
  readonly site = (vi.setSystemTime(this.time), testServer({ seed: 'world' }));
  readonly needed = this.all('Core.Page').flatMap(({ system, slug }) => (system ? slug : []));
  readonly document: number = this.all('Core.Document').find(({ name }) => name === 'Room check-in')!.id;
  readonly chart: number;

  constructor(private state: number) {
    const { seed, server } = this.site;
    // Written by hand, for people who are not signed in yet.
    server.records('Core.SupermenuLink').remove([server.records('Core.SupermenuLink').first({ text: 'Staff portal' })!.id]);
    server.records('Core.Submission').remove(this.all('Core.Submission').map(({ id }) => id));
    const settings = { metric: 'regularFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 1 };
    this.chart = seed.save('Core.DocumentEntityTile', {
      ...settings,
      attributes: slider,
      default_graph_type: 'bar',
      _page_tile_id: {},
    }).page_tile_id;
  }

  pick<T>(from: readonly T[]) {
    this.state = (this.state * 48_271) % 2_147_483_647;
    return from[this.state % from.length]!;
  }
  word() {
    return `~${++this.written}~`;
  }
  place() {
    return { row: this.pick([0, 1]), column: this.pick([0, 1]), order: this.pick([1, 2, 3]) };
  }
  all(kind: EntityName, sort = 'id'): Row[] {
    return this.site.server.records(kind).list({ sort });
  }
  any(kind: EntityName) {
    return this.pick(this.all(kind));
  }
  as(who: Who | 'administrator') {
    const name = who === 'administrator' ? 'admin' : who;
    this.site.as(who === 'visitor' ? undefined : `${name}@example.com`);
  }

  async ask(method: string, address: string, body?: Row) {
    const answer = await this.site.request(method, address, body);
    this.log.push(`  ${method} ${address} ${JSON.stringify(body)}: ${answer.status} ${answer.body.message ?? ''}`);
    expect(answer.status).toBeLessThan(500);
    return answer;
  }
  save(kind: EntityName, values: Row, id?: number) {
    const { admin } = entityOf(kind).urls;
    return id ? this.ask('PUT', `${admin}/${id}`, values) : this.ask('POST', admin, values);
  }
  change(kind: EntityName, change: (one: Row) => Row) {
    const one = this.any(kind);
    return one && this.save(kind, change(one), one.id);
  }
  async remove(kind: EntityName) {
    const one = this.any(kind);
    const { status } = one ? await this.ask('DELETE', `${entityOf(kind).urls.admin}/${one.id}`) : {};
    if (kind === 'Core.Submission' && status === 200) this.given.delete(one.id);
  }
  write({ id, slug }: Row) {
    const _page_tile_id = { content_area_id: this.any('Core.Page').content_area_id, ...this.place() };
    return this.save('Core.HtmlTile', { html: `${this.word()} <a href="/${encodeURI(slug)}" id="to${id}">`, _page_tile_id });
  }
  drag({ id, content_area_id }: Row) {
    return this.ask('PUT', `/admin/pages/tiles/${content_area_id}`, { tiles: [{ id, ...this.place() }] });
  }
  offer({ id, name, slug }: Row) {
    const _supermenu_links = [{ text: name, url: `/${slug}`, page_id: id }];
    return this.change('Core.SupermenuTile', () => ({ _supermenu_links }));
  }

  async versions(): Promise<Row[]> {
    this.as('resident');
    return (await this.site.request('GET', `/feature/core/coredocument/api/${this.document}?expand=slides|questions`)).body._versions;
  }
  async answer() {
    const { content_area_id, _questions } = (await this.versions()).findLast(({ published }) => published)!;
    const _submission_datas = _questions.flatMap(({ id, tile_type_id, _tile_type_id: { type }, _question }: Row) => {
      const data = answers[type]?.(this, _question._question_options);
      return data ? { page_tile_id: id, tile_type_id, question_name: _question.name, data } : [];
    });
    const { body } = await this.ask('POST', entityOf('Core.Submission').urls.front, { content_area_id, finished: 1, _submission_datas });
    const wordsOf = ({ text, option, value }: Row) => text ?? option ?? String(value);
    const given = _submission_datas.map(({ question_name, data }: Row) => [question_name, wordsOf(data)]);
    this.given.set(body.id, given);
  }

  async month() {
    vi.setSystemTime((this.time += 28 * 86_400_000));
    for (let count = 0; count < 10; count++) {
      const [step, take] = this.pick(Object.entries(steps));
      this.log.push(step);
      this.as('administrator');
      await take(this);
    }
    for (const [truth, isTrue] of Object.entries(truths)) {
      const who = this.pick(Object.keys(people) as Who[]);
      this.log.push(`Is it true for the ${who} that ${truth}?`);
      this.as(who);
      await isTrue(this, who);
    }
  }
}

test(`a site stays whole through ${seeds} years of changes`, { timeout: 0 }, async () => {
  for (let seed = firstSeed; seed < firstSeed + seeds; seed++) {
    const year = new Year(seed * 104_729);
    year.phone = (await startDevice()).copy;
    try {
      for (let month = 0; month < 12; month++) await year.month();
    } catch (problem) {
      throw new Error(`To see it again: SEED=${seed} SEEDS=1\n${year.log.slice(-40).join('\n')}`, { cause: problem });
    }
    year.site.server.close();
  }
});
