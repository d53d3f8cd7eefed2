import { randomUUID } from 'node:crypto';
import type { Site } from './site';

/** A published page that no menu offers, with tiles by name: `{ HtmlTile: { html }, 'Corvanta.ListTile': {} }`. Answers its slug. */
export async function makePage(site: Site, tiles: { [name: string]: object }) {
  const request = await site.as('admin@example.com');
  const slug = `page-${randomUUID()}`;
  const { id } = await request('POST', '/admin/core/corepage/api', { name: 'Made for a journey', slug, show: 0 });
  const { content_area_id } = await request('GET', `/admin/core/corepage/api/${id}`);
  for (const [name, settings] of Object.entries(tiles)) {
    const _page_tile_id = { content_area_id, padding: 0, margin: 0, border: 0 };
    const [entity, feature = 'core'] = name.toLowerCase().split('.').reverse();
    await request('POST', `/admin/${feature}/${feature}${entity}/api`, { ...settings, _page_tile_id });
  }
  return slug;
}

/** Makes sure that the app selector has something to show, and answers its name. */
export async function offerApp(site: Site) {
  const request = await site.as('admin@example.com');
  const name = `Laundry ${randomUUID().slice(0, 8)}`;
  await request('POST', '/admin/core/coreplugin/api', { name, app: 1 });
  return name;
}
