import { entityOf, type EntityName } from '../../src/lib/entity';
import { startDevice } from '../../src/lib/offline/testing/device';
import type { Row } from '../database';
import { testYears, Years } from '../testing/years';

/** The audiences whose pages each of them may open, beside those for everybody. */
const people = {
  visitor: { email: undefined, audiences: [] },
  resident: { email: 'resident@example.com', audiences: ['members', 'residents'] },
  staff: { email: 'staff@example.com', audiences: ['members', 'staff'] },
  corporate: { email: 'corporate@example.com', audiences: ['members', 'staff', 'corporate'] },
};
type Person = { email?: string; audiences: string[] };
const [administrator, resident] = ['admin@example.com', people.resident.email];
const audiences = [null, 'public', 'members', 'residents', 'staff', 'corporate', 'administrators'];

const isOpenTo = ({ audiences }: Person, { is_active, security_scheme }: Row) =>
  !!is_active && [null, '', 'public', ...audiences].includes(security_scheme);

/** What a resident answers to these kinds of questions. */
const answers: { [type: string]: (site: Site, options: Row[]) => Row | undefined } = {
  CoreTextFieldQuestionTile: site => ({ text: site.word() }),
  CoreSliderQuestionTile: site => ({ value: site.pick([17, 25]) }),
  CoreRadioButtonQuestionTile: (site, options) => site.pick(options),
};
/** The question whose answers are charted. */
const slider = 'Room temperature';

/** What is known of the site. Its administrator changes any record, and some of these changes are refused. */
class Site extends Years {
  readonly systemPages = this.all('Core.Page').flatMap(({ system, slug }) => (system ? slug : []));
  readonly document: number = this.all('Core.Document').find(({ name }) => name === 'Room check-in')!.id;
  readonly chart = this.all('Core.DocumentEntityTile').find(({ attributes }) => attributes === slider)!.page_tile_id;
  /** The published versions of the document, as they were then. */
  readonly published = new Map<number, string>();
  /** The answers in each submission: the question, as it was called then, and the words. */
  readonly given = new Map<number, [question: string, words: string][]>();
  readonly phone = startDevice();

  all(kind: EntityName, sort = 'id'): Row[] {
    return this.server.records(kind).list({ sort });
  }
  any(kind: EntityName) {
    return this.pick(this.all(kind));
  }
  anybody(): Person {
    return this.pick(Object.values(people));
  }
  place() {
    return { row: this.below(2), column: this.below(2), order: this.below(3) + 1 };
  }

  make(kind: EntityName, values: Row) {
    return this.send(administrator, 'POST', entityOf(kind).urls.admin, values);
  }
  change(kind: EntityName, valuesOf: (one: Row) => Row) {
    const one = this.any(kind);
    return this.send(administrator, 'PUT', `${entityOf(kind).urls.admin}/${one.id}`, valuesOf(one));
  }
  async remove(kind: EntityName) {
    const { id } = this.any(kind);
    const { status } = await this.send(administrator, 'DELETE', `${entityOf(kind).urls.admin}/${id}`);
    if (kind === 'Core.Submission' && status === 200) this.given.delete(id);
  }

  writeLinkTo({ id, slug }: Row) {
    const _page_tile_id = { content_area_id: this.any('Core.Page').content_area_id, ...this.place() };
    return this.make('Core.HtmlTile', { html: `${this.word()} <a href="/${encodeURI(slug)}" id="to${id}">`, _page_tile_id });
  }
  drag({ id, content_area_id }: Row) {
    return this.send(administrator, 'PUT', `/admin/pages/tiles/${content_area_id}`, { tiles: [{ id, ...this.place() }] });
  }

  async versions(): Promise<Row[]> {
    return (await this.ask(resident, 'GET', `/feature/core/coredocument/api/${this.document}?expand=slides|questions`))._versions;
  }
  async answer() {
    const { content_area_id, _questions } = (await this.versions()).findLast(({ published }) => published)!;
    const _submission_datas = _questions.flatMap(({ id, tile_type_id, _tile_type_id: { type }, _question }: Row) => {
      const data = answers[type]?.(this, _question._question_options);
      return data ? { page_tile_id: id, tile_type_id, question_name: _question.name, data } : [];
    });
    const submission = { content_area_id, finished: 1, _submission_datas };
    const { id } = await this.ask(resident, 'POST', entityOf('Core.Submission').urls.front, submission);
    const wordsOf = ({ text, option, value }: Row) => text ?? option ?? String(value);
    this.given.set(
      id,
      _submission_datas.map(({ question_name, data }: Row) => [question_name, wordsOf(data)]),
    );
  }
}

testYears('a site lives through half a year', {
  Ledger: Site,
  seed: 'world',
  fill({ seed, server }) {
    // Written by hand, for people who are not signed in yet.
    server.records('Core.SupermenuLink').remove([server.records('Core.SupermenuLink').first({ text: 'Staff portal' })!.id]);
    server.records('Core.Submission').remove(
      server
        .records('Core.Submission')
        .list()
        .map(({ id }) => id),
    );
    const settings = { metric: 'regularFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 1, default_graph_type: 'bar' };
    seed.save('Core.DocumentEntityTile', { ...settings, attributes: slider, _page_tile_id: {} });
  },
  rounds: 12,
  stepsEach: 10,
  days: 14, // A resident's lease ends in autumn.

  steps: {
    'a page is made': site => site.make('Core.Page', { name: site.word(), slug: `in/${site.word()} & out` }),
    'a page is renamed': site => site.change('Core.Page', () => ({ name: site.word() })),
    'a page moves': site => site.change('Core.Page', () => ({ slug: site.word() })),
    'a page is switched off or on': site => site.change('Core.Page', ({ is_active }) => ({ is_active: 1 - is_active })),
    'a page is opened to others': site => site.change('Core.Page', () => ({ security_scheme: site.pick(audiences) })),
    'a page becomes the home page': site => site.change('Core.Page', () => ({ home_page: 1 })),
    'a page is deleted': site => site.remove('Core.Page'),

    'a text links to a page': site => site.writeLinkTo(site.any('Core.Page')),
    'a text is deleted': site => site.remove('Core.HtmlTile'),
    'a tile is dragged': site => site.drag(site.any('Core.PageTile')),
    'a tile gets another place in its form': site => site.change('Core.Tile', () => site.place()),
    'a tile goes to another page': site => site.change('Core.Tile', () => ({ content_area_id: site.any('Core.Page').content_area_id })),

    async 'a page is put into a menu'(site) {
      const { id, name, slug } = site.any('Core.Page');
      await site.change('Core.SupermenuTile', () => ({ _supermenu_links: [{ text: name, url: `/${slug}`, page_id: id }] }));
    },
    'a link is put under another': site => site.change('Core.SupermenuLink', () => ({ parent_id: site.any('Core.SupermenuLink').id })),
    'a link is taken out again': site => site.change('Core.SupermenuLink', () => ({ parent_id: null })),
    'a link is deleted': site => site.remove('Core.SupermenuLink'),

    'the next version is begun': site => site.send(administrator, 'POST', `${entityOf('Core.Document').urls.admin}/${site.document}`, {}),
    'a version is published': site => site.change('Core.Document', ({ instance_id }) => ({ published: instance_id ? 1 : undefined })),
    'a question is renamed': site => site.change('Core.TextFieldQuestionTile', () => ({ name: site.word() })),
    'a question is deleted': site => site.remove('Core.TextFieldQuestionTile'),
    'a choice is deleted': site => site.remove('Core.RadioButtonQuestionTile'),
    'an option is corrected': site => site.change('Core.QuestionOption', () => ({ option: site.word() })),
    'an option is deleted': site => site.remove('Core.QuestionOption'),
    'a resident answers': site => site.answer(),
    'another resident answers': site => site.answer(),
    'answers are deleted': site => site.remove('Core.Submission'),

    'a custom field is deleted': site => site.remove('Core.DataField'),
    'a step of a workflow is deleted': site => site.remove('Core.WorkflowStepScheme'),
    'a group is deleted': site => site.remove('Core.Group'),
  },

  truths: {
    async 'a page opens for its audience, and for nobody else'(site) {
      const page = site.any('Core.Page');
      const opened = [];
      for (const person of Object.values(people)) {
        const { status } = await site.send(person.email, 'GET', `/${encodeURI(page.slug)}`);
        if (status === 200) opened.push(person);
      }
      return [opened, Object.values(people).filter(person => isOpenTo(person, page))];
    },
    async 'every link that somebody is offered leads to a page that they may open'(site) {
      const person = site.anybody();
      const { email } = person;
      const { slug } = site.pick(site.all('Core.Page').filter(page => isOpenTo(person, page)));
      const { body } = await site.send(email, 'GET', `/${encodeURI(slug)}`);
      const menus: string = body.replace(/<div class="prose">.*?<\/div>/gs, '');
      const links = [...menus.matchAll(/(?:href=|"url":)"(\/[^"]*)"/g)].map(([, address]) => address!.replaceAll('&amp;', '&'));
      const offered = new Set(links);
      if (!email) offered.delete('/'); // Where it is for members, a visitor signs in first.
      const closed = [];
      for (const address of offered) if ((await site.send(email, 'GET', address)).status !== 200) closed.push(address);
      return [closed, []];
    },
    async 'who may not open a page finds its words nowhere'(site) {
      const person = site.anybody();
      const shown = [...site.all('Core.Page').filter(page => isOpenTo(person, page)), ...site.all('Core.Layout')];
      const lists = ['page/api?expand=html|childs', 'htmltile/api', 'pagetile/api?expand=tile_type_id', 'supermenulink/api?expand=page_id'];
      let found = '';
      for (const list of lists) found += JSON.stringify((await site.send(person.email, 'GET', `/feature/core/core${list}`)).body);
      const hidden = site.all('Core.HtmlTile').filter(({ page_tile_id }) => {
        const { content_area_id } = site.server.records('Core.PageTile').get(page_tile_id);
        return !shown.some(one => one.content_area_id === content_area_id);
      });
      return [hidden.flatMap(({ html }) => /^word\d+x/.exec(html) ?? []).filter(word => found.includes(word)), []];
    },
    'a link in a text follows its page'(site) {
      const pages = new Map(site.all('Core.Page').map(({ id, slug }) => [id, `/${encodeURI(slug)}`]));
      const links = site.all('Core.HtmlTile').flatMap(({ html }) => [...html.matchAll(/href="([^"]*)" id="to(\d+)"/g)]);
      const leading = links.map(([, address, page]) => ({ address, page: Number(page) })).filter(({ page }) => pages.has(page));
      return [leading.map(({ address }) => address), leading.map(({ page }) => pages.get(page))];
    },
    'the client finds the pages that it needs'(site) {
      const open = site.all('Core.Page').flatMap(({ is_active, slug }) => (is_active ? slug : []));
      return [site.systemPages.filter(slug => !open.includes(slug)), []];
    },
    'the tiles of a cell are numbered from 1'(site) {
      const cells = new Map<string, number[]>();
      for (const { content_area_id, parent_id, row, column, order } of site.all('Core.PageTile', 'order')) {
        const cell = [content_area_id, parent_id, row || 0, column || 0].join();
        if (content_area_id) cells.set(cell, [...(cells.get(cell) ?? []), order]); // The others stand on no page.
      }
      const orders = [...cells.values()];
      return [orders, orders.map(tiles => tiles.map((_, index) => index + 1))];
    },

    async 'a published version stays as it was'(site) {
      const now = new Map<number, string>();
      for (const { id, published, _slides, _questions } of await site.versions()) {
        if (published) now.set(id, JSON.stringify([_slides, _questions]).replace(/"modified":"[^"]*"/g, ''));
      }
      const known = [...now].map(([id, content]) => [id, site.published.get(id) ?? content]);
      for (const [id, content] of now) site.published.set(id, content);
      return [[...now], known];
    },
    async 'an answer reads as it was given, in the list and in the export'(site) {
      const ids = [...site.given.keys()];
      const query = ids.map(id => `submissionsId[]=${id}`).join('&');
      const [headings, ...rows] = await site.ask(
        administrator,
        'GET',
        `/feature/core/coredocument/exportToCsv?id=${site.document}&${query}`,
      );
      const exported = rows.map(([id, , ...cells]: any[]) => [
        id,
        cells.flatMap((words, index) => (words === null ? [] : [[headings[index + 2], words]])),
      ]);
      const listed = [];
      for (const id of ids) {
        const { plainhtml } = await site.ask(administrator, 'GET', `/feature/core/coresubmission/api/${id}?expand=plainhtml`);
        const read = [...plainhtml.matchAll(/<dt>(.*?)<\/dt><dd class=""><p>(.*?)<\/p>/g)];
        listed.push([id, read.map(([, name, words]) => [name, words])]);
      }
      return [
        { exported: Object.fromEntries(exported), listed },
        { exported: Object.fromEntries(site.given), listed: [...site.given] },
      ];
    },
    async 'the chart adds up the answers'(site) {
      const { data } = await site.ask(administrator, 'GET', `/admin/core/coredocumententitytile/data/${site.chart}`);
      return [data.datasets[0].data[0], [...site.given.values()].flat().reduce((sum, [, words]) => sum + (Number(words) || 0), 0)];
    },
    async 'a phone has the pages that the server has'(site) {
      const { copy } = await site.phone;
      site.site.as(resident);
      await copy.synchronise({ entities: [entityOf('Core.Page')] });
      const shown = (rows: Row[]) => Object.fromEntries(rows.map(({ id, slug, html }) => [id, slug + html]));
      return [
        shown(await copy.tables.runSql(`SELECT * FROM ${entityOf('Core.Page').table} WHERE destroyed IS NULL`)),
        shown(await site.ask(resident, 'GET', '/feature/core/corepage/api?expand=html')),
      ];
    },
  },
});
