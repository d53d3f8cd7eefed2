/*
 * Describes the moving-out wizard for the list of examples and seeds the members' page that holds
 * its single tile; it adds no routes or rules.
 */
import type { Host } from '../host';

export const movingOut: Host = {
  name: 'Moving out',
  about: 'A super wizard: its steps are a tree, each may hold you back, and the address knows where you are. Nothing is stored.',
  links: [
    { text: 'The wizard', address: '/examples/moving-out' },
    { text: 'In the app', address: '/app/#examples_moving_out_tile' },
  ],
  seed(seed) {
    seed.page({ name: 'Moving out', slug: 'examples/moving-out', show: 0, security_scheme: 'members' }, [
      { tile: 'Examples.MovingOutTile' },
    ]);
  },
};
