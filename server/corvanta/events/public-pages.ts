/*
 * Seeds two public pages, the list of events and the waiver, and serves the picture for the event
 * widget. The waiver's page takes its slug from waiverUrl, which the events feature also hands out
 * in its config, so one constant decides both.
 */
import type { Seed } from '../../seed/seed';
import type { Server } from '../../server';
import splash from './splash.svg?raw';

export const waiverUrl = '/appwaiver';

const waiver = `<h1>Event waiver</h1>
  <p>You take part in our events at your own risk, and follow the directions of the staff who run them.
  Tell us beforehand of any allergy or condition that we should know about.</p>
  <p>We take photos at events and may share them afterwards. Tell the photographer if you would rather not be in them.</p>`;

export function seedPublicPages(seed: Seed) {
  seed.page({ name: "What's on", slug: 'whats-on' }, [
    {
      tile: 'Core.HtmlTile',
      settings: { html: "<h1>What's on</h1><p>The coming events of our houses, and how the last ones went.</p>" },
      row: 0,
    },
    { tile: 'Corvanta.EventWidgetTile', row: 1 },
  ]);
  // The slug is the address without its slash: “/appwaiver” gives “appwaiver”.
  seed.page({ name: 'Event waiver', slug: waiverUrl.slice(1), show: 0, system: 1 }, [
    { tile: 'Core.HtmlTile', settings: { html: waiver } },
  ]);
}

/** The picture that the event widget shows for every event. Browsers go by its type, not by its name. */
export function serveSplash({ app }: Server) {
  // 86400 seconds let a browser keep the picture for a day.
  app.get('/Corvanta/img/eventsplash.jpg', c => c.body(splash, 200, { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' }));
}
