import type { Seed } from '../../seed/seed';
import logo from './logo.svg?raw';
import { seedSite } from './seed-pages';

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

export function seed(seed: Seed) {
  const [australia] = countries.map(name => seed.insert('Core.Country', { name }));
  seed.insert('Core.Currency', { code: 'AUD', name: 'Australian dollar' });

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

  seed.login({ email: 'admin@example.com', firstname: 'Jun', lastname: 'Sato' }, { role: 'administrator', groups: [administrators] });
  seed.login({ email: 'resident@example.com', firstname: 'Mia', lastname: 'Nguyen' }, { role: 'resident', groups: [members] });

  const ids = seedSite(seed);
  seed.save('Core.Setting', { site_privacy_policy: ids.get('privacy'), group_id: members }, setting_id);
}
