/*
 * Builds the public site as seed data. Small helpers describe tiles as plain objects, and only
 * seedSite and pagesOf write records. A tile gets its position from the helper around it: rows
 * numbers downwards, inColumns sideways, and inside holds what a builder tile contains. The layout
 * is saved first, then the pages that refer to it, then the layout's own tiles, whose menu links
 * need the ids of those pages. Slugs tie these parts together.
 */
import type { Row } from '../../database';
import type { PlacedTile, Seed } from '../../seed/seed';
import house from './pictures/house.svg?raw';
import kitchen from './pictures/kitchen.svg?raw';
import library from './pictures/library.svg?raw';
import room from './pictures/room.svg?raw';

/** Without the indentation that it has here: an editor of the page reads it too. */
const text = (html: string, more: Row = {}): PlacedTile => ({
  tile: 'Core.HtmlTile',
  settings: { html: html.replace(/\n\s+/g, '\n') },
  ...more,
});
/**
 * The custom_class lands beside settings on the tile, not in them, because text spreads its second
 * argument at the top level.
 */
const card = (html: string) => text(html, { custom_class: 'card' });
const picture = (settings: Row): PlacedTile => ({ tile: 'Image.ImageTile', settings });

/**
 * Rows count from 0. The row is spread last, so it replaces one that the tile already has.
 */
const rows = (...tiles: PlacedTile[]) => tiles.map((tile, row) => ({ ...tile, row }));
/**
 * A cell is one tile or a list of tiles that share its column. For [a, [b, c]], a gets column 0
 * and both b and c get column 1. No row is set here.
 */
const inColumns = (cells: (PlacedTile | PlacedTile[])[]) =>
  cells.flatMap((cell, column) => [cell].flat().map(tile => ({ ...tile, column })));
/**
 * Two cells choose the two-column tile and any other number the three-column one, so pass two or
 * three.
 */
const columns = (...cells: (PlacedTile | PlacedTile[])[]): PlacedTile => ({
  tile: cells.length === 2 ? 'Core.TwoColumnBuilderTile' : 'Core.ThreeColumnBuilderTile',
  inside: inColumns(cells),
});

/**
 * The first line sets the number of columns, so there must be at least one line and the others
 * should be as long. The room prices are 4 lines of 3 words: rows is 4, columns is 3, and 12 text
 * tiles result, the last at row 3, column 2.
 */
const table = (...lines: string[][]): PlacedTile => ({
  tile: 'Core.TableBuilderTile',
  settings: { rows: lines.length, columns: lines[0]!.length, header: 1 },
  inside: lines.flatMap((line, row) => line.map((words, column) => text(words, { row, column }))),
});

/** The public site in its layout. Returns the ids of its pages, by slug. */
export function seedSite(seed: Seed) {
  const layout = seed.save('Core.Layout', { name: 'Public site', description: 'The menu above the page and the footer below it' });
  seed.save('Core.LayoutFile', { layout_id: layout.id, file: 'print.css', type: 'text/css' });
  // The tiles are split off from the page's fields and passed separately. A layout_id in the page
  // itself would win over this one. By the time the first page is saved, pagesOf has already saved
  // the pictures and areas that the tiles refer to.
  const ids = new Map(pagesOf(seed).map(({ tiles, ...page }) => [page.slug, seed.page({ layout_id: layout.id, ...page }, tiles)]));
  const area = seed.save('Core.ContentArea', { name: layout.name, layout_id: layout.id });
  // This has to follow the pages: a slug that is not yet in ids would leave its menu link with an
  // undefined page_id.
  seed.place(area.id, layoutOf(ids));
  // Saved apart from the others, this page gets no layout_id and its id is not returned. Its
  // scheme is the name of an audience, so publishedPages shows it to administrators only.
  seed.page(
    { name: 'Menus', slug: 'menus', show: 0, security_scheme: 'administrators' },
    rows(text('<h1>Menus</h1>'), { tile: 'Core.SupermenuBuilderTile' }),
  );
  return ids;
}

function layoutOf(ids: Map<string, number>) {
  // Address and page id both come from the slug, which therefore has to be one of those in
  // pagesOf.
  const link = (text: string, slug: string, _childs?: Row[]) => ({ text, url: `/${slug}`, page_id: ids.get(slug), _childs });
  // Here order counts from 1, while row and column count from 0. Only the top links are numbered;
  // those in _childs stay as they are written.
  const menu = (menu_type: string, links: Row[]): PlacedTile => ({
    tile: 'Core.SupermenuTile',
    settings: {
      menu_type,
      collapse: Number(menu_type === 'Horizontal'),
      _supermenu_links: links.map((one, index) => ({ ...one, order: index + 1 })),
    },
  });
  const app = { text: 'The app', url: '/app/' };
  // These become rows 0 to 3: the main menu, the content builder, the banner and the footer.
  return rows(
    menu('Horizontal', [
      { text: 'Home', url: '/' }, // Not the link of the page that is the home page now: another may take its place.
      link('Rooms', 'rooms'),
      link('House rules', 'house-rules'),
      link('Contact', 'contact', [
        { text: 'Write to reception', url: 'mailto:hello@example.com' },
        { text: 'Call the adviser on duty', url: 'tel:+61255500142' },
      ]),
      app,
    ]),
    { tile: 'Core.ContentBuilderTile' },
    text(
      `<h2>Your house, in your pocket</h2><p>Events, notices and your resident ID, and somebody to talk to at any hour.</p>
      <p><a class="button" href="/app/">Open the app</a></p>`,
      { custom_class: 'site-banner' },
    ),
    {
      ...columns(
        [{ tile: 'Core.SiteLogoTile' }, text('<p class="quiet">Student living in Sydney, Melbourne and Brisbane.</p>')],
        menu('Vertical', [link('Privacy', 'privacy'), link('Site map', 'site-map'), { text: 'Staff portal', url: '/portfolio-menu' }]),
        { tile: 'Core.TranslateTile' },
      ),
      custom_class: 'site-footer',
    },
  );
}

function pagesOf(seed: Seed) {
  // Object.entries keeps the order of the literal, so the names on the left must follow the keys
  // on the right. Swapping two keys would put the wrong picture on a page without any error.
  const [ofHouse, ofRoom, ofKitchen, ofLibrary] = Object.entries({ House: house, Room: room, Kitchen: kitchen, Library: library }).map(
    ([name, drawing]) => seed.image(name, drawing),
  );
  seed.save('Core.ImageGroup', { title: 'Public site', images: [ofHouse, ofRoom, ofKitchen, ofLibrary] });
  // The area is inserted at once, and the result goes into the settings of the contact page. Its
  // column has to agree with the position of its card there: Reception has 0 and the first card,
  // After hours has 1 and the second.
  const area = (label: string, column: number) => seed.insert('Core.Area', { label, column });

  // The first call has two cells and the second three, so row 0 is a two-column tile and row 1 a
  // three-column tile.
  const home = rows(
    columns(
      text(
        `<h1>Welcome home</h1><p>Everything about living with us, from your first day to your last exam.</p>
        <p><a class="button" href="/rooms">See where you will live</a></p>`,
        { custom_class: 'site-lead' },
      ),
      picture({ image: ofHouse, alterative_text: 'A Pelbrook house in the evening sun' }),
    ),
    columns(
      card('<h2>Moving in</h2><p>Reception is open from 8 am to 8 pm on arrival days. Bring photo ID and we will have your key ready.</p>'),
      card('<h2>Something broken?</h2><p>Tell reception before noon and most repairs are done the same day.</p>'),
      card('<h2>Somebody to talk to</h2><p>Our resident advisers are here day and night, for big things and small.</p>'),
    ),
  );
  // Each cell of the columns is a list, which keeps a picture and its caption together: the
  // bedroom in column 0, the kitchen in 1, the library in 2.
  const rooms = rows(
    text('<h1>Rooms</h1><p>Furnished, with power, water and Wi-Fi in the rent.</p>'),
    columns(
      [
        picture({ image: ofRoom, alterative_text: 'A bed and a desk by the window' }),
        text('<p><b>A room of your own</b>, with a desk by the window.</p>'),
      ],
      [
        picture({ image: ofKitchen, alterative_text: 'A pot on a green counter' }),
        text('<p><b>A kitchen on every floor</b>, cleaned daily.</p>'),
      ],
      [
        picture({ image: ofLibrary, alterative_text: 'Find a library near you', link: 'https://example.com/libraries' }),
        text('<p><b>Study rooms</b> that stay open all night.</p>'),
      ],
    ),
    table(['Room', 'Bathroom', 'A week'], ['Twin share', 'Shared', '$329'], ['Single', 'Your own', '$449'], ['Studio', 'Your own', '$579']),
    {
      tile: 'Core.SheetBuilderTile',
      settings: { name: 'Come and look around', _schedules: [{ label: 'Tour list', fri: 1, time: '16:00', emails: 'hello@example.com' }] },
      inside: inColumns([
        text('<p>Tours leave from reception every Saturday at 10 am and take half an hour.</p>'),
        text('<p>Too far away? <a href="/contact">Ask us</a> for a tour by video call.</p>'),
      ]),
    },
  );
  // The four cards are spread over two calls, since a single call with four cells would still
  // choose the three-column tile.
  const rules = rows(
    text('<h1>House rules</h1><p>A few things that make a big house a good one.</p>'),
    columns(
      card('<h2>Quiet hours</h2><p>From 11 pm to 7 am, and all day in the exam weeks.</p>'),
      card('<h2>Guests</h2><p>Sign them in at reception. They may stay up to three nights in a row.</p>'),
    ),
    columns(
      card('<h2>Kitchens</h2><p>Label your food and wash up as you go. Fridges are cleared on the last Friday of the month.</p>'),
      card('<h2>Safety</h2><p>No smoking or candles indoors. When the alarm sounds, take the stairs and meet across the street.</p>'),
    ),
  );
  // The builder tile is written out because columns can only make its own two kinds; inColumns
  // still numbers the cards.
  const contact = rows(text('<h1>Contact</h1>'), {
    tile: 'Core.MultiAreaBuilderTile',
    settings: { areas: [area('Reception', 0), area('After hours', 1)] },
    inside: inColumns([
      card('<p>Every day from 8 am to 8 pm.</p><p><a href="mailto:hello@example.com">hello@example.com</a></p>'),
      card('<p>The adviser on duty always answers.</p><p><a href="tel:+61255500142">(02) 5550 0142</a></p>'),
    ]),
  });
  // The line breaks stay in the text and only the indentation after them goes, so the words on
  // either side remain separated.
  const privacy = rows(
    text(`<h1>Privacy</h1>
      <p>We keep your contact details, your lease and what you tell us in welfare checks, so that we can look after you.
      Only the staff of your building and our head office see them. Ask at reception for a copy, or to have something corrected.</p>`),
  );
  const violet = { background_colour: '#3F32A8', menu_item_colour: '#3F32A8', border_colour: '#3F32A8', highlight_colour: '#5B4BE0' };
  // The card with the list menu is also written out, as columns has no case for a single cell.
  const siteMap = rows(
    text('<h1>Site map</h1>'),
    { tile: 'Core.OneColumnBuilderTile', custom_class: 'card', inside: [{ tile: 'Core.ListMenuTile' }] },
    { tile: 'Core.MenuTile', settings: { title: 'Jump to', ...violet } },
  );

  // Only these slugs end up in the returned ids. The menus look up five of them and the settings
  // look up 'privacy', so a renamed slug has to be changed there too.
  return [
    { name: 'Home', slug: 'home', home_page: 1, tiles: home },
    { name: 'Rooms', slug: 'rooms', tiles: rooms },
    { name: 'House rules', slug: 'house-rules', tiles: rules },
    { name: 'Contact', slug: 'contact', tiles: contact },
    { name: 'Privacy', slug: 'privacy', show: 0, tiles: privacy },
    { name: 'Site map', slug: 'site-map', show: 0, tiles: siteMap },
  ];
}
