/*
 * Lets visitors make an account for themselves and confirm its address by a mailed link. A post to
 * the users API goes through `register`, which has the values checked and then writes a member,
 * its user and, where the site asks for it, a confirmation code and letter in one transaction. The
 * link opens a page whose button posts to the same address, and both routes find the account with
 * `confirmed`. The code has to stay findable after the press, because the redirect opens the page
 * once more.
 */
import type { Context } from 'hono';
import { html } from 'hono/html';
import { entityOf, patterns } from '../../src/lib/entity';
import type { Row } from '../database';
import { linkTo } from '../http/address';
import { bodyOf, isRecord } from '../http/requests';
import { portalPage } from '../pages';
import { Problem } from '../problem';
import { overlongLines } from '../records';
import type { Server } from '../server';
import { findAccount } from './accounts';
import { findCode, keepCode } from './codes';
import { refuseFields, textOf } from './fields';
import { faultOfPassword } from './passwords';
import { siteName } from './rules';
import { newSecret } from './secrets';

const confirmation = '/confirm_account';

/**
 * The setting `registration_status` is compared with these. Any other number leaves the account
 * inactive and sends no letter.
 */
const statuses = { atOnce: 0, byEmail: 3 };

export function serveRegistration(server: Server) {
  server.app.post('/feature/users/api', async (c, next) =>
    server.personOf(c)?.isAdministrator ? next() : c.json(await register(c, server)),
  );

  // Mail programs open each link of a letter to check it. Only a press tells that the owner of the address agrees.
  server.app.get(confirmation, c => {
    const { email, active } = confirmed(c, server);
    const content = active
      ? html`<div class="veska-empty"><h1>Thank you</h1><p>Your account is ready.</p><a class="button" href="/login">Login</a></div>`
      : html`
      <form class="veska-empty" method="post">
        <h1>Welcome</h1>
        <p>Please confirm that ${email} is your address.</p>
        <button class="button">Confirm address</button>
      </form>`;
    return portalPage(server, c, { title: active ? 'Account confirmed' : 'Confirm your address', content, className: 'narrow' });
  });

  server.app.post(confirmation, c => {
    server.records('Core.User').save({ active: 1 }, confirmed(c, server).id);
    // The page reads `email` and `hash` from the address again, so they go along. 303 makes the
    // browser come back with GET.
    return c.redirect(`${confirmation}${new URL(c.req.url).search}`, 303);
  });
}

/** The account whose letter had the link that was opened. */
function confirmed(c: Context, { database }: Server) {
  // The code is looked up under this account's id, so the hash from one person's letter does
  // nothing beside another's email.
  const account = findAccount(database, 'email', c.req.query('email') ?? '');
  if (account && findCode(database, 'confirmation', account.id, c.req.query('hash') ?? '')) return account;
  throw new Problem(
    410,
    'This link has expired or has been used already. If you cannot sign in, get a new one by "Forgotten Password?" at the login.',
  );
}

/** Takes the few values that a visitor may choose. Whether the account is active, and in which groups, is the site's to say. */
async function register(c: Context, server: Server) {
  const sent = await bodyOf(c);
  const { register_enable, registration_status, site_privacy_policy } = server.settings();
  if (!register_enable) throw new Problem(403, 'This site does not offer registration.');
  // The form asks for consent only where there is a page to read.
  const hasTerms = Boolean(server.records('Core.Page').first({ id: site_privacy_policy }));
  // The password is split off, so that `person` can be saved as the member without it.
  const { password, ...person } = checked(sent, { hasTerms });
  const status = registration_status ?? statuses.atOnce;

  // The body is read and checked before this, so nothing is awaited inside. If a step throws, no
  // member is left behind without a login.
  return server.database.transaction(() => {
    const groups = server
      .records('Core.Group')
      .list({ default: 1, admin: 0 })
      .map(({ id }) => id);
    const member_id = server.records('Core.Member').save(person).id;
    const active = status === statuses.atOnce ? 1 : 0;
    const { id, email } = server.records('Core.User').save({ email: person.email, password, active, groups, member_id });
    if (status === statuses.byEmail) sendConfirmation(c, server, id, email);
    return { id, email, member_id, active };
  });
}

function checked(sent: Row, { hasTerms }: { hasTerms: boolean }) {
  // Names may come nested under `_member_id` or flat. Email, password and consent are read from
  // the top level either way.
  const member = isRecord(sent._member_id) ? sent._member_id : sent;
  const [firstname = '', lastname = '', email = ''] = [member.firstname, member.lastname, sent.email].map(value => textOf(value).trim());
  const password = textOf(sent.password);
  // `overlongLines` is spread last, so a message of its own for a field replaces the one above.
  refuseFields({
    firstname: !firstname && 'First name is required',
    lastname: !lastname && 'Last name is required',
    email: !patterns.email.allows.test(email) && 'Email must be a valid email',
    password: faultOfPassword(password),
    tc_checked: hasTerms && Number(sent.tc_checked) !== 1 && 'Please read the Terms and Conditions and agree to them before you proceed',
    ...overlongLines(entityOf('Core.Member'), { firstname, lastname, email }),
  });
  return { firstname, lastname, email, password };
}

function sendConfirmation(c: Context, server: Server, user: number, email: string) {
  const hash = newSecret();
  keepCode(server.database, 'confirmation', user, hash);
  const link = linkTo(c, server, `${confirmation}?${new URLSearchParams({ hash, email })}`);
  server.outbox.put({ kind: 'mail', to: email, subject: `Welcome to ${siteName(server)}`, body: `Please confirm your address:\n${link}` });
}
