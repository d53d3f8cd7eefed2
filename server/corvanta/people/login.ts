import type { Context } from 'hono';
import { entityOf } from '../../../src/lib/entity';
import { rolesOf } from '../../core/people/people';
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import { Caller } from '../../records';
import type { Server } from '../../server';
import { logIn, recoverPassword } from '../../session';
import { minutes } from '../../session/durations';
import { lookOfProperty } from '../places/lookups';
import { inviteAgain } from '../residents/invitations';

/** The usual login and reset at the product's own addresses. The login also says what the member is here. */
export function serveLogin(server: Server) {
  for (const root of Object.values(entityOf('Corvanta.UserLogin').urls)) {
    server.app.post(`${root}/:provider?/:factor?`, async c => {
      const answer = await logIn(c, server);
      return c.json({ ...answer, _member: answer._member && { ...answer._member, _is_members: ownRoles(server, answer.id) } });
    });
  }
  serveReset(server);
  server.app.get('/custom/corvanta/corvanta/session_check', c => c.text(String(isSessionAlive(server, c))));
}

/** Tells an open page whether its session still lives. A refusal would look to it like a server in trouble. */
function isSessionAlive(server: Server, c: Context) {
  try {
    return Boolean(server.personOf(c));
  } catch (problem) {
    if (problem instanceof Problem) return false;
    throw problem;
  }
}

/** Where somebody lives is told once, to the page that follows their new password. Any other question gets the same empty answer. */
function serveReset(server: Server) {
  const justReset = new Map<string, number>();
  server.app.post(entityOf('Corvanta.UserForgot').urls.front, async c => {
    const answer = await recoverPassword(c, server, email => inviteAgain(c, server, email));
    const { confirm_reset, email } = await bodyOf(c);
    if (confirm_reset) justReset.set(email, Date.now() + minutes(1));
    return c.json(answer);
  });
  server.app.get('/custom/corvanta/corvantastudent/student_by_email', c => {
    const email = c.req.query('email') ?? '';
    const until = justReset.get(email) ?? 0;
    justReset.delete(email);
    return c.json(until > Date.now() ? lookOfProperty(server, email) : {});
  });
}

function ownRoles(server: Server, user: number) {
  const person = server.describe({ user });
  const own = new Caller(server, person);
  return rolesOf(own, person.member).flatMap(({ entity, id }) => {
    const row = own.grants(entity, 'read').length && own.records(entity.name).first({ id });
    return row ? [{ ...row, is_member_model: entity.entityName }] : [];
  });
}
