/*
 * Gathers the session code into one feature: its tables, the rules that run on saves and deletes,
 * its routes and the settings for the pages. identify turns the token or cookie of a request into
 * a user and a session id. config joins the ways to log in with what the app or the portal needs
 * besides.
 */
import type { Context } from 'hono';
import type { ServerFeature } from '../feature';
import type { Server } from '../server';
import { signedInUser } from './accounts';
import { attemptTables } from './attempts';
import { sessionOf } from './caller';
import { accountRules, memberRules, passwordEndsSessions } from './changes';
import { codeTables } from './codes';
import { serveLogin } from './login';
import { serveLoginPages } from './pages';
import { providers } from './providers';
import { pushForm, pushStandIn, servePush } from './push';
import { recoverPassword } from './recovery';
import { serveRegistration } from './registration';
import { termsSlug, twoFactorMode } from './rules';
import { seed } from './seed';
import { sessionTables } from './sessions';
import { serveSignInWindows } from './sign-in-windows';
import { twoFactorTables } from './two-factor';

export { isCrossSite } from './caller';
export { dropCode, findCode, invitedMembers, isAwaited, keepCode } from './codes';
export { logIn } from './login';
export { membersWithDevices, sendPush, type Notification } from './push';
export { recoverPassword, resetLink } from './recovery';
export { siteName } from './rules';
export { newSecret } from './secrets';
export { openSession } from './sessions';

declare module '../person' {
  interface Identity {
    /**
     * Lets a password change spare the session that made it, and ties a push device to its login.
     */
    session?: number;
  }
}

/** Who is signed in, and every way to get there. */
export const sessions: ServerFeature = {
  tables: sessionTables + attemptTables + codeTables + twoFactorTables,
  identify(c, { database }) {
    // A stale cookie gives undefined, which leaves a plain visitor; a stale bearer token throws a
    // 401 instead.
    const session = sessionOf(c, database);
    return session && { user: session.user, session: session.id };
  },
  entities: { 'Core.Member': memberRules, 'Core.User': accountRules },
  everyEntity: passwordEndsSessions,
  routes(server) {
    serveLogin(server);
    serveLoginPages(server);
    serveSignInWindows(server);
    serveRegistration(server);
    servePush(server);
    server.app.put('/feature/users/api/0', async c => c.json(await recoverPassword(c, server)));
  },
  // The login pages call this too, with 'portal', to look for their tile.
  config: (c, server, side) => ({ ...waysIn(), ...(side === 'app' ? appSettings : portalSettings(c, server)) }),
  outboxControls: pushForm,
  seed,
};

/**
 * The same for everybody: the app gets its user from the answer to a login.
 */
const appSettings = { registerSns: true, pushStandIn, termsUrl: `/${termsSlug}` };

function portalSettings(c: Context, server: Server) {
  const person = server.personOf(c);
  // Stays undefined for a visitor.
  return { user: person && signedInUser(server, person.user) };
}

function waysIn() {
  const { google, facebook, linkedin } = providers();
  // A provider without a key is left out. With no variables set the list is just Google, whose key
  // alone has a default.
  return {
    authProviders: [google, facebook, linkedin].filter(({ key }) => key).map(({ name }) => name),
    googleClientId: google.key,
    facebookAppId: facebook.key,
    linkedinClientId: linkedin.key,
    twoFaProviders: ['GoogleAuthenticator', 'TwilioSmsVerify'],
    site_2fa_setting: twoFactorMode(),
  };
}
