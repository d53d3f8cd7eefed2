import type { ServerFeature } from '../feature';
import { largestUpload } from '../files/store';
import type { Server } from '../server';
import { drawnRules, pageRules, placementRules, registerFeatures, tileRules } from './content';
import { describe, memberRules, passwordRules, roleRules, userRules } from './people';
import { audiences, publicScopes, scopes } from './scopes';
import { seed } from './seed';
import { serveUploads, uploadRules } from './uploads';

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
    'Core.Tile': placementRules,
  },
  everyEntity: entity => [passwordRules(entity), roleRules(entity), tileRules(entity), entity.prefix === 'CoreHtmlTile' ? htmlTile : undefined],
  routes(server) {
    serveUploads(server);
    server.app.get('/custom/core/core/settings', c => c.json({ settings: publicSettings(server, c.req.url), app: { maxUpload: largestUpload } }));
  },
  start: registerFeatures,
  seed,
};

const htmlTile = { markup: ({ html }: { html?: string }) => html ?? '' };

/** Named one by one: the record also says how the mail server is reached. */
function publicSettings(server: Server, address: string) {
  const { site_name, site_url, site_email, support_email, site_language, site_privacy_policy, register_enable, registration_status } = server.settings();
  return {
    site_name, site_email, support_email, site_language, site_privacy_policy, register_enable,
    site_url: site_url || new URL('/', address).href,
    register_status: registration_status,
  };
}
