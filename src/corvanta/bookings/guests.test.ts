/*
 * Checks that one guest list is resized as the number of tickets changes.
 */
import { expect, test } from 'vitest';
import { listOf } from '../../lib/data';
import '../model';
import { provideGuests } from './guests';

test('going back and forth never asks for more guests than tickets, and keeps the names', () => {
  const guests = listOf('Corvanta.Attendee');
  const namesFor = (tickets: number) => {
    provideGuests(tickets, guests);
    return guests.models.map(guest => guest.get('first_name') ?? '');
  };
  expect(namesFor(4)).toEqual(['', '', '']);
  guests.at(0)!.set({ first_name: 'Bo' });
  // Zero tickets ask for a length of -1, which `Array.from` takes as zero.
  expect([2, 3, 1, 0].map(namesFor)).toEqual([['Bo'], ['Bo', ''], [], []]);
});
