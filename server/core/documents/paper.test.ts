import { expect, test } from 'vitest';
import { Paper } from './paper';

test('an endless word is set, and answers without end are refused', async () => {
  const paper = await Paper.headed('Check-in', []);
  const answer = (length: number) => paper.answer('Notes', 'a'.repeat(length), [], { isBeside: false });
  answer(20_000);
  expect(() => answer(200_000)).toThrow('too long for a PDF');
  expect((await paper.end()).toString('latin1', 0, 4)).toBe('%PDF');
});
