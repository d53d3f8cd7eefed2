/*
 * Seeds the base data of the site: countries, a currency, letters, settings, two groups with one
 * login each, and then the pages through seedSite. Ids from one step feed the next, so the order
 * matters. The setting is written twice, because the groups need its id while it needs the id of a
 * group and of a page.
 */
import type { Seed } from '../../seed/seed';
import logo from './logo.svg?raw';
import { seedSite } from './seed-pages';

/**
 * Australia has to stay in front: seed takes the id of the first country for both country fields
 * of the setting.
 */
const countries = [
  'Australia',
  'Brazil',
  'Canada',
  'China',
  'France',
  'Germany',
  'India',
  'Indonesia',
  'Japan',
  'Kenya',
  'Malaysia',
  'New Zealand',
  'Singapore',
  'South Korea',
  'United Kingdom',
  'United States',
  'Vietnam',
];

/** Texts for the operator's server, which sends them. This one writes its letters itself. */
const emails = [
  {
    name: 'Answers received',
    description: 'Thanks whoever has sent a document',
    subject: 'We have your answers',
    text: 'Thank you, your answers have arrived. We will be in touch if anything is missing.',
    html: '<p>Thank you, your answers have arrived.</p>\n<p>We will be in touch if anything is missing.</p>',
  },
  {
    name: 'Moving in',
    description: 'Goes to new residents a week before they arrive',
    subject: 'Your room is nearly ready',
    text: 'We look forward to meeting you. Please bring your photo ID to the front desk.',
    html: '<p>We look forward to meeting you.</p>\n<p>Please bring your <b>photo ID</b> to the front desk.</p>',
  },
];

export function seed(seed: Seed) {
  const [australia] = countries.map(name => seed.insert('Core.Country', { name }));
  seed.insert('Core.Currency', { code: 'AUD', name: 'Australian dollar' });
  // The Core plugin record must exist before this runs. If it were missing, reading its id would
  // throw here, before the letters and settings are written.
  const plugin_id = seed.server.records('Core.Plugin').first({ name: 'Core' })!.id;
  for (const email of emails) seed.insert('Core.Email', { ...email, plugin_id });

  // The groups store this id, so the setting comes before them. The logo can be saved inline,
  // because its value is worked out before the insert is called.
  const setting_id = seed.insert('Core.Setting', {
    site_name: 'Pelbrook',
    site_email: 'hello@example.com',
    support_email: 'support@example.com',
    site_language: 'en-AU',
    company: 'Pelbrook Student Living',
    site_logo: seed.image('Pelbrook', logo),
    site_country: australia,
    country: australia,
    // Residents are invited by their property: an account made at the door would belong to nobody, and be refused.
    register_enable: 0,
    registration_status: 0,
    pagination_list_length: 25,
  });
  const administrators = seed.insert('Core.Group', { name: 'Administrators', admin: 1, system: 1, setting_id });
  const members = seed.insert('Core.Group', { name: 'Members', default: 1, system: 1, setting_id });

  // Both logins pass group ids, so the groups have to be inserted first.
  seed.login({ email: 'admin@example.com', firstname: 'Jun', lastname: 'Sato' }, { role: 'administrator', groups: [administrators] });
  seed.login({ email: 'resident@example.com', firstname: 'Mia', lastname: 'Nguyen' }, { role: 'resident', groups: [members] });

  const ids = seedSite(seed);
  // The third argument makes this a change to the setting above. Neither the privacy page nor the
  // Members group existed when it was inserted.
  seed.save('Core.Setting', { site_privacy_policy: ids.get('privacy'), group_id: members }, setting_id);
}
