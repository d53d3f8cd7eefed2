/*
 * Measures whether the colour tokens keep enough contrast for eight different brand colours. The
 * browser resolves each token, and a painted pixel gives its luminance. Text needs at least 4.5,
 * the strong line more than 3.
 */
import { expect, test } from 'vitest';
import './index.css';

/**
 * The text's token comes first, then the one behind it.
 */
const pairs = [
  ['--on-glow', '--glow-ground'],
  ['--brand-ink', '--paper'],
  ['--brand-ink', '--brand-soft'],
  ['--paper', '--brand-fill'],
  ['--ink-quiet', '--ground'],
  ['--good', '--good-soft'],
  ['--warn', '--warn-soft'],
  ['--bad', '--ground'],
  ['--bad', '--bad-soft'],
  ['--paper', '--good'],
  ['--paper', '--bad'],
];

test.each(['#5b4be0', '#ffd400', '#0e7a62', '#ff5a3c', '#111111', '#7dd3fc', '#e11d48', '#84cc16'])(
  'text can be read whatever the brand: %s',
  brand => {
    document.documentElement.style.setProperty('--brand', brand);
    expect(pairs.filter(([text, behind]) => contrast(luminance(text!), luminance(behind!)) < 4.5)).toEqual([]);
    expect(contrast(luminance('--line-strong'), luminance('--ground'))).toBeGreaterThan(3);
  },
);

/**
 * Black and white give 1.05 / 0.05 = 21, equal colours 1, in either order.
 */
const contrast = (a: number, b: number) => (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05);

function luminance(token: string) {
  const canvas = new OffscreenCanvas(1, 1).getContext('2d')!;
  // A canvas cannot resolve `var()`, so the body's computed colour does it.
  document.body.style.color = `var(${token})`;
  canvas.fillStyle = getComputedStyle(document.body).color;
  canvas.fillRect(0, 0, 1, 1);
  // The pixel has red, green, blue and alpha from 0 to 255; alpha is dropped.
  const [red = 0, green = 0, blue = 0] = [...canvas.getImageData(0, 0, 1, 1).data].map(part =>
    part / 255 <= 0.04045 ? part / 255 / 12.92 : ((part / 255 + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
