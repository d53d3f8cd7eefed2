/*
 * Describes an example with boards of cards and fills the database with it. Seeding goes from the
 * outside in, since a column needs the id of its board and a card the id of its column.
 */
import type { Host } from '../host';

/**
 * Matched by exact text with both boards and cards: the first is a board, the others are cards
 * under Done. Reword one here and below alike, or it is seeded as active.
 */
const archived = ['Last summer', 'Hire a marquee', 'Room plan for block B'];

/**
 * An empty object makes a board without columns, an empty list a column without cards.
 */
const boards = {
  'Welcome week': {
    Ideas: [
      'Walking tour of Tallow Bay for those who come from abroad',
      'Pancake breakfast on the first Sunday',
      'A buddy for everybody under 18',
      'Second-hand bike market in the yard',
      'Photo wall in the lobby',
      'Laundry lessons, with cake',
    ],
    'To do': [
      'Print 212 welcome cards',
      'Ask Ferngate University for the list of late arrivals',
      'Test every key card on levels 1 to 9',
      'Order name tags',
    ],
    'Under way': [
      'Pack the linen bags',
      'Book the airport shuttle',
      'Train the evening desk in sign-in and curfew',
      'Paint the common kitchen',
      'Signs from the station to the door',
    ],
    Done: ['Send the arrival guide', 'Fire drill agreed with the brigade', 'Barbecue permit', 'Hire a marquee', 'Room plan for block B'],
  },
  Repairs: { Reported: ['Dripping tap in B112', 'Lift 2 stops short of level 6'], Booked: ['Dryer 3'], Mended: [] },
  'Garden club': {},
  'Last summer': { Done: ['Repaint the bike shed'] },
};

export const board: Host = {
  name: 'Boards',
  about: 'Drag cards between columns by mouse, finger or keyboard (Space, then the arrows), or send them to another board.',
  links: [
    { text: 'The boards', address: '/examples/board' },
    { text: 'In the app', address: '/app/#examples_board_tile' },
  ],
  entities: {
    'Examples.BoardColumn': { goesWith: ['board_id'] },
    'Examples.BoardCard': { goesWith: ['column_id'] },
  },
  seed(seed) {
    // Gives 0 for 'Hire a marquee' and 1 for 'Dryer 3'. A card does not take over the state of its
    // board.
    const stateOf = (name: string) => ({ is_active: Number(!archived.includes(name)) });
    for (const [name, columns] of Object.entries(boards)) {
      const board_id = seed.insert('Examples.Board', { name, ...stateOf(name) });
      // The order of the keys above becomes the order on the board, counted from 1: Ideas is 1 and
      // Done is 4.
      Object.entries<string[]>(columns).forEach(([name, titles], place) => {
        const column_id = seed.insert('Examples.BoardColumn', { name, board_id, order: place + 1 });
        titles.forEach((title, index) => seed.insert('Examples.BoardCard', { title, column_id, order: index + 1, ...stateOf(title) }));
      });
    }
    seed.page({ name: 'Boards', slug: 'examples/board', show: 0, security_scheme: 'members' }, [{ tile: 'Examples.BoardTile' }]);
  },
};
