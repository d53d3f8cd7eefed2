/*
 * Makes a visitor's screen of each matching TypeScript file in the gallery's examples, so a new
 * family needs no row here.
 */
import { readdirSync } from 'node:fs';
import type { Screen } from '../screen';

const families = readdirSync(new URL('../../../src/gallery/examples', import.meta.url))
  .filter(file => /^[\w-]+\.ts$/.test(file))
  .map(file => file.replace('.ts', ''));

export default families.map((name): Screen => ({
  name,
  as: null,
  portal: `/gallery#${name}`,
  open: page => page.locator('.gallery-group').first().waitFor(),
  shows: 'Gallery',
}));
