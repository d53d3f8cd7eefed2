/*
 * Adds the product's own addresses for login, password reset and a session check, and leaves
 * logging in and resetting to the session module. After a login the member in the answer also gets
 * _is_members, the records that make up their roles here. The session check answers with the text
 * “true” or “false”.
 */
import { entityOf } from '../../src/lib/entity';
import { rolesOf } from '../core/people';
import { Caller } from '../records';
import type { Server } from '../server';
import { logIn, recoverPassword } from '../session';

/** The usual login and reset at the product's own addresses. The login also says what the member is here. */
export function serveLogin(server: Server) {
  for (const root of Object.values(entityOf('Corvanta.UserLogin').urls)) {
    server.app.post(`${root}/:provider?/:factor?`, async c => {
      const answer = await logIn(c, server);
      return c.json({ ...answer, _member: answer._member && { ...answer._member, _is_members: ownRoles(server, answer.id) } });
    });
  }
  server.app.post(entityOf('Corvanta.UserForgot').urls.front, async c => c.json(await recoverPassword(c, server)));
  server.app.get('/custom/corvanta/corvanta/session_check', c => c.text(String(Boolean(server.personOf(c)))));
}

function ownRoles(server: Server, user: number) {
  const person = server.describe({ user });
  const own = new Caller(server, person);
  return rolesOf(own, person.member).flatMap(({ entity, id }) => {
    // The rights are those of the person who has just logged in; a role whose entity they may not
    // read is left out.
    const row = own.grants(entity, 'read').length && own.records(entity.name).first({ id });
    return row ? [{ ...row, is_member_model: entity.entityName }] : [];
  });
}
