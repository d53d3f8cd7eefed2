/*
 * Starts each of two residents screens, moves the tile to another route while that screen still
 * awaits its needs, and checks that the roll is then not opened.
 */
import { expect, test, vi } from 'vitest';
import { initialiseGlobals } from '../../state';
import residents from './screens';

test.each(['', ':userType/portfolio/:id(/:tabName)'] as const)(
  'the screen "%s" that is left before it stands does not put its residents into the next one',
  async pattern => {
    initialiseGlobals();
    const roll = { open: vi.fn(async () => {}) };
    const tile = { route: 'first' };
    const show = residents.routes![pattern] as (given: object) => Promise<unknown>;
    const showing = show({ tile, roll, id: '1', lastList: {}, signInForm: async () => null, places: async () => {} });
    // The handler has already run up to its first await, so it has remembered 'first' and finds a
    // different route when it resumes.
    tile.route = 'next';
    await showing;
    expect(roll.open).not.toHaveBeenCalled();
  },
);
