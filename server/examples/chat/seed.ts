/*
 * Fills the example chat with participants, channels, memberships, messages, a device and two
 * pages. Participants come first, because memberships and messages refer to them by the ids that
 * `participant` returns. Members and images are looked up rather than made, so they have to be in
 * the database before this runs. Message times are counted back from the moment of seeding, which
 * keeps the conversations recent. `firstSettings` is also what a participant gets who is made at a
 * first visit.
 */
import { generateUuid, timestampOf } from '../../../src/lib/entity';
import type { Seed } from '../../seed/seed';

const people = [
  'Priya Nair',
  'Tom Walker',
  'Jun Sato',
  'Mia Reed',
  'Omar Rossi',
  'Leila Haddad',
  'Noah Larsen',
  'Oscar Silva',
  'Ava Cohen',
  'Amara Okafor',
];
/**
 * Both are in minutes, the unit that `lines` and `ago` use: `2 * day + 8` is 2888 minutes.
 */
const [hour, day] = [60, 24 * 60];

interface Channel {
  name: string;
  /**
   * Left out, it means `public`.
   */
  type?: string;
  /**
   * The name of an image without its `.svg`. A channel without one gets no avatar.
   */
  picture?: string;
  /** The first one owns it, the second is an admin. */
  members: string[];
  /**
   * Oldest first: the last line also gives the channel its time of change. A null sender marks a
   * notice that belongs to no participant, such as somebody joining.
   */
  lines: [minutesAgo: number, sender: string | null, text: string][];
}

const channels: Channel[] = [
  {
    name: 'rooftop-film-night',
    type: 'private',
    picture: 'film',
    members: ['priya', 'tom', 'jun', 'mia', 'omar'],
    lines: [
      [2 * day + 8, null, 'Mia Reed joined the channel'],
      [2 * day + 1, 'priya', 'Friday is on: **52 of 60 tickets** are gone :tada:'],
      [2 * day, 'priya', '@tom what is still open?'],
      [
        2 * hour,
        'tom',
        'Only two things, *both before 6 pm*:\n- beanbags up from the store, shelf &#x60;B4&#x60;\n- a word about the noise in #level-9',
      ],
      [5, 'mia', 'I can put the posters up in the lifts.'],
    ],
  },
  { name: 'level-9', picture: 'elevator', members: ['mia', 'priya', 'ava'], lines: [[20, 'ava', 'Is the lift working again?']] },
  {
    name: 'dumpling-club',
    picture: 'dumplings',
    members: ['leila', 'mia'],
    lines: [[hour, 'leila', 'I have a second steamer if anybody needs one']],
  },
  { name: 'sunrise-swim', picture: 'swim', members: ['noah', 'amara'], lines: [[3 * hour, 'noah', 'Saturday, 6:15 at the front door']] },
  { name: 'trivia-team', picture: 'trivia', members: ['mia', 'oscar'], lines: [[2 * day, 'mia', 'We need somebody who knows rivers']] },
  { name: 'futsal', picture: 'futsal', members: ['oscar', 'noah'], lines: [[3 * day, 'oscar', 'Court two is ours on Thursday']] },
  {
    name: 'plant-parents',
    picture: 'plants',
    members: ['ava', 'leila'],
    lines: [[5 * day, 'ava', 'Cuttings on the kitchen sill, help yourselves']],
  },
  { name: 'clothes-swap', picture: 'swap', members: ['amara', 'ava'], lines: [[12 * day, 'amara', 'Who left the green raincoat?']] },
  { name: '@priya, @mia', type: 'direct', members: ['priya', 'mia'], lines: [[day + hour, 'priya', 'Your parcel is at the front desk.']] },
];

const ago = (minutes: number) => timestampOf(new Date(Date.now() - minutes * 60_000));

export function seed(seed: Seed) {
  // Maps a screen name to a participant id. The names in `members` and `lines` are keys of this
  // map, so each must be the lower-case first name of somebody in `people`.
  const ids = new Map(people.map(name => participant(seed, name)));
  for (const { name, type = 'public', picture, members, lines } of channels) {
    // Stays undefined where the channel names no picture or no image of that name is found, so a
    // missing picture does not stop the seeding.
    const avatar = picture && seed.server.records('Core.Image').first({ name: `${picture}.svg` })?.id;
    const chat_channel_id = seed.insert('Core.ChatChannel', {
      name,
      type,
      avatar,
      created: ago(30 * day),
      modified: ago(lines.at(-1)![0]),
    });
    // The order of `members` decides the roles. In `rooftop-film-night`, priya at place 0 is owner
    // and admin, tom at place 1 is admin, and the others are neither.
    members.forEach((member, place) => {
      // For a direct channel this is `false`, and spreading that adds no role fields to the row.
      const roles = type !== 'direct' && { is_owner: Number(place === 0), is_admin: Number(place < 2) };
      seed.insert('Core.ChatChannelParticipant', { chat_channel_id, participant_id: ids.get(member), ...roles });
    });
    for (const [minutes, sender, message] of lines) {
      // A null sender passes through as null instead of being looked up.
      const chat_participant_id = sender && ids.get(sender);
      seed.insert('Core.ChatMessage', { uuid: generateUuid(), chat_channel_id, chat_participant_id, message, created: ago(minutes) });
    }
  }
  seed.insert('Core.ChatDevice', { websocket_id: generateUuid(), fingerprint: 'Phone, Chrome', chat_participant_id: ids.get('mia') });

  const hidden = { show: 0, security_scheme: 'members' };
  seed.page({ name: 'Chat', slug: 'examples/chat', ...hidden }, [{ tile: 'Examples.ChatTile' }]);
  seed.page({ name: 'Chat profile', slug: 'examples/chat-profile', ...hidden }, [{ tile: 'Core.ChatParticipantDetailsTile' }]);
}

/** How everybody begins: they hear of what is written to them. */
export const firstSettings = { show_name: 1, notify_mentions: 1, notify_direct: 1 };

function participant(seed: Seed, name: string) {
  const [firstname, lastname] = name.split(' ') as [string, string];
  // With several members of the same name, sorting by id makes the choice repeatable. If there is
  // none, reading `id` throws and the seeding stops.
  const member_id = seed.server.records('Core.Member').first({ firstname, lastname, sort: 'id' })!.id;
  const screen_name = firstname.toLowerCase();
  // Typed as a fixed pair, so that `new Map` accepts it as key and value.
  return [screen_name, seed.insert('Core.ChatParticipant', { member_id, screen_name, ...firstSettings })] as const;
}
