import type { Context } from 'hono';
import type { ServerFeature } from '../../feature';
import { largestUpload } from '../../files/store';
import { linkTo } from '../../http/address';
import type { Server } from '../../server';
import { serveAdministration } from './administration';
import { seed } from './seed';

export const site: ServerFeature = {
  plugin: { name: 'Core', description: 'People, pages and files', model_version: 14 },
  routes(server) {
    serveAdministration(server);
    server.app.get('/custom/core/core/settings', c =>
      c.json({ settings: publicSettings(c, server), app: { maxUpload: largestUpload, social: ownPages } }),
    );
  },
  config: () => ({ googleMapsApiKey: process.env.GOOGLE_MAPS_API_KEY ?? '' }),
  seed,
};

/** The seeded firm's pages on social networks. No record holds them: an operator sets them where its server runs. */
const ownPages = {
  facebook_page: 'https://facebook.example.org/pelbrook',
  instagram_page: 'https://instagram.example.org/pelbrook',
};

/** Named one by one: the record also says how the mail server is reached. */
function publicSettings(c: Context, server: Server) {
  const settings = server.settings();
  const privacyPage = server.records('Core.Page').first({ id: settings.site_privacy_policy });
  const told = ['site_name', 'site_email', 'support_email', 'site_language', 'register_enable'];
  return {
    ...Object.fromEntries(told.map(key => [key, settings[key]])),
    site_privacy_policy: privacyPage && `/${privacyPage.slug}`,
    site_url: linkTo(c, server, '/'), // Code there puts paths right behind it.
    register_status: settings.registration_status,
  };
}
