/*
 * Pins down the label of a direct conversation, which `faceOf` and `tagOf` produce together.
 */
import { expect, test } from 'vitest';
import '../../core/late';
import { recordOf } from '../data';
import { faceOf, tagOf } from './records';

test('a direct conversation goes by the other person, and once they are deleted by its own name, not by that of whoever is left', () => {
  const [priya, mia] = ['priya', 'mia'].map((screen_name, index) => recordOf('Core.ChatParticipant', { id: index + 1, screen_name }));
  // Priya, id 1, is the user: with both listed the search skips her and finds mia, alone it finds
  // nobody and falls back to the channel.
  const nameWith = (...people: unknown[]) =>
    tagOf(faceOf(recordOf('Core.ChatChannel', { type: 'direct', name: '@priya, @mia', _participants: people }), priya!));
  expect([nameWith(priya, mia), nameWith(priya)]).toEqual(['mia', '@priya, @mia']);
});
