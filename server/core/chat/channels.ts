/*
 * Keeps the rules for chat channels and for the memberships that tie participants to them. Callers
 * who may do anything skip the checks of permission, but not those for taken names and double
 * memberships. Anyone else who creates a channel is noted in `chat_founders`, which lets them save
 * their own first membership unchecked and is cleared once that is stored. Whoever is put out by
 * another is noted in `chat_kicks`, and from then on needs an admin to get back in, even to a
 * public channel.
 */
import type { Row } from '../../database';
import { Problem } from '../../problem';
import { keepReserved, type Caller, type Change, type EntityRules } from '../../records';
import { sql } from '../../sql';
import { channels, identityOf, memberships, messages, participants, refuseErasing, standingIn } from './standing';

export const channelRules: EntityRules = {
  computed: { last_message: () => sql`SELECT max(id) FROM ${messages()} WHERE chat_channel_id = ${channels()}.id AND is_active` },
  filters: {
    participant_id: id => sql`id IN (SELECT chat_channel_id FROM ${memberships()} WHERE participant_id = ${id} AND is_active)`,
  },
  answer: addMemberships,
  beforeDelete: refuseErasing,

  beforeSave(change, caller) {
    keepReserved(['participants', 'messages', 'chat_channel_participants'], change, caller);
    if (!caller.mayDoAnything) checkChannel(change, caller);
    // Merged because a change may hold only some fields. Switching a channel on again sends
    // perhaps no name, yet another channel may have taken it meanwhile.
    refuseTakenName({ ...change.before, ...change.values }, caller);
    keepNewerMessages(change, caller);
  },
  afterSave({ id, before }, { database, person, mayDoAnything }) {
    if (!before && person && !mayDoAnything) database.run('INSERT OR REPLACE INTO chat_founders VALUES (?, ?)', [id, person.member]);
  },
};

export const membershipRules: EntityRules = {
  goesWith: ['chat_channel_id', 'participant_id'],
  beforeDelete: refuseErasing,

  beforeSave(change, caller) {
    const { values, before } = change;
    if (before) keepReserved(['chat_channel_id', 'participant_id', 'is_owner'], change, caller);
    // A new membership has no id yet, and 0 lets the search for a twin compare it with all the
    // stored ones.
    const { id = 0, chat_channel_id, participant_id } = { ...before, ...values } as Row;
    if (!caller.mayDoAnything) checkMembership(change, caller);
    const twin = sql`SELECT 1 FROM ${memberships()} WHERE chat_channel_id = ${chat_channel_id} AND participant_id = ${participant_id} AND id != ${id}`;
    if (caller.database.get(twin)) throw new Problem(409, 'This person is in the channel already.');
  },

  afterSave({ id, values, before }, caller) {
    const { database } = caller;
    // Somebody may join a public channel before its founder has.
    const newcomer = sql`SELECT member_id FROM ${participants()} WHERE id = ${values.participant_id ?? 0}`;
    if (!before) database.run(sql`DELETE FROM chat_founders WHERE channel = ${values.chat_channel_id ?? 0} AND member IN (${newcomer})`);
    if (values.is_active) database.run('DELETE FROM chat_kicks WHERE membership = ?', [id]);
    const isKick = before?.is_active && values.is_active === 0 && !isOwn(before.participant_id, caller);
    if (isKick) database.run('INSERT OR IGNORE INTO chat_kicks VALUES (?)', [id]);
  },
};

function checkChannel({ values, before }: Change, { database, person }: Caller) {
  if (before && !standingIn(database, before.id, person!.member)?.is_owner) throw new Problem(403, 'Only its owner may change a channel.');
  if (before) delete values.type;
  else if (!['private', 'public'].includes(values.type)) throw new Problem(422, 'A new channel is private or public.');
  // A channel whose name breaks the pattern can still be saved, as long as that name is not
  // changed.
  const isNamedAnew = !before || ('name' in values && values.name !== before.name);
  if (isNamedAnew && !/^[a-zA-Z0-9-]+$/.test(values.name ?? '')) throw new Problem(422, 'A name has only letters, digits and hyphens.');
}

function refuseTakenName({ id = 0, name, type, is_active }: Row, { database }: Caller) {
  // Only a 0 frees the name. Where `is_active` is missing, as it may be for a new channel, the
  // name is still checked.
  if (is_active === 0 || type === 'direct') return;
  if (database.get(sql`SELECT 1 FROM ${channels()} WHERE is_active AND name = ${name} COLLATE NOCASE AND id != ${id}`)) {
    throw new Problem(422, 'A channel with this name already exists.');
  }
}

/** The chat goes on while the administration's form is open, and the form's list knows nothing of that. */
function keepNewerMessages({ values, before }: Change, { database }: Caller) {
  if (!before || !values.messages) return;
  // If the form sends 3 and 5 while the channel also has 4, 7 and 8, the newest is 5, so 7 and 8
  // are added and 4 stays left out. An empty list gives 0 and brings back all messages.
  const newest = values.messages.reduce((most: number, id: number) => Math.max(most, id), 0);
  values.messages.push(...database.column(sql`SELECT id FROM ${messages()} WHERE chat_channel_id = ${before.id} AND id > ${newest}`));
}

/** Whole records are sent, so flags that are not the caller's to set stay as they were. Coming and going is refused aloud. */
function checkMembership({ values, before }: Change, caller: Caller) {
  const { database, person } = caller;
  const { chat_channel_id: channel, participant_id } = { ...before, ...values } as Row;
  const isSelf = isOwn(participant_id, caller);
  const isFounding = isSelf && database.get('SELECT 1 FROM chat_founders WHERE channel = ? AND member = ?', [channel, person!.member]);
  // Leaves before the flags are removed below, so that founders can make themselves owner of their
  // channel.
  if (isFounding) return;

  const standing = standingIn(database, channel, person!.member);
  delete values.is_owner;
  if (!standing?.is_owner) delete values.is_admin;
  if (!isSelf) for (const key of ['is_starred', 'is_muted']) delete values[key];

  const [type] = database.column<string>(sql`SELECT type FROM ${channels()} WHERE id = ${channel}`);
  const wasKicked = before && database.get('SELECT 1 FROM chat_kicks WHERE membership = ?', [before.id]);
  const comes = !before || (values.is_active && !before.is_active);
  const goes = before?.is_active && 'is_active' in values && !values.is_active;
  // Turns other false values into 0, the one that `afterSave` compares with to recognise a kick.
  if (goes) values.is_active = 0;
  if (comes && !participant_id) throw new Problem(422, 'Please choose a participant.');
  // Someone who left a public channel of their own accord may return by themselves, while someone
  // who was kicked may not.
  if (comes && !standing?.is_admin && (type !== 'public' || wasKicked))
    throw new Problem(403, 'Only an admin of this channel can let somebody in.');
  if (goes && !standing?.is_admin && !isSelf) throw new Problem(403, 'Only an admin of this channel can kick somebody.');
}

const isOwn = (participant: number, { database, person }: Caller) =>
  Boolean(person && database.get(sql`SELECT 1 WHERE ${participant} IN ${identityOf(person.member)}`));

/** Gives each listed participant their membership of that channel. They are copied, since channels share their rows. */
function addMemberships(rows: Row[], caller: Caller) {
  const listed = rows.filter(row => row._participants?.length);
  if (!listed.length) return;
  const all = caller.records('Core.ChatChannelParticipant').list({ chat_channel_id: listed.map(({ id }) => id) });
  // One query serves all the channels, and its rows are then found by pair: "3 8" is participant 8
  // in channel 3. A pair without a membership gives `undefined`.
  const byPair = new Map(all.map(one => [`${one.chat_channel_id} ${one.participant_id}`, one]));
  for (const row of listed) {
    row._participants = row._participants.map((one: Row) => ({ ...one, _chat_channel_participant: byPair.get(`${row.id} ${one.id}`) }));
  }
}
