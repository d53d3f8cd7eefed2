/*
 * Lets a whole site live through random changes by an administrator, residents, staff and a phone
 * that is offline at times, and checks after them that the site still agrees with itself. The
 * ledger sends the requests and remembers what the server must not lose: published versions,
 * answers and custom values. Steps draw their records at random, and many may be refused, so the
 * ledger is changed after success. Each truth gives a pair: what was found, and what it should
 * equal, worked out from the ledger or from the stored records.
 */
import { entityOf, kindOfTile, type EntityName } from '../../src/lib/entity';
import { recordOf } from '../../src/lib/data';
import { startDevice } from '../../src/lib/offline/testing/device';
import type { Row } from '../database';
import { storedEntities } from '../records';
import { testYears, Years } from '../testing/years';

/** The audiences whose pages each of them may open, beside those for everybody. */
const people = {
  visitor: { email: undefined, audiences: [] },
  resident: { email: 'resident@example.com', audiences: ['members', 'residents'] },
  staff: { email: 'staff@example.com', audiences: ['members', 'staff'] },
  corporate: { email: 'corporate@example.com', audiences: ['members', 'staff', 'corporate'] },
};
/**
 * A list of pairs and not a map, because two questions can have the same name, for example after a
 * slide was copied.
 */
type Answers = [question: string, words: string][];
type Person = { email?: string; audiences: string[] };
const [administrator, resident, staff] = ['admin@example.com', people.resident.email, people.staff.email];
/**
 * null and "public" both stand for everybody. "administrators" is in none of the lists of people
 * above, so such a page must stay closed to all four.
 */
const audiences = [null, 'public', 'members', 'residents', 'staff', 'corporate', 'administrators'];

const [wishes, runs] = [entityOf('Examples.RoomChange').urls.front, entityOf('Core.WorkflowInstance').urls.front];
/** Kinds of which the ledger knows nothing. Whoever is sent for must not be deleted either. */
const others = storedEntities().filter(({ name }) => !/User|Member|Document|Submission|Data|Student|Staff|Manager|Administator/.test(name));
/** What a phone keeps for the time without a connection. */
const kept = ['Core.Page', 'Core.Submission'] as const;

/**
 * A page that is switched off is closed to everybody, whatever its audience. A page for "staff" is
 * open to staff and corporate, whose lists have that word, but not to a resident.
 */
const isOpenTo = ({ audiences }: Person, { is_active, security_scheme }: Row) =>
  !!is_active && [null, '', 'public', ...audiences].includes(security_scheme);

/** What a resident answers to these kinds of questions. */
const answers: { [type: string]: (site: Site, options: Row[]) => Row } = {
  // Each answer has the form that its type of question stores: an object with a text or a value,
  // the chosen option itself, or a list of files. A type without an entry gets no answer.
  CoreTextFieldQuestionTile: site => ({ text: site.word() }),
  // These are the answers that read as numbers, which the truth about the chart relies on.
  CoreSliderQuestionTile: site => ({ value: site.pick([17, 25]) }),
  CoreRadioButtonQuestionTile: (site, options) => site.pick(options),
  // The file is new, so its id is 0 and its content is sent along as a data address.
  CoreFileUploadQuestionTile: site => [{ id: 0, name: `${site.word()}.txt`, data: `data:text/plain;base64,${btoa('A photo')}` }],
};
/**
 * The order tells the forms apart: a list of files has an entry 0, a text has `text`, an option
 * has `option`, and what is left has a value. A slider at 17 gives the text "17".
 */
const wordsOf = (data: any): string => data[0]?.name ?? data.text ?? data.option ?? String(data.value);
/** The question whose answers are charted. */
const slider = 'Room temperature';

/** What is known of the site. Its administrator changes any record, and some of these changes are refused. */
class Site extends Years {
  /**
   * Read once, when the ledger is made, so that later changes can be measured against it. The
   * empty list drops pages without the system mark.
   */
  readonly systemPages = this.all('Core.Page').flatMap(({ system, slug }) => (system ? slug : []));
  readonly document: number = this.all('Core.Document').find(({ name }) => name === 'Room check-in')!.id;
  /**
   * Making the ledger fails if no tile charts the slider, so such a tile has to be stored before.
   * `fill` saves one.
   */
  readonly chart = this.all('Core.DocumentEntityTile').find(({ attributes }) => attributes === slider)!.page_tile_id;
  /** The published versions of the document, as they were then. */
  readonly published = new Map<number, string>();
  /** The answers in each submission: the question, as it was called then, and the words. */
  readonly given = new Map<number, Answers>();
  /** The values of the custom fields of each wish for another room, as "wish field": "value". */
  readonly filledIn = new Map<string, string>();
  /** The resident's, which has a connection now and then. */
  readonly phone = startDevice();
  /** What was answered there since, and the version that was shown there last. */
  unsent: Answers[] = [];
  shown?: Row;

  /**
   * Reads the stored records directly and not by a request, so no person's rights come into it.
   */
  all(kind: EntityName, sort = 'id'): Row[] {
    return this.server.records(kind).list({ sort });
  }
  /** What is new is changed more often than the rest. */
  any(kind: EntityName): Row {
    // One draw decides between all ids and the last six. With ten records, the tenth can come from
    // either choice, but the first only from all ids.
    const ids = this.server.database.column(`SELECT id FROM ${entityOf(kind).table} ORDER BY id`);
    return this.server.records(kind).get(this.pick(this.below(2) ? ids : ids.slice(-6)));
  }
  anybody(): Person {
    return this.pick(Object.values(people));
  }
  /**
   * Two rows, two columns and the orders 1 to 3 are few enough that tiles often meet in one cell
   * under one number. That puts the numbering of cells to the test.
   */
  place() {
    return { row: this.below(2), column: this.below(2), order: this.below(3) + 1 };
  }

  /**
   * Uses `send`, whose answer has the status, so a refusal is an ordinary outcome for a step.
   */
  make(kind: EntityName, values: Row) {
    return this.send(administrator, 'POST', entityOf(kind).urls.admin, values);
  }
  /**
   * `valuesOf` gets the record as it is, so that a step can turn a value over, as the one does
   * that switches a page off or on.
   */
  change(kind: EntityName, valuesOf: (one: Row) => Row, one = this.any(kind)) {
    return this.send(administrator, 'PUT', `${entityOf(kind).urls.admin}/${one.id}`, valuesOf(one));
  }
  async remove(kind: EntityName, { id }: Row = this.any(kind)) {
    const { status } = await this.send(administrator, 'DELETE', `${entityOf(kind).urls.admin}/${id}`);
    const isGone = status === 200;
    // The answers are forgotten only when the server has deleted the submission. After a refusal
    // they must still be found in the export.
    if (isGone && kind === 'Core.Submission') this.given.delete(id);
    return isGone;
  }

  /**
   * The text starts with a word of its own, by which it can be found where it should not be. The
   * link has the id of its page in its `id`, because its address may change when the page moves.
   */
  writeLinkTo({ id, slug }: Row) {
    const _page_tile_id = { content_area_id: this.any('Core.Page').content_area_id, ...this.place() };
    return this.make('Core.HtmlTile', { html: `${this.word()} <a href="/${encodeURI(slug)}" id="to${id}">`, _page_tile_id });
  }
  /**
   * The address names the area in which the tile is already, so a drag changes its cell, its order
   * or its parent, but not its page.
   */
  drag({ id, content_area_id }: Row, parent_id?: number) {
    return this.send(administrator, 'PUT', `/admin/pages/tiles/${content_area_id}`, { tiles: [{ id, parent_id, ...this.place() }] });
  }

  /**
   * Different people see different versions: the resident is the default, and the administrator is
   * given where the version that is being written counts too.
   */
  async versions(email = resident, expand = 'questions'): Promise<Row[]> {
    return (await this.ask(email, 'GET', `${entityOf('Core.Document').urls.front}/${this.document}?expand=${expand}`))._versions;
  }
  async currentVersion() {
    // The versions are taken as listed from old to new, so the last published one is current. A
    // version still being written after it is passed over.
    return (await this.versions()).findLast(({ published }) => published)!;
  }
  /** The version that is being written; where there is none, the current one, which stays as it is. */
  async newestVersion() {
    return (await this.versions(administrator)).at(-1)!;
  }
  /**
   * Gives the kind and the record in the order in which `change` and `remove` need them. The kind
   * must be found from the type of the tile, because each type of question is stored as its own
   * kind.
   */
  async question(): Promise<[EntityName, Row]> {
    const { _question, _tile_type_id: type } = this.pick<Row>((await this.newestVersion())._questions);
    return [kindOfTile(type)!.name, _question];
  }
  async option() {
    const { _questions } = await this.newestVersion();
    // Questions without options add nothing to the choice.
    return this.pick<Row>(_questions.flatMap(({ _question }: Row) => _question._question_options ?? []));
  }
  async slide() {
    const { _questions } = await this.newestVersion();
    // A slide is found through a question on it, whose parent is the tile of the slide. A slide
    // without questions is therefore never drawn, and one with many is drawn more often.
    return this.server.records('Core.SlideBuilderTile').first({ page_tile_id: this.pick<Row>(_questions).parent_id })!;
  }
  async copySlide() {
    const slides = entityOf('Core.SlideBuilderTile').urls.admin;
    const query = 'expand=page_tile_id|children|skip_logics|show_logic_id&action=duplicate';
    // Reads the slide with its tile, children and rules in one request, so that the copy can be
    // sent whole.
    const source = await this.ask(administrator, 'GET', `${slides}/${(await this.slide()).id}?${query}`);
    // The ids of the slide and its tile are emptied, and so is the link between them. With the old
    // ones, the request would name the records of the source instead of new ones.
    const _page_tile_id = { ...source._page_tile_id, id: null };
    await this.send(administrator, 'POST', slides, { ...source, id: null, page_tile_id: null, _page_tile_id });
  }

  /** A submission to this version, and the words in it. */
  answersTo({ content_area_id, _questions }: Row): [submission: Row, Answers] {
    // Works on the version that is handed in and does not ask for a newer one, so that the phone
    // can answer what it was shown earlier. The name of the question goes along as it is called
    // there.
    const _submission_datas: Row[] = _questions.flatMap(({ id, tile_type_id, _tile_type_id: { type }, _question }: Row) => {
      const data = answers[type]?.(this, _question._question_options);
      return data ? { page_tile_id: id, tile_type_id, question_name: _question.name, data } : [];
    });
    // Made from the data that is sent, so both have the same answers in the same order. A slider
    // at 25 becomes ["Room temperature", "25"].
    const given = _submission_datas.map(({ question_name, data }): Answers[number] => [question_name, wordsOf(data)]);
    return [{ content_area_id, finished: 1, _submission_datas }, given];
  }
  async answer() {
    const [submission, given] = this.answersTo(await this.currentVersion());
    const { id } = await this.ask(resident, 'POST', entityOf('Core.Submission').urls.front, submission);
    // The id is known once the server has answered. The entry must be made right then, since
    // `connectPhone` takes each submission without one for the phone's.
    this.given.set(id, given);
  }
  async answerOnPhone() {
    // The version is fetched for the first answer and kept until the phone is connected again. If
    // another one is published meanwhile, the resident still answers the old one.
    this.shown ??= await this.currentVersion();
    const [submission, given] = this.answersTo(this.shown);
    // The device has to be ready before the record is saved.
    await this.phone;
    await recordOf('Core.Submission', submission).save();
    this.unsent.push(given);
  }
  /**
   * Sends what was answered offline and finds out which ids it got. The order counts: the resident
   * signs in, the copy is synchronised, and only then are the new submissions looked up and the
   * phone shown the current version.
   */
  async connectPhone() {
    const { copy } = await this.phone;
    this.signIn(resident);
    const { refused, problem } = await copy.synchronise({ entities: kept.map(entityOf) });
    // What the ledger does not know yet has come from the phone. The list is sorted by id and the
    // answers are kept in the order in which they were given, so they match by position: of the
    // new ids 41 and 42, the first gets `unsent[0]` and the second `unsent[1]`.
    const arrived = this.all('Core.Submission').filter(({ id }) => !this.given.has(id));
    arrived.forEach(({ id }, index) => this.given.set(id, this.unsent[index]!));
    this.unsent = [];
    this.shown = await this.currentVersion();
    return { copy, refused, problem };
  }

  makeWish() {
    return this.ask(staff, 'POST', wishes, { name: this.word(), from_room: '1', move_date: '2026-12-01' });
  }
  /** Starts the workflow of a wish, or takes it to one of the next steps. */
  async moveOn() {
    // A wish with a run moves on. One without starts a run if its kind has a scheme, and else
    // nothing happens.
    const { id, workflow_instance_id: run, workflow_scheme_id } = this.any('Examples.RoomChange');
    if (run) {
      const { _available_transitions, _current_step_instance } = await this.ask(staff, 'GET', `${runs}/${run}?expand=workflow`);
      const move = { command: 'update_workflow_status', new_transition: this.pick(_available_transitions), _current_step_instance };
      await this.ask(staff, 'PUT', `${runs}/${run}`, move);
    } else if (workflow_scheme_id) {
      const { status, body } = await this.send(staff, 'POST', runs, { workflow_scheme_id, command: 'start_workflow' });
      // Starting a run does not link it. Without this second request the wish would be without a
      // run, and the next call would start another.
      if (status === 200) await this.ask(staff, 'PUT', `${wishes}/${id}`, { workflow_instance_id: body.id });
    }
  }

  /** As the form does: with all fields that it shows. */
  async fillIn() {
    const address = `${wishes}/${this.any('Examples.RoomChange').id}?expand=data_sets|data_submissions`;
    const { id, _data_sets } = await this.ask(staff, 'GET', address);
    // Every field of every set gets a new word, so no earlier value of a field that is shown
    // survives in the ledger.
    const _data_submissions = _data_sets.map((set: Row) => ({
      data_set_id: set.id,
      _data_submission_datas: set._data_fields.map((field: Row) => ({ data_field_id: field.id, data: this.word() })),
    }));
    await this.ask(staff, 'PUT', address, { _data_submissions });
    for (const { data_field_id, data } of _data_submissions.flatMap((one: Row) => one._data_submission_datas))
      this.filledIn.set(`${id} ${data_field_id}`, data);
  }
  async removeField(field: Row) {
    // Keys end with the field, so all wishes lose their value for it at once.
    if (await this.remove('Core.DataField', field)) this.forget(key => key.endsWith(` ${field.id}`));
  }
  forget(isGone: (key: string) => boolean) {
    for (const key of this.filledIn.keys()) if (isGone(key)) this.filledIn.delete(key);
  }
}

testYears('a site lives through half a year', {
  Ledger: Site,
  seed: 'world',
  // Clears away what the ledger could not know about, and adds the chart that it looks for.
  fill({ seed, server }) {
    // Written by hand, for people who are not signed in yet.
    server.records('Core.SupermenuLink').remove([server.records('Core.SupermenuLink').first({ text: 'Staff portal' })!.id]);
    // `given`, `filledIn` and the truths about them start from nothing, so seeded submissions
    // would look like answers that nobody gave.
    for (const records of [server.records('Core.Submission'), server.records('Core.DataSubmission')])
      records.remove(records.list().map(({ id }) => id));
    // The truth about the chart reads a single point, so all answers have to fall into one. These
    // settings ask for one entry over a long span.
    const settings = { metric: 'regularFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 1, default_graph_type: 'bar' };
    seed.save('Core.DocumentEntityTile', { ...settings, attributes: slider, _page_tile_id: {} });
  },
  rounds: 12,
  stepsEach: 20,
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
    // Source and target are drawn independently and can be the same page. Unlike a drag, this
    // changes the area of the tile and gives no cell.
    async 'a tile goes to another page'(site) {
      const [from, to] = [site.any('Core.Page').content_area_id, site.any('Core.Page').content_area_id];
      const tile = site.pick(site.all('Core.PageTile').filter(({ content_area_id }) => content_area_id === from));
      await site.change('Core.Tile', () => ({ content_area_id: to }), tile);
    },

    // The link has both the address and the id of the page, so it can still be led to its page
    // after that has moved.
    async 'a page is put into a menu'(site) {
      const { id, name, slug } = site.any('Core.Page');
      await site.change('Core.SupermenuTile', () => ({ _supermenu_links: [{ text: name, url: `/${slug}`, page_id: id }] }));
    },
    'a link is put under another': site => site.change('Core.SupermenuLink', () => ({ parent_id: site.any('Core.SupermenuLink').id })),
    'a link is taken out again': site => site.change('Core.SupermenuLink', () => ({ parent_id: null })),
    'a link is deleted': site => site.remove('Core.SupermenuLink'),

    'the next version is begun': site => site.send(administrator, 'POST', `${entityOf('Core.Document').urls.admin}/${site.document}`, {}),
    'a version is published': site => site.change('Core.Document', ({ instance_id }) => ({ published: instance_id ? 1 : undefined })),
    // The new question goes next to an existing one, with the same area and the same parent, so
    // that it stands on a slide of the newest version.
    async 'a question is added'(site) {
      const { content_area_id, parent_id } = site.pick<Row>((await site.newestVersion())._questions);
      await site.make('Core.TextFieldQuestionTile', { name: site.word(), _page_tile_id: { content_area_id, parent_id } });
    },
    async 'a question is renamed'(site) {
      const [kind, question] = await site.question();
      await site.change(kind, () => ({ name: site.word() }), question);
    },
    'a question is deleted': async site => site.remove(...(await site.question())),
    'an option is corrected': async site => site.change('Core.QuestionOption', () => ({ option: site.word() }), await site.option()),
    'an option is deleted': async site => site.remove('Core.QuestionOption', await site.option()),
    // Both draws are from one version, so the tile stays in its document. The target is the slide
    // of the second question, which may be the one it stands on already.
    async 'a question goes to another slide'(site) {
      const { _questions } = await site.newestVersion();
      await site.drag(site.pick(_questions), site.pick<Row>(_questions).parent_id);
    },
    'a slide is copied': site => site.copySlide(),
    'a slide is deleted': async site => site.remove('Core.SlideBuilderTile', await site.slide()),
    'the next version is given up': site =>
      site.remove('Core.Document', site.pick(site.all('Core.Document').filter(one => one.instance_id && !one.published))),
    'a resident answers': site => site.answer(),
    'another resident answers': site => site.answer(),
    'answers are deleted': site => site.remove('Core.Submission'),

    'a resident answers without a connection': site => site.answerOnPhone(),
    'their phone is connected again': site => site.connectPhone(),

    'a wish for another room is written down': site => site.makeWish(),
    'staff work on a wish': site => site.moveOn(),
    'staff work on another': site => site.moveOn(),
    'staff work on one more': site => site.moveOn(),
    // The id is drawn first, because it is needed again after the record has gone.
    async 'a wish is deleted'(site) {
      const { id } = site.any('Examples.RoomChange');
      if (await site.remove('Examples.RoomChange', { id })) site.forget(key => key.startsWith(`${id} `));
    },
    // Both steps are new and know each other by temporary ids only, so the scheme has to be stored
    // in one request. Each has a way on, which `moveOn` needs to find a move.
    async 'a workflow is designed'(site) {
      const step = (temp_id: string, next: string) => ({
        temp_id,
        name: site.word(),
        is_start: temp_id === 'c1' ? 1 : 0,
        _transition_from_schemes: [{ name: site.word(), step_to_scheme_id: next }],
      });
      await site.make('Core.WorkflowScheme', { name: site.word(), _step_schemes: [step('c1', 'c2'), step('c2', 'c1')] });
    },
    'wishes follow another workflow': site =>
      site.change('Core.WorkflowAssociation', () => ({ workflow_scheme_id: site.any('Core.WorkflowScheme').id })),
    'a workflow is deleted': site => site.remove('Core.WorkflowScheme'),
    'a step is added': site =>
      site.make('Core.WorkflowStepScheme', { name: site.word(), workflow_scheme_id: site.any('Core.WorkflowScheme').id }),
    'a step is renamed': site => site.change('Core.WorkflowStepScheme', () => ({ name: site.word() })),
    'a step becomes the start': site => site.change('Core.WorkflowStepScheme', () => ({ is_start: 1 })),
    'a step is deleted': site => site.remove('Core.WorkflowStepScheme'),
    'a move leads to another step': site =>
      site.change('Core.WorkflowTransitionScheme', () => ({ step_to_scheme_id: site.any('Core.WorkflowStepScheme').id })),
    'a move is deleted': site => site.remove('Core.WorkflowTransitionScheme'),
    'a run is deleted': site => site.remove('Core.WorkflowInstance'),

    'staff fill in the custom fields of a wish': site => site.fillIn(),
    'staff fill in those of another': site => site.fillIn(),
    'a custom field is added': site =>
      site.make('Core.DataField', { name: site.word(), field_type: 'string', data_set_id: site.any('Core.DataSet').id }),
    'a custom field goes to another set': site => site.change('Core.DataField', () => ({ data_set_id: site.any('Core.DataSet').id })),
    'custom fields are for one wish alone': site =>
      site.change('Core.DataSet', () => ({ foreign_id: site.pick([0, site.any('Examples.RoomChange').id]) })),
    'a custom field is deleted': site => site.removeField(site.any('Core.DataField')),
    'some other record is deleted': site => site.remove(site.pick(others).name),
  },

  truths: {
    // Everybody asks for the same page, and those who got it are compared with those who should. A
    // page that is closed to its own audience fails just as one that is open to too many.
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
      // One person and one page that is open to them are drawn. All links are taken from that
      // page.
      const person = site.anybody();
      const { email } = person;
      const { slug } = site.pick(site.all('Core.Page').filter(page => isOpenTo(person, page)));
      const { body } = await site.send(email, 'GET', `/${encodeURI(slug)}`);
      // Written texts are cut out first: the steps let them link to any page, also to one that
      // this person may not open. What remains are the links that the site itself offers.
      const menus: string = body.replace(/<div class="prose">.*?<\/div>/gs, '');
      // Finds addresses in attributes and in the data that the page has for its scripts. Only
      // those that start with "/" count, and "&amp;" is turned back so that the request asks for
      // the real address.
      const links = [...menus.matchAll(/(?:href=|"url":)"(\/[^"]*)"/g)].map(([, address]) => address!.replaceAll('&amp;', '&'));
      const offered = new Set(links);
      if (!email) offered.delete('/'); // Where it is for members, a visitor signs in first.
      const closed = [];
      // The set has each address once, so a link that stands in several menus is tried once.
      for (const address of offered) if ((await site.send(email, 'GET', address)).status !== 200) closed.push(address);
      return [closed, []];
    },
    // Searches lists of several kinds for words that stand on pages this person may not open. The
    // lists are asked for with their related records, because a hidden text could also come along
    // with a tile, a page or a link.
    async 'who may not open a page finds its words nowhere'(site) {
      const person = site.anybody();
      // Texts in a layout are counted as shown to everybody, beside those on the pages that are
      // open to the person.
      const shown = [...site.all('Core.Page').filter(page => isOpenTo(person, page)), ...site.all('Core.Layout')];
      const lists = ['page/api?expand=html|childs', 'htmltile/api', 'pagetile/api?expand=tile_type_id', 'supermenulink/api?expand=page_id'];
      let found = '';
      for (const list of lists) found += JSON.stringify((await site.send(person.email, 'GET', `/feature/core/core${list}`)).body);
      const hidden = site.all('Core.HtmlTile').filter(({ page_tile_id }) => {
        const { content_area_id } = site.server.records('Core.PageTile').get(page_tile_id);
        return !shown.some(one => one.content_area_id === content_area_id);
      });
      // Texts that do not start with such a word are left out, as there is nothing to search for.
      // The "x" closes the number: "word1x" is not found inside "word12x".
      return [hidden.flatMap(({ html }) => /^word\d+x/.exec(html) ?? []).filter(word => found.includes(word)), []];
    },
    'a link in a text follows its page'(site) {
      // The present address of each page, under its id. Links whose page has been deleted are left
      // out below, since they have nothing to follow.
      const pages = new Map(site.all('Core.Page').map(({ id, slug }) => [id, `/${encodeURI(slug)}`]));
      // Depends on the exact order of `href` and `id` in which `writeLinkTo` writes them.
      const links = site.all('Core.HtmlTile').flatMap(({ html }) => [...html.matchAll(/href="([^"]*)" id="to(\d+)"/g)]);
      const leading = links.map(([, address, page]) => ({ address, page: Number(page) })).filter(({ page }) => pages.has(page));
      return [leading.map(({ address }) => address), leading.map(({ page }) => pages.get(page))];
    },
    'the client finds the pages that it needs'(site) {
      // Compares by slug, so a system page that is deleted, switched off or moved would be missing
      // here. Changes of that sort are among the steps, and must not get through.
      const open = site.all('Core.Page').flatMap(({ is_active, slug }) => (is_active ? slug : []));
      return [site.systemPages.filter(slug => !open.includes(slug)), []];
    },
    'the tiles of a cell are numbered from 1'(site) {
      // A cell is known by area, parent, row and column, where an empty row or column counts as 0.
      // The tiles come sorted by their order, so three tiles must read 1, 2, 3; a gap or a number
      // given twice, such as 1, 1, 3, differs.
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
      // Read as the resident, with slides and questions. The times of change are taken out,
      // because they may differ while the content is the same.
      for (const { id, published, _slides, _questions } of await site.versions(resident, 'slides|questions')) {
        if (published) now.set(id, JSON.stringify([_slides, _questions]).replace(/,"modified":"[^"]*"/g, ''));
      }
      // A version that is seen for the first time is compared with itself and remembered below.
      // From the next check on, it is compared with what was remembered.
      const known = [...now].map(([id, content]) => [id, site.published.get(id) ?? content]);
      for (const [id, content] of now) site.published.set(id, content);
      return [[...now], known];
    },
    async 'an answer reads as it was given, in the export and in the list'(site) {
      // Each answer becomes one line, and the lines are sorted, so the order of the columns does
      // not matter.
      const lines = (answers: readonly unknown[][]) => answers.map(answer => answer.join(': ')).sort();
      const given = Object.fromEntries([...site.given].map(([id, answers]) => [id, lines(answers)]));
      const query = Object.keys(given).map(id => `&submissionsId[]=${id}`);
      // The submissions are named one by one, so the export is about those that the ledger knows.
      const [headings, ...rows] = await site.ask(
        administrator,
        'GET',
        `/feature/core/coredocument/exportToCsv?id=${site.document}${query.join('')}`,
      );
      const [exported, listed]: Row[] = [{}, {}];
      for (const [id, , ...cells] of rows) {
        const { plainhtml } = await site.ask(administrator, 'GET', `/feature/core/coresubmission/api/${id}?expand=plainhtml`);
        // Takes each question with its words from the written list. The optional link before the
        // words is skipped, so a file reads as its name.
        const read = [...plainhtml.matchAll(/<dt>(.*?)<\/dt><dd class=""><p>(?:<a.*?>)?(.*?)<\//g)];
        listed![id] = lines(read.map(([, question, words]) => [question, words]));
        // A row starts with the id and one more column, which is why the first answer, at index 0,
        // belongs to heading 2. A number in brackets at the end of a heading is cut off, so "Noise
        // (2)" reads "Noise". An empty cell is null and means that this submission has no answer
        // there.
        exported![id] = lines(
          cells
            .map((words: unknown, index: number) => [headings[index + 2].replace(/ \(\d+\)$/, ''), words])
            .filter(([, words]: unknown[]) => words !== null),
        );
      }
      return [
        [exported, listed],
        [given, given],
      ];
    },
    async 'the chart adds up the answers'(site) {
      const { data } = await site.ask(administrator, 'GET', `/admin/core/coredocumententitytile/data/${site.chart}`);
      // Words that are no number count as 0, so the sum is that of the slider: answers of 17 and
      // 25 beside a text give 42. This holds as long as no other answer reads as a number.
      return [data.datasets[0].data[0], [...site.given.values()].flat().reduce((sum, [, words]) => sum + (Number(words) || 0), 0)];
    },
    // Needs an answer with a stored file. Each person first looks for the name of the file in the
    // submissions that they can list, and then asks for the file itself.
    async 'a file in an answer opens for those who may read the answer, and for nobody else'(site) {
      const { id, submission_id, data } = site.pick(site.all('Core.SubmissionData').filter(({ data }) => data?.[0]?.file));
      const opened = [];
      for (const { email } of [...Object.values(people), { email: administrator }]) {
        const { body } = await site.send(email, 'GET', `${entityOf('Core.Submission').urls.front}?expand=submission_datas`);
        const isListed = JSON.stringify(body).includes(data[0].file);
        // For a visitor the status alone decides: if the file opens without signing in, it counts
        // even though its name was not listed.
        const { status } = await site.send(email, 'GET', `/site/files/${data[0].file}`);
        // Whoever is signed in could open it, but learns its name from the answer alone.
        if (status === 200 && (isListed || !email)) opened.push(email);
      }
      // The ids are the same on both sides and decide nothing. They show in a failure which answer
      // it was.
      return [
        { id, submission_id, opened },
        { id, submission_id, opened: [resident, administrator] },
      ];
    },
    'a rule tests a question of its own version'(site) {
      // All tiles by id, to look up the area of a slide and of the questions that its rules name.
      // Each version has an area of its own, so another area means another version.
      const tiles = new Map(site.all('Core.PageTile').map(tile => [tile.id, tile]));
      const slides = site.server.records('Core.SlideBuilderTile').list({ expand: 'show_logic|skip_logics' });
      const strays = slides.flatMap(({ page_tile_id, _show_logic_id: show, _skip_logics: skips }) => {
        const area = tiles.get(page_tile_id)?.content_area_id;
        // Puts the rule for showing and those for skipping into one list, and takes from each the
        // tiles in its conditions and the target of its action. A rule without a target gives NaN,
        // which no tile has as its id, so the filter below drops it.
        const named: number[] = [show ?? [], skips]
          .flat()
          .flatMap(({ _rules, _action_id: action }: Row) => [..._rules.map(({ condition }: Row) => condition), Number(action?.skip)]);
        // Tiles that no longer exist are passed over; what counts is a tile that exists in another
        // area.
        return named.filter(id => tiles.has(id) && tiles.get(id)!.content_area_id !== area).map(id => ({ slide: page_tile_id, names: id }));
      });
      return [strays, []];
    },

    'an item stands on one step of its workflow, as that is called now'(site) {
      const steps = site.all('Core.WorkflowStepScheme');
      const running = site.all('Examples.RoomChange').filter(wish => wish.workflow_instance_id);
      const standing = site.all('Core.WorkflowStepInstance').filter(({ is_current }) => is_current);
      // The two sides cross over: on the left stand the name in the run and the scheme of its
      // step, on the right the name of the step and the scheme of the wish. They are equal only if
      // both the name and the scheme agree.
      return [
        running.map(({ id, workflow_instance_id }) => ({
          id,
          on: standing
            .filter(step => step.workflow_instance_id === workflow_instance_id)
            .map(({ name, workflow_step_scheme_id }) => [
              name,
              steps.find(step => step.id === workflow_step_scheme_id)?.workflow_scheme_id,
            ]),
        })),
        running.map(({ id, workflow_instance_id, workflow_scheme_id }) => {
          // Without a current step the right side still has one entry, with an undefined name,
          // while the left side is empty.
          const { workflow_step_scheme_id } = standing.find(step => step.workflow_instance_id === workflow_instance_id) ?? {};
          return { id, on: [[steps.find(step => step.id === workflow_step_scheme_id)?.name, workflow_scheme_id]] };
        }),
      ];
    },
    async 'custom fields keep their values'(site) {
      // Collects the values from the submissions without asking which sets the wish shows now. A
      // value must therefore be kept when its field goes to another set, or its set to another
      // wish.
      const found: Row = {};
      for (const { id, _data_submissions } of await site.ask(staff, 'GET', `${wishes}?expand=data_submissions`))
        for (const { data_field_id, data } of _data_submissions.flatMap((one: Row) => one._data_submission_datas))
          if (data) found[`${id} ${data_field_id}`] = data;
      // The whole ledger is compared, so a lost value shows as well as one that should have gone.
      return [found, Object.fromEntries(site.filledIn)];
    },

    // List and record are asked for by the same person, at the same address. A list that is more
    // generous than the record would show here.
    async 'whoever finds a record in a list can open it'(site) {
      const { email } = site.anybody();
      const { urls } = site.pick(storedEntities().filter(({ tile }) => !tile)); // Tiles are opened by their place.
      const { status, body } = await site.send(email, 'GET', `${urls.front}?limit=500`);
      const { id } = site.pick<Row>(status === 200 ? body : []);
      return [(await site.send(email, 'GET', `${urls.front}/${id}`)).status, 200];
    },
    // Sends a record back with everything that it was read with, as a form does that was saved
    // without a change. Related records must not be doubled, lost or given another order by that.
    async 'a record that is saved as it was read stays as it is'(site) {
      const { name, urls } = site.pick(storedEntities());
      const address = `${urls.admin}/${site.any(name).id}?expand=all`;
      const read = async () => JSON.stringify(await site.ask(administrator, 'GET', address)).replace(/,"modified":"[^"]*"/g, '');
      const before = await read();
      const { status } = await site.send(administrator, 'PUT', address, JSON.parse(before));
      // A published version refuses to be saved. Then both sides get true in place of the status,
      // but the record must still read as before.
      const isPublished = status === 409;
      return [
        [isPublished || status, JSON.parse(await read())],
        [isPublished || 200, JSON.parse(before)],
      ];
    },

    async 'a phone has what its person may read'(site) {
      // The phone is connected first, so nothing is unsent and the copy is as new as the server
      // when the two are compared.
      const { copy, refused, problem } = await site.connectPhone();
      // Reduces a record to what both sides must agree on. Pages have no answers, so they get an
      // empty list.
      const shown = ({ id, slug, html, _submission_datas = [] }: Row) => ({
        id,
        slug,
        html,
        answers: _submission_datas.map(({ question_name, data }: Row) => [question_name, data]),
      });
      const [here, there] = [[] as Row[], [] as Row[]];
      for (const kind of kept.map(entityOf)) {
        // Phone and server get the same query, and sorting by id gives both the same order, which
        // the comparison of the lists needs.
        const query = '?sort=id&expand=all|html';
        here.push(...(await copy.read<Row[]>(kind, '', query)).map(shown));
        there.push(...(await site.ask(resident, 'GET', `${kind.urls.front}${query}`)).map(shown));
      }
      // The phone must also have sent everything: a refused record or a problem fails the check,
      // even if the rows agree.
      return [
        { refused, problem, rows: here },
        { refused: [], problem: undefined, rows: there },
      ];
    },
  },
});
