import type { ServerFeature } from '../feature';
import { largestUpload } from '../files/store';
import type { Server } from '../server';
import { serveAdministration } from './site/administration';
import { appConfig, appPageRules } from './pages/app';
import { administeredPlacementRules, drawnRules, pageRules, placementRules, registerFeatures, tileRules } from './pages/content';
import { servePageEditor } from './pages/page-editor';
import { describe, lockOutRules, memberRules, passwordRules, roleRules, userRules } from './people/people';
import { audiences, publicScopes, scopes } from './scopes';
import { seed } from './site/seed';
import { copyRules } from './pages/tile-copies';
import { pictureRemovalRules, serveUploads, takeImages, uploadRules } from './files/uploads';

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
    'Core.AppPageTile': appPageRules,
    'Core.HtmlTile': { markup: ({ html }) => `<div class="prose">${html ?? ''}</div>` },
  },
  everyEntity: entity => [passwordRules, roleRules, lockOutRules, tileRules, copyRules, pictureRemovalRules].map(rulesOf => rulesOf(entity)),
  routes(server) {
    serveUploads(server);
    serveAdministration(server);
    servePageEditor(server);
    takeImages(server);
    server.app.get('/custom/core/core/settings', c =>
      c.json({ settings: publicSettings(server, c.req.url), app: { maxUpload: largestUpload } }));
  },
  config: (c, server, side) => ({
    googleMapsApiKey: process.env.GOOGLE_MAPS_API_KEY ?? '',
    ...side === 'app' && appConfig(server.callerOf(c)),
  }),
  start: registerFeatures,
  seed,
};

/** Named one by one: the record also says how the mail server is reached. */
function publicSettings(server: Server, address: string) {
  const settings = server.settings();
  const privacyPage = server.records('Core.Page').first({ id: settings.site_privacy_policy });
  const told = ['site_name', 'site_email', 'support_email', 'site_language', 'register_enable'];
  return {
    ...Object.fromEntries(told.map(key => [key, settings[key]])),
    site_privacy_policy: privacyPage && `/${privacyPage.slug}`,
    site_url: settings.site_url || new URL('/', address).href,
    register_status: settings.registration_status,
  };
}
