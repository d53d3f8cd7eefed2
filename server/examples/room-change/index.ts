/*
 * Seeds three room changes for the first three students by id and links to the list of them. Other
 * examples build on these rows, so their number and order matter.
 */
import { dayOf } from '../../../src/lib/entity';
import type { Host } from '../host';

const wishes = [
  { from_room: '3.04', to_room: '5.12', inDays: 14, reason: 'The tram wakes me at five. A room on the garden side would help.' },
  { from_room: '1.08', to_room: '1.15', inDays: 21, reason: 'Two friends from my course have a free room in their flat.' },
  { from_room: '6.02', to_room: '2.01', inDays: 5, reason: 'I am on crutches for eight weeks.' },
];

export const roomChanges: Host = {
  name: 'Room changes',
  about: 'The record on which the examples of documents, custom fields and workflow stand.',
  links: [{ text: 'All room changes', address: '/admin/examples_room_change', isForAdministrators: true }],
  seed(seed) {
    const residents = seed.server.records('Corvanta.Student').list({ sort: 'id', expand: 'member_id' });
    // Wish and student are paired by position, so fewer than three students would make this throw.
    // The days are split off because the row stores a date instead: 14 becomes the day two weeks
    // from now.
    wishes.forEach(({ inDays, ...wish }, index) => {
      const { id, firstname, lastname } = residents[index]!._member_id;
      const move_date = dayOf(new Date(Date.now() + inDays * 24 * 60 * 60 * 1000));
      seed.insert('Examples.RoomChange', { ...wish, name: `${firstname} ${lastname} to room ${wish.to_room}`, move_date, member_id: id });
    });
  },
};
