/*
 * Checks how `Paper` copes with texts and pictures that are long, foreign, damaged or oversized.
 * The tests that look into a PDF end the paper and search its bytes as latin1, which gives one
 * character for each byte, so that font names and dictionary keys can be found as text.
 */
import { buffer } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { pngOf } from '../../testing/png';
import { withEmojiNames } from './emoji';
import { Paper } from './paper';

test('a text that would take minutes to set is refused', async () => {
  const paper = await Paper.headed('Check-in', []);
  await expect(paper.answer('Notes', 'a '.repeat(40_000_000), [], { isBeside: false })).rejects.toThrow('takes too long');
});

test('one long word takes no longer than others, and keeps nobody from their PDF', async () => {
  const paper = await Paper.headed('Check-in', []);
  // `Paper` puts a space after each 500 letters, so this word is set as 100 pieces.
  await expect(paper.answer('Link', 'a'.repeat(50_000), [], { isBeside: false })).resolves.toBeUndefined();
});

test('an emoji, which no font of a PDF can show, is named', () => {
  // The skin tone goes with its thumb, while `1#` stays, although Unicode counts digits and `#`
  // among the emoji characters.
  expect(withEmojiNames('Moved in 🎉👍🏽 ❤️ 1#')).toBe('Moved in :tada::+1: :heart: 1#');
});

test.each([
  ['Müller', false],
  ['李伟 · 窓が壊れています · 창문 · หน้าต่าง · खिड़की', true],
])('a PDF has the letters of every language: %s', async (text, needsMore) => {
  const paper = await Paper.headed('Check-in', []);
  await paper.answer('Name', text, [], { isBeside: false });
  // The fallback font gets into the file only when a text lacks letters in the usual one.
  expect((await buffer(paper.end())).toString('latin1').includes('Unifont')).toBe(needsMore);
});

// The second case unpacks 210 million bytes where 200 million are allowed. The small picture after
// it shows that a refused one takes up no room.
test.each([
  ['a small one', [pngOf(10)], 1],
  ['one that unpacks to far more than it shows', [pngOf(1, Buffer.alloc(210_000_000)), pngOf(10)], 1],
  ['one that is damaged, beside a sound one', [pngOf(8, Buffer.alloc(300, 7)), pngOf(10)], 1],
  ['one that only claims to be huge', [pngOf(60_000, Buffer.alloc(4)), pngOf(10)], 1],
])('a PDF holds the pictures that fit: %s', async (_, pictures, shown) => {
  const paper = await Paper.headed('Check-in', []);
  await paper.answer(
    'Photos',
    '',
    pictures.map(picture => () => picture),
    { isBeside: false },
  );
  expect((await buffer(paper.end())).toString('latin1').match(/SMask/g)).toHaveLength(shown); // Each is transparent.
});

test('a PDF shows a picture of few colours, of which one is transparent', async () => {
  const logo =
    'iVBORw0KGgoAAAANSUhEUgAAAAIAAAABBAMAAAAGDGK5AAAABlBMVEUAAAAoPMh1dZ3qAAAAAXRSTlMAQObYZgAAAApJREFUeNpjYAQAAAMAAuZ9p2cAAAAASUVORK5CYII=';
  const paper = await Paper.headed('Check-in', []);
  await paper.answer('Logo', 'logo.png', [() => Buffer.from(logo, 'base64')], { isBeside: false });
  // `keepReadable` turns a transparent palette entry 0 into `grayscale: 0`, which pdfkit writes as
  // a mask from 0 to 0.
  expect((await buffer(paper.end())).toString('latin1')).toContain('/Mask [0 0]');
});
