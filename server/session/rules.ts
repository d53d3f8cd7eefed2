import { contentAreaMarkup } from '../pages';
import type { Server } from '../server';

export const siteName = (server: Server): string => server.settings().site_name ?? 'Corvanta';

/** "optional": each member decides. "enabled": everybody has to. */
export const twoFactorMode = () => (process.env.TWO_FACTOR === 'enabled' ? 'enabled' : 'optional');

export const termsSlug = 'terms';

/** What stands on the site's terms page. Without that page there is nothing to accept. */
export function eulaOf(server: Server) {
  const page = server.records('Core.Page').first({ slug: termsSlug, is_active: 1 });
  return page && String(contentAreaMarkup(server.system, page.content_area_id));
}
