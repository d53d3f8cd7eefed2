import { buffer } from 'node:stream/consumers';
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { pngOf } from '../../testing/png';
import { withEmojiNames } from './emoji';
import { Paper } from './paper';
import { repack, type Png } from './png';

test('an endless word is set, and answers without end are refused', async () => {
  const paper = await Paper.headed('Check-in', ['a'.repeat(20_000)]);
  const answer = (length: number, character = 'a') => paper.answer('Notes', character.repeat(length), [], { isBeside: false });
  await answer(20_000);
  // Short, but long as names.
  await expect(answer(30_000, '🎉 ')).rejects.toThrow('too long for a PDF');
  await expect(answer(200_000)).rejects.toThrow('too long for a PDF');
  expect((await buffer(paper.end())).toString('latin1', 0, 4)).toBe('%PDF');
});

test('an emoji, which no font of a PDF can show, is named', () => {
  expect(withEmojiNames('Moved in 🎉👍🏽 ❤️ 1#')).toBe('Moved in :tada::+1: :heart: 1#');
});

const odd = pngOf(10);
odd[24] = 255;

test.each([
  ['a small one', [pngOf(10)], 1],
  ['one that unpacks to far more than it shows', [pngOf(1, Buffer.alloc(110_000_000)), pngOf(10)], 1],
  ['one that would take too long, beside a smaller one', [pngOf(2500), pngOf(2400)], 1],
  ['one that is damaged, beside a sound one', [pngOf(8, Buffer.alloc(300, 7)), pngOf(10)], 1],
  ['one whose colours have 255 bits', [odd, pngOf(10)], 1],
  ['one that only claims to be huge', [pngOf(60_000, Buffer.alloc(4)), pngOf(10)], 1],
  ['more than can be unpacked together', Array(9).fill(pngOf(2000)), 8],
])('a PDF holds the pictures that fit: %s', async (_, pictures, shown) => {
  const paper = await Paper.headed('Check-in', []);
  await paper.answer(
    'Photos',
    '',
    pictures.map(picture => () => picture),
    { isBeside: false },
  );
  // Each has a second one for its transparency.
  expect((await buffer(paper.end())).toString('latin1').match(/Subtype \/Image/g)).toHaveLength(2 * shown);
});

test.each([
  ['16 bits for each colour', { bits: 16, colors: 3, hasAlphaChannel: true }, [1, 0, 2, 0, 3, 0, 4, 0], [[1, 2, 3], [4]]],
  ['four pixels in a byte', { bits: 2, transparency: { indexed: [7, 8, 9] } }, [0b00011011], [[0b00011011], [7, 8, 9, 255]]],
])('a picture keeps its transparency: %s', async (_, image, pixels, [colours, alpha]) => {
  const width = alpha!.length;
  const picture = { width, height: 1, image: { transparency: {}, ...image, decodePixels: async () => Buffer.from(pixels) } };
  await repack(picture as unknown as Png);
  const { imgData, alphaChannel } = picture as unknown as { [part: string]: Buffer };
  expect([imgData, alphaChannel].map(packed => [...inflateSync(packed!)])).toEqual([colours, alpha]);
});
