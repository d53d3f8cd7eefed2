/*
 * Gives a site its pages for the terms, for registration and for a person's own details, and sets
 * where the login tile leads. The terms page gets the slug by which `eulaOf` looks for it, so
 * seeding it is what gives people terms to accept.
 */
import type { Seed } from '../seed/seed';
import { termsSlug } from './rules';

const terms = `<h1>Terms of use</h1>
  <p>This service is for the people who live and work in our buildings. Your login is yours alone: keep its password to yourself.</p>
  <h2>What you post</h2>
  <p>Be kind, and post only what is yours to share. Staff may take down what breaks the house rules.</p>
  <h2>Welfare checks</h2>
  <p>We may ask how you are. Your answers go to the staff of your building and to our head office. In an emergency, always call 000.</p>`;

export function seed(seed: Seed) {
  const switches = { show_email: 1, show_password: 1, show_address: 1, show_image: 1, show_logout: 1 };
  seed.page({ name: 'Terms of use', slug: termsSlug, show: 0, system: 1 }, [{ tile: 'Core.HtmlTile', settings: { html: terms } }]);
  seed.page({ name: 'Registration', slug: 'register', show: 0 }, [{ tile: 'Core.RegistrationTile' }]);
  seed.page({ name: 'Your details', slug: 'user', security_scheme: 'members', system: 1 }, [
    { tile: 'Core.UserDetailsTile', settings: switches },
  ]);

  // The home page has to be there before this runs, otherwise `redirect` stays undefined.
  const home = seed.server.records('Core.Page').first({ home_page: 1 });
  seed.save('Core.LoginTile', { _redirects: [{ group: 0, redirect: home?.id }] });
}
