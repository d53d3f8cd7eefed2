import type { Context } from 'hono';
import { html } from 'hono/html';
import { claimEmail, loginOf, makeLogin, refuseMightier, rolesOf } from '../../core/people/people';
import { linkTo } from '../../http/address';
import { bodyOf } from '../../http/requests';
import { portalPage } from '../../pages';
import { Problem } from '../../problem';
import { storedRow, type Caller, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { findCode, isAwaited, keepCode, newSecret, resetLink, siteName } from '../../session';
import { pageSettings } from '../people/portal';
import { employeeOf } from '../person';
import { isExpected } from './leases';
import { actions, refuseOutOfLease, refuseStarrez } from './rights';

const confirmation = '/confirm_registration';

export function serveInvitations(server: Server) {
  const { app, database } = server;

  app.post(`${actions}/resend_registration_email`, async c => {
    const member = uninvited(server.callerOf(c), Number((await bodyOf(c)).member_id) || 0);
    return c.json({ success: true, message: `The registration email has been sent to ${invite(c, server, member)}.` });
  });

  app.get('/Corvanta/img/student-registration-email.png', async c =>
    c.body(String(await drawLetter(siteName(server))), 200, { 'content-type': 'image/svg+xml' }),
  );

  // The link works until a password is chosen: mail programs open it to check it, and people leave halfway.
  app.get(confirmation, c => {
    // Who has chosen a password opens the letter again, and signs in from there: the login leads back to this address.
    if (server.personOf(c)?.member === memberIn(c)) return c.redirect(pageSettings.loginRedirect);
    const { firstname } = invited(c, server);
    const content = html`
      <form class="veska-empty" method="post">
        <h1>Welcome, ${firstname}</h1>
        <p>Confirm your registration, then choose your password.</p>
        <button class="button">Confirm registration</button>
      </form>`;
    return portalPage(server, c, { title: 'Confirm your registration', content, className: 'narrow' });
  });

  app.post(confirmation, c =>
    database.transaction(() => {
      const { id } = invited(c, server);
      server.records('Core.Member').save({ active: 1 }, id);
      if (!loginOf(server.system, id)) makeLogin(server.system, id);
      const login = loginOf(server.system, id)!;
      return c.redirect(resetLink(server, { id: login.id, email: login.email }), 303);
    }),
  );
}

/** Answers the address that it went to. An earlier invitation no longer works. */
export function invite(c: Context, server: Server, member: number, site = siteName(server)) {
  const { firstname } = storedMember(server, member)!;
  const [to, hash] = [addressOf(server, member), newSecret()];
  // The link makes their login, and no two logins share an address.
  claimEmail(server.system, to, loginOf(server.system, member)?.id);
  keepCode(server.database, 'invitation', member, hash, to);
  const link = linkTo(c, server, `${confirmation}?${new URLSearchParams({ member: String(member), hash })}`);
  server.outbox.put({ kind: 'mail', to, ...letter(site, firstname, link) });
  return to;
}

/** Whoever was invited has no password to forget, and asks for one in the app all the same when the letter is lost. */
export function inviteAgain(c: Context, server: Server, email: string) {
  const newcomers = sql`SELECT id FROM ${tableOf('Core.Member')} WHERE email = ${email} AND user_id IS NULL`;
  for (const member of server.database.column<number>(newcomers)) renew(c, server, member);
}

/** Whoever was invited at a mistyped address gets another letter at the right one: before the lease staff cannot send any. */
export const invitedRules: EntityRules = {
  afterSave({ id, values, before }, { request, server }) {
    const isMoved = before && values.email && values.email !== before.email;
    if (isMoved && request) renew(request, server, id);
  },
};

/** Sends the invitation again to whoever has not used theirs. */
function renew(c: Context, server: Server, member: number) {
  if (isAwaited(server.database, 'invitation', member) && isExpected(server, member)) invite(c, server, member);
}

const letter = (site: string, firstname: string, link: string) => ({
  subject: `Welcome to ${site}`,
  body:
    `Hi ${firstname},\n\nYour account is waiting for you. Confirm your registration and choose a password here:\n${link}\n\n` +
    'The link works for 14 days, until you have chosen your password.',
});

/** The letter as a picture, for staff who are about to import residents. Browsers go by its type, not by its name. */
function drawLetter(site: string) {
  const { subject, body } = letter(site, 'Sam', 'https://…');
  return html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 420 256" width="420" height="256">
    <foreignObject width="420" height="256">
      <div xmlns="http://www.w3.org/1999/xhtml" style="padding: 20px; font: 15px/1.5 system-ui, sans-serif; color: #1d1d29">
        <b>${subject}</b>
        <p style="margin: 12px 0 0; white-space: pre-line">${body}</p>
      </div>
    </foreignObject>
  </svg>`;
}

const storedMember = ({ database }: Server, id: number) => storedRow(database, 'Core.Member', id);

/** The link leads to a new password, so it goes to whoever owns the login. */
const addressOf = (server: Server, member: number): string => (loginOf(server.system, member) ?? storedMember(server, member))?.email;

/** Residents, staff and team members alike, for whoever may change all that they are here. */
function uninvited(caller: Caller, member: number) {
  employeeOf(caller);
  const roles = rolesOf(caller, member);
  if (!roles.length) throw new Problem(404, 'This member is not there. They may have been deleted.');
  refuseMightier(caller, member);
  if (roles.every(({ entity }) => entity.name === 'Corvanta.Student')) {
    const resident = storedRow(caller.database, roles[0]!.entity, roles[0]!.id)!;
    refuseStarrez(resident);
    refuseOutOfLease(resident);
  }
  const canLogIn = storedMember(caller.server, member)!.active && loginOf(caller, member);
  if (canLogIn) throw new Problem(409, 'Cannot send activation email to active members');
  return member;
}

const memberIn = (c: Context) => Number(c.req.query('member')) || 0;

/** An invitation that went to a mistyped address dies when the address is put right. */
function invited(c: Context, server: Server) {
  const id = memberIn(c);
  const sentTo = findCode(server.database, 'invitation', id, c.req.query('hash') ?? '')?.note;
  if (!sentTo || sentTo !== addressOf(server, id) || !isExpected(server, id)) {
    throw new Problem(
      410,
      'This link has expired or has been used already. If you have chosen a password, sign in with it. Otherwise get a new link by "Forgotten Password?" at the login, or from the staff of your property.',
    );
  }
  return storedMember(server, id)!;
}
