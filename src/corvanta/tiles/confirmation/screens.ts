/*
 * Shows a tick with a text of thanks, and offers the login in the app to whoever is not signed in.
 */
import done from '@tabler/icons/outline/circle-check.svg?raw';
import { html } from 'lit-html';
import { config } from '../../../lib/config';
import { isSignedIn } from '../../../lib/session';
import { gotoPage, parseQuery, screens } from '../../../lib/shell';
import { EmptyView } from '../../../lib/views';

const login = html`<button type="button" class="button" @click=${() => gotoPage(config.loginTile)}>Login</button>`;

export default screens({
  title: 'Confirmation',
  routes: {
    '': ({ tile }) => {
      // The tile's own query wins over the address, and only the exact text "true" counts.
      const isGeneric = { ...parseQuery(), ...tile.query }.generic === 'true';
      const text = isGeneric ? 'Thank you. That is done.' : 'Thank you. Your account is confirmed.\nYou can now login in the app.';
      return new EmptyView({ picture: done, text, actions: config.isApp && !isSignedIn() && login });
    },
  },
});
