/*
 * Lists the chat's screens, for a resident in the app and for staff in the portal. Channels and
 * dialogs have no address here, so the rows press their way to them.
 */
import type { Page } from '@playwright/test';
import type { Screen } from '../screen';

const pressing =
  (...names: string[]) =>
  async (page: Page) => {
    // Without `first`, a name that fits two buttons fails here instead of pressing one of them.
    for (const name of names) await page.getByRole('button', { name, exact: true }).click();
  };

export default [
  { name: 'the public channels', as: 'resident', app: 'examples_chat_tile', open: pressing('Public'), shows: 'sunrise-swim' },
  {
    name: 'a new channel',
    as: 'resident',
    app: 'examples_chat_tile',
    open: pressing('Public', 'Create Public Channel'),
    shows: 'Public name',
  },
  { name: 'a conversation', as: 'staff', portal: '/examples/chat', open: pressing('rooftop-film-night'), shows: 'what is still open' },
  {
    name: 'the search',
    as: 'staff',
    portal: '/examples/chat',
    open: page => page.getByLabel('Universal search').fill('le'),
    shows: '@leila',
  },
  { name: 'the profile', as: 'staff', portal: '/examples/chat-profile', shows: 'Notify on mention' },
] satisfies Screen[];
