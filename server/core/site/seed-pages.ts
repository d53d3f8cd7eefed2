import type { PlacedTile } from '../../seed/seed';

const text = (html: string, place: { row: number; column?: number; custom_class?: string }): PlacedTile => ({
  tile: 'Core.HtmlTile',
  settings: { html },
  ...place,
});

const cards = (row: number, ...texts: string[]) => texts.map((html, column) => text(html, { row, column, custom_class: 'card' }));

export const pages = [
  {
    name: 'Home',
    slug: 'home',
    home_page: 1,
    tiles: [
      text('<h1>Welcome home</h1><p>Everything about living with us, from your first day to your last exam.</p>', { row: 0 }),
      ...cards(
        1,
        '<h2>Moving in</h2><p>Reception is open from 8 am to 8 pm on arrival days. Bring photo ID and we will have your key ready.</p>',
        '<h2>Something broken?</h2><p>Tell reception before noon and most repairs are done the same day.</p>',
        '<h2>Somebody to talk to</h2><p>Our resident advisers are here day and night, for big things and small.</p>',
      ),
    ],
  },
  {
    name: 'House rules',
    slug: 'house-rules',
    tiles: [
      text('<h1>House rules</h1><p>A few things that make a big house a good one.</p>', { row: 0 }),
      ...cards(
        1,
        '<h2>Quiet hours</h2><p>From 11 pm to 7 am, and all day in the exam weeks.</p>',
        '<h2>Guests</h2><p>Sign them in at reception. They may stay up to three nights in a row.</p>',
      ),
      ...cards(
        2,
        '<h2>Kitchens</h2><p>Label your food and wash up as you go. Fridges are cleared on the last Friday of the month.</p>',
        '<h2>Safety</h2><p>No smoking or candles indoors. When the alarm sounds, take the stairs and meet across the street.</p>',
      ),
    ],
  },
  {
    name: 'Contact',
    slug: 'contact',
    tiles: [
      text('<h1>Contact</h1>', { row: 0 }),
      ...cards(
        1,
        '<h2>Reception</h2><p>Every day from 8 am to 8 pm.</p><p><a href="mailto:hello@example.com">hello@example.com</a></p>',
        '<h2>After hours</h2><p>The adviser on duty always answers.</p><p><a href="tel:+61255500142">(02) 5550 0142</a></p>',
      ),
    ],
  },
  {
    name: 'Privacy',
    slug: 'privacy',
    show: 0,
    tiles: [
      text(
        `<h1>Privacy</h1>
        <p>We keep your contact details, your lease and what you tell us in welfare checks, so that we can look after you.
        Only the staff of your own building see them. Ask at reception for a copy, or to have something corrected.</p>`,
        { row: 0 },
      ),
    ],
  },
];
