/*
 * Plays half a year in the life of one document, with steps that edit and publish versions, answer
 * them and delete things, and truths that must hold in between. Document carries out the steps by
 * requests and keeps its own record of what was answered and what each published version
 * contained. A truth returns a pair: what the server or the phone says now, and what that record
 * or a plain rule expects. The record must therefore be updated together with each successful
 * answer or deletion.
 */
import { recordOf } from '../../../src/lib/data';
import { entityOf, kindOfTile, type EntityName } from '../../../src/lib/entity';
import { startDevice } from '../../../src/lib/offline/testing/device';
import type { Row } from '../../database';
import { administrator, testYears } from '../../testing/years';
import { corporate, halfYear, removeAll, resident, Site, staff } from '../testing/site';

/**
 * A list and not a map, because two questions of one version may have the same name, and both
 * answers count.
 */
type Answers = [question: string, words: string][];
const [documents, submissions] = [entityOf('Core.Document'), entityOf('Core.Submission')];

/** What a resident answers to these kinds of questions. */
const answers: { [type: string]: (document: Document, options: Row[]) => Row } = {
  // The keys are tile types. A question of a type that is missing here is left unanswered by
  // answersTo.
  CoreTextFieldQuestionTile: document => ({ text: document.word() }),
  CoreSliderQuestionTile: document => ({ value: document.pick([17, 25]) }),
  // The answer is the whole record of the option, so wordsOf finds its text under option.
  CoreRadioButtonQuestionTile: (document, options) => document.pick(options),
  CoreFileUploadQuestionTile(document) {
    const name = `${document.word()}.txt`;
    return [{ id: 0, file: name, name, data: `data:text/plain;base64,${btoa('A photo')}` }];
  },
};
/**
 * Tries the shapes in turn: the name of a first file, a text, an option, and last a number, so {
 * value: 17 } becomes '17'. These are the words that the export and the list must show.
 */
const wordsOf = (data: any): string => data[0]?.name ?? data.text ?? data.option ?? String(data.value);
/** The question whose answers are charted. */
const slider = 'Room temperature';

/** One document, through all its versions. */
class Document extends Site {
  readonly id: number = this.all('Core.Document').find(({ name }) => name === 'Room check-in')!.id;
  /**
   * The chart is put there by fill, which has to come before a Document is made: without it,
   * reading page_tile_id throws here.
   */
  readonly chart = this.all('Core.DocumentEntityTile').find(({ attributes }) => attributes === slider)!.page_tile_id;
  /** The published versions of the document, as they were then. */
  readonly published = new Map<number, string>();
  /** The answers in each submission: the question, as it was called then, and the words. */
  readonly given = new Map<number, Answers>();
  /** The resident's, which has a connection now and then. */
  readonly phone = startDevice();
  /** What was answered there since, and the version that was shown there last. */
  unsent: Answers[] = [];
  shown?: Row;

  async versions(email = resident, expand = 'questions'): Promise<Row[]> {
    return (await this.ask(email, 'GET', `${documents.urls.front}/${this.id}?expand=${expand}`))._versions;
  }
  async currentVersion() {
    // Versions come sorted by their number, so the last published one is the one in force.
    return (await this.versions()).findLast(({ published }) => published)!;
  }
  /** The version that is being written; where there is none, the current one, which stays as it is. */
  async newestVersion() {
    return (await this.versions(administrator)).at(-1)!;
  }
  /**
   * The name of the entity and the record together, in the order in which change and remove need
   * them. The record is the question itself, not its page tile.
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
    // Found through one of its questions, so a slide that has none is not chosen.
    return this.server.records('Core.SlideBuilderTile').first({ page_tile_id: this.pick<Row>(_questions).parent_id })!;
  }
  /** All but its slider: a copy of that would be another question, which the chart does not know once it has another name. */
  async copySlide() {
    const sliders = this.all('Core.SliderQuestionTile').map(({ page_tile_id }) => page_tile_id);
    const slides = entityOf('Core.SlideBuilderTile').urls.admin;
    const query = 'expand=page_tile_id|children|skip_logics|show_logic_id&action=duplicate';
    const source = await this.ask(administrator, 'GET', `${slides}/${(await this.slide()).id}?${query}`);
    // With the ids set to null, the server stores a new slide and a new tile instead of changing
    // the source.
    const _page_tile_id = { ...source._page_tile_id, id: null };
    // The children are given by the ids of their page tiles, and so are the sliders to leave out.
    const children = source.children.filter((id: number) => !sliders.includes(id));
    await this.send(administrator, 'POST', slides, { ...source, id: null, page_tile_id: null, _page_tile_id, children });
  }

  /** A submission to this version, and the words in it. */
  answersTo({ content_area_id, _questions }: Row): [submission: Row, Answers] {
    const _submission_datas: Row[] = _questions.flatMap(({ id, tile_type_id, _tile_type_id: { type }, _question }: Row) => {
      const data = answers[type]?.(this, _question._question_options);
      // An empty list makes flatMap skip the question, so it is missing from both the submission
      // and the record.
      return data ? { page_tile_id: id, tile_type_id, question_name: _question.name, data } : [];
    });
    // Keeps the names of this moment. A question that is renamed in a later version must not
    // change how this answer reads.
    const given = _submission_datas.map(({ question_name, data }): Answers[number] => [question_name, wordsOf(data)]);
    return [{ content_area_id, finished: 1, _submission_datas }, given];
  }
  /** Somebody who lives in one of the houses. */
  neighbour(): Row {
    const { member_id } = this.pick(this.all('Corvanta.Student'));
    return this.pick(this.all('Core.User').filter(user => user.active && user.member_id === member_id && user.email !== resident));
  }
  async answer(by = resident) {
    const [submission, given] = this.answersTo(await this.currentVersion());
    const { id } = await this.ask(by, 'POST', submissions.urls.front, submission);
    // Must be noted before the phone connects again: connectPhone takes every submission without
    // an entry here for one of the phone's.
    this.given.set(id, given);
  }
  async answerOnPhone() {
    // The phone goes on showing the version it saw last, even if another has been published since.
    // Such answers belong to the older version.
    this.shown ??= await this.currentVersion();
    const [submission, given] = this.answersTo(this.shown);
    await this.phone;
    await recordOf('Core.Submission', submission).save();
    // Added in the order of saving, on which connectPhone relies.
    this.unsent.push(given);
  }
  async connectPhone() {
    const { copy } = await this.phone;
    // The synchronisation names no person, so the resident has to be signed in first.
    this.signIn(resident);
    const { refused, problem } = await copy.synchronise({ entities: [submissions] });
    const arrived = this.all('Core.Submission').filter(({ id }) => !this.given.has(id));
    // Pairs by position: if two answers waited and arrive as submissions 41 and 42, these get the
    // first and the second entry of unsent. That needs them to arrive in the order in which they
    // were saved.
    arrived.forEach(({ id }, index) => this.given.set(id, this.unsent[index]!));
    // The next answers made without a connection start again at position 0.
    this.unsent = [];
    // Only a connection brings a newer version to the phone.
    this.shown = await this.currentVersion();
    return { copy, refused, problem };
  }
}

testYears('a document lives through half a year', {
  Ledger: Document,
  ...halfYear,
  fill(site) {
    // The record of answers starts empty, so the submissions must too. Any left over would be
    // missing from given, and would be mistaken for the phone's.
    removeAll(site, 'Core.Submission');
    // One entry is displayed, so the truth about the chart finds its sum in the first value.
    const settings = { metric: 'regularFieldValueOverTime', time_unit: '365', number_of_entries_displayed: 1, default_graph_type: 'bar' };
    site.seed.save('Core.DocumentEntityTile', { ...settings, attributes: slider, _page_tile_id: {} });
  },
  stepsEach: 10,

  steps: {
    'the next version is begun': document => document.send(administrator, 'POST', `${documents.urls.admin}/${document.id}`, {}),
    'a version is published': document =>
      document.change('Core.Document', ({ instance_id }) => ({ published: instance_id ? 1 : undefined })),
    async 'a question is added'(document) {
      // The new question goes beside an existing one, on the same slide of the same version.
      const { content_area_id, parent_id } = document.pick<Row>((await document.newestVersion())._questions);
      await document.make('Core.TextFieldQuestionTile', { name: document.word(), _page_tile_id: { content_area_id, parent_id } });
    },
    async 'a question is renamed'(document) {
      const [kind, question] = await document.question();
      await document.change(kind, () => ({ name: document.word() }), question);
    },
    'a question is deleted': async document => document.remove(...(await document.question())),
    'an option is corrected': async document =>
      document.change('Core.QuestionOption', () => ({ option: document.word() }), await document.option()),
    'an option is deleted': async document => document.remove('Core.QuestionOption', await document.option()),
    async 'a question goes to another slide'(document) {
      const { _questions } = await document.newestVersion();
      // The target is the slide of a second pick, which may be the same slide; the question then
      // stays on it.
      await document.drag(document.pick(_questions), document.pick<Row>(_questions).parent_id);
    },
    'a slide is copied': document => document.copySlide(),
    'a slide is deleted': async document => document.remove('Core.SlideBuilderTile', await document.slide()),
    'the next version is given up': document =>
      document.remove('Core.Document', document.pick(document.all('Core.Document').filter(one => one.instance_id && !one.published))),
    'a resident answers': document => document.answer(),
    'a neighbour answers': document => document.answer(document.neighbour().email),
    'another neighbour answers': document => document.answer(document.neighbour().email),
    async 'a neighbour who has answered is deleted'(document) {
      const { user_id } = document.pick(document.all('Core.Submission'));
      // The resident is left out, because the phone and other steps go on using that account.
      const login = document.pick(document.all('Core.User').filter(({ id, email }) => id === user_id && email !== resident));
      const student = document.all('Corvanta.Student').find(({ member_id }) => member_id === login.member_id);
      const address = `${entityOf('Corvanta.Student').urls.admin}/${student!.id}`;
      // Nothing is taken out of given: what a person answered must still be exported and listed
      // after they are gone.
      await document.ask(administrator, 'DELETE', address, undefined, { 'x-member-delete': '1' });
    },
    async 'answers are deleted'(document) {
      const { id } = document.any('Core.Submission');
      // Forgotten only if the removal succeeded; otherwise the submission is still there and has
      // to be compared.
      if (await document.remove('Core.Submission', { id })) document.given.delete(id);
    },

    'a resident answers without a connection': document => document.answerOnPhone(),
    'their phone is connected again': document => document.connectPhone(),
  },

  truths: {
    async 'a published version stays as it was'(document) {
      const now = new Map<number, string>();
      for (const { id, published, _slides, _questions } of await document.versions(resident, 'slides|questions')) {
        // Times of change are cut out, so that only content is compared:
        // {"id":3,"modified":"2026-03-05"} becomes {"id":3}.
        if (published) now.set(id, JSON.stringify([_slides, _questions]).replace(/,"modified":"[^"]*"/g, ''));
      }
      // A version seen for the first time is compared with itself. This must come before the next
      // line, which would otherwise make every comparison one of a version with itself.
      const known = [...now].map(([id, content]) => [id, document.published.get(id) ?? content]);
      for (const [id, content] of now) document.published.set(id, content);
      return [[...now], known];
    },
    async 'an answer reads as it was given, in the export and in the list'(document) {
      // Sorted, because the export and the list need not give the questions in the order in which
      // they were answered.
      const lines = (answers: readonly unknown[][]) => answers.map(answer => answer.join(': ')).sort();
      const given = Object.fromEntries([...document.given].map(([id, answers]) => [id, lines(answers)]));
      const query = Object.keys(given).map(id => `&submissionsId[]=${id}`);
      const [headings, ...rows] = await document.ask(
        administrator,
        'GET',
        `/feature/core/coredocument/exportToCsv?id=${document.id}${query.join('')}`,
      );
      const [exported, listed]: Row[] = [{}, {}];
      // The first cell is the id of the submission and the second is not compared, so the cell at
      // index 0 belongs to heading 2.
      for (const [id, , ...cells] of rows) {
        const { plainhtml } = await document.ask(administrator, 'GET', `/feature/core/coresubmission/api/${id}?expand=plainhtml`);
        // Takes the question from dt and the words from the paragraph after it, stepping over the
        // link that may surround the name of a file.
        const read = [...plainhtml.matchAll(/<dt>(.*?)<\/dt><dd class=""><p>(?:<a.*?>)?(.*?)<\//g)];
        listed![id] = lines(read.map(([, question, words]) => [question, words]));
        // Headings may carry a number, so 'Bed (2)' is read as 'Bed'. A null cell means that this
        // submission has no answer in that column.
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
    async 'the chart adds up the answers'(document) {
      const { data } = await document.ask(administrator, 'GET', `/admin/core/coredocumententitytile/data/${document.chart}`);
      // Words that are not numbers count as 0: 17, 25 and a text make 42. This holds as long as no
      // other kind of answer reads as a number.
      return [data.datasets[0].data[0], [...document.given.values()].flat().reduce((sum, [, words]) => sum + (Number(words) || 0), 0)];
    },
    async 'a file in an answer opens for those who may read the answer, and nobody else learns its address'(document) {
      const newest = document.all('Core.SubmissionData').findLast(({ data }) => data?.[0]?.file);
      // Before the first file is sent there is nothing to test, and two equal lists say so.
      if (!newest) return [[], []];
      const { file } = newest.data[0];
      const { user_id } = document.server.records('Core.Submission').get(newest.submission_id);
      // Undefined when the sender is gone or no longer active; the expected list then has the
      // administrator alone.
      const sender = document.server.records('Core.User').first({ id: user_id, active: 1 })?.email;
      const opened = [];
      // The set removes doubles, as the sender may be the resident. Undefined stands for a visitor
      // who is not signed in.
      for (const email of new Set([undefined, resident, staff, corporate, administrator, sender])) {
        const { body } = await document.send(email, 'GET', `${submissions.urls.front}?expand=submission_datas`);
        const { status } = await document.send(email, 'GET', `/site/files/${file}`);
        // With the address, whoever is signed in could open it, but no visitor.
        const knowsAddress = !email || JSON.stringify(body).includes(file);
        if (status === 200 && knowsAddress) opened.push(email);
      }
      return [opened.sort(), [administrator, sender].filter(Boolean).sort()];
    },
    'a rule tests a question of its own version'(document) {
      const tiles = new Map(document.all('Core.PageTile').map(tile => [tile.id, tile]));
      const slides = document.server.records('Core.SlideBuilderTile').list({ expand: 'show_logic|skip_logics' });
      const strays = slides.flatMap(({ page_tile_id, _show_logic_id: show, _skip_logics: skips }) => {
        const area = tiles.get(page_tile_id)?.content_area_id;
        // A slide may have one logic for being shown, or none, and a list of skips; flat makes one
        // list of both. The target of a skip is kept as text, hence Number, which gives NaN where
        // there is no action.
        const named: number[] = [show ?? [], skips]
          .flat()
          .flatMap(({ _rules, _action_id: action }: Row) => [..._rules.map(({ condition }: Row) => condition), Number(action?.skip)]);
        // Ids without a tile, such as NaN, are passed over. What remains are names of tiles in
        // another content area, which means another version.
        return named.filter(id => tiles.has(id) && tiles.get(id)!.content_area_id !== area).map(id => ({ slide: page_tile_id, names: id }));
      });
      return [strays, []];
    },

    async 'a phone has the answers of its person'(document) {
      // Connects first, so that answers still waiting on the phone are on the server before the
      // two are compared.
      const { copy, refused, problem } = await document.connectPhone();
      // Compares ids, questions and data, and leaves the other fields of the rows aside.
      const shown = (rows: Row[]) =>
        rows.map(({ id, _submission_datas }) => [id, _submission_datas.map(({ question_name, data }: Row) => [question_name, data])]);
      const query = '?sort=id&expand=all';
      return [
        { refused, problem, rows: shown(await copy.read(submissions, '', query)) },
        { refused: [], problem: undefined, rows: shown(await document.ask(resident, 'GET', `${submissions.urls.front}${query}`)) },
      ];
    },
  },
});
