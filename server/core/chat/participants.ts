import type { Row } from '../../database';
import { faultAt } from '../../problem';
import type { Caller, EntityRules } from '../../records';
import type { Server } from '../../server';
import { contains, sql, tableOf } from '../../sql';
import { channels, memberships, openTo, participants } from './standing';

const mostFound = 15;

export const participantRules: EntityRules = {
  isNoRole: true,
  // Whoever shows only their screen name is not found, sorted or named by the real one either.
  computed: {
    // Somebody who was deleted has no other name any more.
    member_name: caller => sql`SELECT iif(member_id IS NULL, screen_name, (
      SELECT trim(concat(firstname, ' ', lastname)) FROM ${tableOf('Core.Member')} members
      WHERE members.id = ${participants()}.member_id AND ${showsName(caller)}))`,
  },
  filters: {
    name: {
      reads: ['screen_name', 'member_name'],
      where: (text, caller) => sql`${contains(sql`screen_name`, text)} OR ${showsName(caller)} AND member_id IN (
        SELECT id FROM ${tableOf('Core.Member')} WHERE ${contains(sql`concat(firstname, ' ', lastname)`, text)})`,
    },
    // Whoever can sign in, and has a name to be mentioned by.
    is_present: {
      reads: ['screen_name'],
      where: () => sql`screen_name != '' AND member_id IN (SELECT id FROM ${tableOf('Core.Member')} WHERE active)`,
    },
  },
  answer: addMembers,

  // People are mentioned by it, and some show nothing else of themselves.
  beforeSave({ values: { screen_name }, before }, { database }) {
    if (!screen_name || screen_name === before?.screen_name) return;
    const namesake = sql`SELECT 1 FROM ${participants()} WHERE screen_name = ${screen_name} COLLATE NOCASE AND id != ${before?.id ?? 0}`;
    if (database.get(namesake)) throw faultAt('screen_name', 'Somebody else in the chat has this screen name.');
  },
};

/** Takes somebody who is deleted out of the chat. What they have written there is the others' too, and stays under their screen name. */
export function leaveChat({ id }: Row, { database }: Caller) {
  const own = sql`SELECT id FROM ${participants()} WHERE member_id = ${id}`;
  database.run(sql`UPDATE ${memberships()} SET is_active = 0 WHERE participant_id IN (${own})`);
  database.run(sql`UPDATE ${participants()} SET is_active = 0, show_name = 0, member_id = NULL WHERE member_id = ${id}`);
}

/** SQL condition on participants: this person may know their real name. */
const showsName = ({ person, mayDoAnything }: Caller) =>
  sql`(${Number(mayDoAnything)} OR ${participants()}.show_name OR ${participants()}.member_id = ${person?.member ?? 0})`;

/** Finds channels, then people. Also an administrator finds only what is open to them: choosing a channel joins it. */
export function serveUniversalSearch(server: Server) {
  server.app.get('/feature/core/core/chatUniversalSearch', c => {
    const [{ member }, caller] = [server.signedIn(c), server.callerOf(c)];
    const name = (c.req.query('query') ?? '').trim().replace(/^[@#]/, '');
    if (!name) return c.json([]);
    const people = caller
      .records('Core.ChatParticipant')
      .list({ name, is_active: 1, is_present: 1, expand: 'member_id', limit: mostFound });
    const ids = server.database.column(sql`
      SELECT id FROM ${channels()} WHERE type != 'direct' AND ${contains(sql`name`, name)} AND id IN ${openTo(member)} LIMIT ${mostFound}`);
    const wantsChannels = ids.length && c.req.query('type') !== 'participants';
    const found = wantsChannels ? caller.records('Core.ChatChannel').list({ ids, expand: 'avatar' }) : [];
    return c.json([...found, ...people]);
  });
}

/** Adds the picture of each participant's member, and whether they can sign in: it is all that others in the chat see of them. */
function addMembers(rows: Row[], { database }: Caller) {
  const expanded = rows.filter(row => '_member_id' in row);
  if (!expanded.length) return;
  const members = database.all(sql`
    SELECT members.id AS member, active, images.id, file FROM ${tableOf('Core.Member')} members
    LEFT JOIN ${tableOf('Core.Image')} images ON images.id = image WHERE members.id IN ${expanded.map(row => row.member_id)}`);
  const byMember = new Map(members.map(({ member, active, ...picture }) => [member, { active, ...(picture.id && { _image: picture }) }]));
  for (const row of expanded) {
    const shown = byMember.get(row.member_id);
    if (shown) row._member_id = { id: row.member_id, ...shown, ...row._member_id };
  }
}
