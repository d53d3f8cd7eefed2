import type { ServerFeature } from '../feature';
import { largestUpload } from '../files/store';
import { menuPages } from '../pages';
import type { Caller } from '../records';
import type { Server } from '../server';
import { administeredPlacementRules, drawnRules, pageRules, placementRules, registerFeatures, tileRules } from './content';
import { describe, memberRules, passwordRules, roleRules, userRules } from './people';
import { audiences, publicScopes, scopes } from './scopes';
import { seed } from './seed';
import { serveUploads, takeImages, uploadRules } from './uploads';

export const core: ServerFeature = {
  plugin: { name: 'Core', description: 'People, pages and files', model_version: 14 },
  describe,
  scopes,
  publicScopes,
  audiences,
  entities: {
    'Core.User': userRules,
    'Core.Member': memberRules,
    'Core.MemberAddress': { goesWith: ['member_id'] },
    'Core.Image': uploadRules('Core.Image', 'img'),
    'Core.File': uploadRules('Core.File', 'files'),
    'Core.Page': pageRules,
    'Core.Plugin': drawnRules,
    'Core.PageTile': placementRules,
    'Core.Tile': administeredPlacementRules,
    'Core.HtmlTile': { markup: ({ html }) => `<div class="prose">${html ?? ''}</div>` },
  },
  everyEntity: entity => [passwordRules(entity), roleRules(entity), tileRules(entity)],
  routes(server) {
    serveUploads(server);
    takeImages(server);
    server.app.get('/custom/core/core/settings', c =>
      c.json({ settings: publicSettings(server, c.req.url), app: { maxUpload: largestUpload } }));
  },
  config: (c, server, side) => side === 'app' ? { menu: appMenu(server.callerOf(c)) } : undefined,
  start: registerFeatures,
  seed,
};

const appMenu = (caller: Caller) => menuPages(caller).filter(page => !page.home_page)
  .map(({ name, slug }) => ({ name, route: `core_app_page_tile/${slug}`, sortOrder: 5 }));

/** Named one by one: the record also says how the mail server is reached. */
function publicSettings(server: Server, address: string) {
  const { site_name, site_url, site_email, support_email, site_language, site_privacy_policy, register_enable, registration_status } = server.settings();
  const privacyPage = server.records('Core.Page').first({ id: site_privacy_policy });
  return {
    site_name, site_email, support_email, site_language, register_enable,
    site_privacy_policy: privacyPage && `/${privacyPage.slug}`,
    site_url: site_url || new URL('/', address).href,
    register_status: registration_status,
  };
}
