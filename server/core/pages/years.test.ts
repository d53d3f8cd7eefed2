/*
 * Lets a site live through random steps, such as pages that move, links that are written and forms
 * that stay open, and states what must hold all the same. Each truth returns a pair, what was
 * found and what should have been, which have to be equal. Most expected values are worked out
 * from the stored records, while the found ones come from requests made as one of four people.
 * `Pages` carries what outlasts a step: the first system pages, a phone and the open forms.
 */
import { recordOf, type AnyRecord } from '../../../src/lib/data';
import { entityOf, type EntityName } from '../../../src/lib/entity';
import { startDevice } from '../../../src/lib/offline/testing/device';
import type { Row } from '../../database';
import { storedEntities } from '../../records';
import { administrator, testYears } from '../../testing/years';
import { corporate, halfYear, resident, Site, staff } from '../testing/site';

/** The audiences whose pages each of them may open, beside those for everybody. */
const people = [
  { email: undefined, audiences: [] },
  { email: resident, audiences: ['members', 'residents'] },
  { email: staff, audiences: ['members', 'staff'] },
  { email: corporate, audiences: ['members', 'staff', 'corporate'] },
];
type Person = { email?: string; audiences: string[] };
/**
 * Nobody in `people` belongs to the administrators, so a page with that scheme is closed to all
 * four.
 */
const audiences = [null, 'public', 'members', 'residents', 'staff', 'corporate', 'administrators'];

/**
 * A page that is switched off is open to nobody. With "staff" an active page is open to two of the
 * four, with "members" to three, with none or "public" to all.
 */
const isOpenTo = ({ audiences }: Person, { is_active, security_scheme }: Row) =>
  !!is_active && [null, '', 'public', ...audiences].includes(security_scheme);

/** Whoever is sent for in this test must not be deleted. */
const deletable = storedEntities().filter(({ name }) => !/User|Member|Student|Staff|Manager|Administator/.test(name));

/** Kinds whose records have a name that can be any text. Published documents and what a phone keeps are changed in ways of their own. */
const named = storedEntities().flatMap(({ name, display, fields, subject, local, tile }) => {
  // An entity without a display field gets an empty object here; its kind is then undefined and it
  // is left out.
  const { kind, pattern, computed } = fields[display ?? ''] ?? {};
  const isFree =
    kind === 'text' && !pattern && !computed && !local?.offline && !tile && !['documents', 'questions'].includes(subject ?? '');
  return isFree ? { name, display: display! } : [];
});

class Pages extends Site {
  /**
   * Read once, when the site is set up, so that later slugs can be compared with these.
   */
  readonly systemPages = this.all('Core.Page').flatMap(({ system, slug }) => (system ? slug : []));
  /**
   * A promise: whoever uses the phone awaits it first.
   */
  readonly phone = startDevice();
  /** Forms that stand open somewhere, perhaps for weeks. */
  readonly forms: { kind: EntityName; display: string; record: AnyRecord }[] = [];

  anybody(): Person {
    return this.pick(people);
  }
  /**
   * The record is fetched now and saved much later by a truth, so it holds values that may be out
   * of date by then.
   */
  async openForm() {
    const { name, display } = this.pick(named);
    const { id } = this.any(name);
    await this.phone; // From then on it keeps the pages.
    this.signIn(administrator);
    this.forms.push({ kind: name, display, record: await recordOf(name, { id }).fetch() });
  }
  /**
   * The id of the anchor tells which page is meant, whatever becomes of the address: page 12 gives
   * "to12". The word in front marks the text, so that it can be searched for in what others are
   * shown.
   */
  writeLinkTo({ id, slug }: Row) {
    const _page_tile_id = { content_area_id: this.any('Core.Page').content_area_id, ...this.place() };
    return this.make('Core.HtmlTile', { html: `${this.word()} <a href="/${encodeURI(slug)}" id="to${id}">`, _page_tile_id });
  }
}

testYears('a site lives through half a year', {
  Ledger: Pages,
  ...halfYear,
  fill({ server }) {
    // Written by hand, for people who are not signed in yet.
    server.records('Core.SupermenuLink').remove([server.records('Core.SupermenuLink').first({ text: 'Staff portal' })!.id]);
  },
  stepsEach: 10,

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
    async 'a tile goes to another page'(site) {
      // Both are drawn at random and can be the same area; then the tile stays on its page.
      const [from, to] = [site.any('Core.Page').content_area_id, site.any('Core.Page').content_area_id];
      const tile = site.pick(site.all('Core.PageTile').filter(({ content_area_id }) => content_area_id === from));
      await site.change('Core.Tile', () => ({ content_area_id: to }), tile);
    },

    async 'a page is put into a menu'(site) {
      const { id, name, slug } = site.any('Core.Page');
      // The slug goes in as it is, unlike in a text, where it is encoded. A page that moves must
      // be followed in both spellings.
      await site.change('Core.SupermenuTile', () => ({ _supermenu_links: [{ text: name, url: `/${slug}`, page_id: id }] }));
    },
    'a link is put under another': site => site.change('Core.SupermenuLink', () => ({ parent_id: site.any('Core.SupermenuLink').id })),
    'a link is taken out again': site => site.change('Core.SupermenuLink', () => ({ parent_id: null })),
    'a link is deleted': site => site.remove('Core.SupermenuLink'),

    'an administrator opens a form': site => site.openForm(),
    'another one does so': site => site.openForm(),
    'a name is changed': site => {
      const { name, display } = site.pick(named);
      return site.change(name, () => ({ [display]: site.word() }));
    },
    'a record of any kind is deleted': site => site.remove(site.pick(deletable).name),
  },

  truths: {
    async 'a page opens for its audience, and for nobody else'(site) {
      const page = site.any('Core.Page');
      const opened = [];
      for (const person of people) {
        const { status } = await site.send(person.email, 'GET', `/${encodeURI(page.slug)}`);
        if (status === 200) opened.push(person);
      }
      // Both lists keep the order of `people`, so they are equal when the same people got in.
      return [opened, people.filter(person => isOpenTo(person, page))];
    },
    async 'every link that somebody is offered leads to a page that they may open'(site) {
      const person = site.anybody();
      const { email } = person;
      const { slug } = site.pick(site.all('Core.Page').filter(page => isOpenTo(person, page)));
      const { body } = await site.send(email, 'GET', `/${encodeURI(slug)}`);
      // Texts can link to any page, also to one that is closed to the reader. They are taken out,
      // so that what the site itself offers is left.
      const menus: string = body.replace(/<div class="prose">.*?<\/div>/gs, '');
      // Finds addresses in markup and in JSON, as long as they start with a slash. In markup an
      // ampersand is escaped, and slugs made here contain one, so it is turned back before the
      // request.
      const links = [...menus.matchAll(/(?:href=|"url":)"(\/[^"]*)"/g)].map(([, address]) => address!.replaceAll('&amp;', '&'));
      const offered = new Set(links);
      if (!email) offered.delete('/'); // Where it is for members, a visitor signs in first.
      // Collects the addresses themselves, so that a failure names them.
      const closed = [];
      for (const address of offered) if ((await site.send(email, 'GET', address)).status !== 200) closed.push(address);
      return [closed, []];
    },
    async 'who may not open a page finds its words nowhere'(site) {
      const person = site.anybody();
      // Layouts are added for everybody, as their tiles can be read whatever pages a person may
      // open.
      const shown = [...site.all('Core.Page').filter(page => isOpenTo(person, page)), ...site.all('Core.Layout')];
      const lists = ['page/api?expand=html|childs', 'htmltile/api', 'pagetile/api?expand=tile_type_id', 'supermenulink/api?expand=page_id'];
      let found = '';
      for (const list of lists) found += JSON.stringify((await site.send(person.email, 'GET', `/feature/core/core${list}`)).body);
      // Judged by area and not by page: a text on a closed page is not hidden if an open page
      // shows the same area.
      const hidden = site.all('Core.HtmlTile').filter(({ page_tile_id }) => {
        const { content_area_id } = site.server.records('Core.PageTile').get(page_tile_id);
        return !shown.some(one => one.content_area_id === content_area_id);
      });
      // The "x" ends the number, so "word1x" is not found inside "word12x". Texts that do not
      // start with such a word are passed over.
      return [hidden.flatMap(({ html }) => /^word\d+x/.exec(html) ?? []).filter(word => found.includes(word)), []];
    },
    'a link in a text follows its page'(site) {
      // The addresses as they are now. If page 12 has moved to "word4x", each text with "to12" has
      // to hold "/word4x".
      const pages = new Map(site.all('Core.Page').map(({ id, slug }) => [id, `/${encodeURI(slug)}`]));
      const links = site.all('Core.HtmlTile').flatMap(({ html }) => [...html.matchAll(/href="([^"]*)" id="to(\d+)"/g)]);
      // Links to pages that have been deleted have nothing to follow and are left out.
      const leading = links.map(([, address, page]) => ({ address, page: Number(page) })).filter(({ page }) => pages.has(page));
      return [leading.map(({ address }) => address), leading.map(({ page }) => pages.get(page))];
    },
    'the client finds the pages that it needs'(site) {
      const open = site.all('Core.Page').flatMap(({ is_active, slug }) => (is_active ? slug : []));
      // A system page that was switched off, deleted or given another slug would show up here,
      // although the steps above try all three.
      return [site.systemPages.filter(slug => !open.includes(slug)), []];
    },
    'the tiles of a cell are numbered from 1'(site) {
      const cells = new Map<string, number[]>();
      for (const { content_area_id, parent_id, row, column, order } of site.all('Core.PageTile', 'order')) {
        // A row or column that is null is the same cell as 0. Area 2 without a parent, in column
        // 1, gives "2,,0,1".
        const cell = [content_area_id, parent_id, row || 0, column || 0].join();
        if (content_area_id) cells.set(cell, [...(cells.get(cell) ?? []), order]); // The others stand on no page.
      }
      const orders = [...cells.values()];
      // Three tiles must read 1, 2, 3. As they were fetched by order, a gap such as 1, 3 and a
      // double such as 1, 1 both differ.
      return [orders, orders.map(tiles => tiles.map((_, index) => index + 1))];
    },

    async 'whoever finds a record in a list can open it'(site) {
      const { email } = site.anybody();
      // Any kind of record will do, since the list and the single record must agree about what a
      // person may see.
      const { urls } = site.pick(storedEntities().filter(({ tile }) => !tile)); // Tiles are opened by their place.
      const { status, body } = await site.send(email, 'GET', `${urls.front}?limit=500`);
      const { id } = site.pick<Row>(status === 200 ? body : []);
      return [(await site.send(email, 'GET', `${urls.front}/${id}`)).status, 200];
    },
    async 'a form that has stood open changes only what was entered in it'(site) {
      // Takes out the form that has been open longest, so none is saved twice.
      const { kind, display, record } = site.pick(site.forms.splice(0, 1));
      const stored = () => site.server.records(kind).first({ id: record.id as number });
      // Read just before saving, so it has what others changed while the form stood open. The save
      // must keep all of that and replace the name alone.
      const [before, name] = [stored(), site.word()];
      // The record has been deleted since, so there is nothing left to compare.
      if (!before) return [[], []];
      site.signIn(administrator);
      await record.save({ [display]: name });
      // The time of the change is blanked on both sides, as it may differ.
      return [
        { ...stored(), modified: '' },
        { ...before, [display]: name, modified: '' },
      ];
    },
    async 'a phone has the pages that its person may open'(site) {
      const { copy } = await site.phone;
      site.signIn(resident);
      // Fetches the pages for the resident, whatever the phone had kept before, and no other kind
      // of record.
      const { problem } = await copy.synchronise({ entities: [entityOf('Core.Page')] });
      const shown = (rows: Row[]) => rows.map(({ id, slug, html }) => ({ id, slug, html }));
      // The server's own answer to the same person is the measure: the phone may have neither more
      // pages nor fewer, nor older markup.
      return [
        [problem, shown(await copy.read(entityOf('Core.Page'), '', '?sort=id'))],
        [undefined, shown(await site.ask(resident, 'GET', '/feature/core/corepage/api?sort=id&expand=html'))],
      ];
    },
  },
});
