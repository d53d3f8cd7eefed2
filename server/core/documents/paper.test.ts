import { deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { withEmojiNames } from './emoji';
import { Paper } from './paper';

test('an endless word is set, and answers without end are refused', async () => {
  const paper = await Paper.headed('Check-in', ['a'.repeat(20_000)]);
  const answer = (length: number, character = 'a') => paper.answer('Notes', character.repeat(length), [], { isBeside: false });
  await answer(20_000);
  // Short, but long as names.
  await expect(answer(30_000, '🎉 ')).rejects.toThrow('too long for a PDF');
  await expect(answer(200_000)).rejects.toThrow('too long for a PDF');
  expect((await paper.end()).toString('latin1', 0, 4)).toBe('%PDF');
});

test('an emoji, which no font of a PDF can show, is named', () => {
  expect(withEmojiNames('Moved in 🎉👍🏽 ❤️ 1#')).toBe('Moved in :tada::+1: :heart: 1#');
});

/** A transparent PNG that claims to be a square of this side, and holds this many bytes. A line that begins with a 7 is damaged. */
function png(side: number, bytes = (side * 4 + 1) * side, byte = 0) {
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0]);
  header.writeUInt32BE(side, 0);
  header.writeUInt32BE(side, 4);
  const chunks = Object.entries({ IHDR: header, IDAT: deflateSync(Buffer.alloc(bytes, byte)), IEND: Buffer.alloc(0) });
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    ...chunks.flatMap(([name, content]) => {
      const length = Buffer.alloc(4);
      length.writeUInt32BE(content.length);
      return [length, Buffer.from(name), content, Buffer.alloc(4)];
    }),
  ]);
}

test.each([
  ['a small one', [png(10)], 1],
  ['one that unpacks to far more than it shows', [png(1, 110_000_000), png(10)], 1],
  ['one that would take too long, beside a smaller one', [png(2500), png(2400)], 1],
  ['one that is damaged, beside a sound one', [png(8, undefined, 7), png(10)], 1],
  ['one that only claims to be huge', [png(60_000, 4), png(10)], 1],
  ['more than can be unpacked together', Array(9).fill(png(2000)), 6],
])('a PDF holds the pictures that fit: %s', async (_, pictures, shown) => {
  const paper = await Paper.headed('Check-in', []);
  await paper.answer('Photos', '', pictures, { isBeside: false });
  // Each has a second one for its transparency.
  expect((await paper.end()).toString('latin1').match(/Subtype \/Image/g)).toHaveLength(2 * shown);
});
