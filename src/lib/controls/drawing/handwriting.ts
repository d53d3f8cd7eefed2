import type { Size } from '../../files';
import type { Point } from './strokes';

/** Returns a text as the strokes of a pen: the middle lines of its letters, whatever their script. */
export function handwritten(text: string, size: Size): Point[][] {
  const width = Math.round(size.width);
  const ink = inkOf(text, width, Math.round(size.height));
  thin(ink, width);
  return strokesThrough(new Set([...ink.keys()].filter(at => ink[at])), width);
}

/** The letters as dots, row by row: 1 where there is ink. */
function inkOf(text: string, width: number, height: number) {
  const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
  context.font = `italic ${height * 0.4}px cursive`;
  context.fillText(text, width * 0.06, height * 0.7, width * 0.8); // A long name is written more narrowly.
  const { data } = context.getImageData(0, 0, width, height);
  return Uint8Array.from({ length: width * height }, (_, at) => Number(data[4 * at + 3]! > 127));
}

/** The steps to the dots around one, clockwise from the one above. */
const around = (width: number) => [-width, 1 - width, 1, width + 1, width, width - 1, -1, -width - 1];

/** Wears letters down to lines that are one dot wide, by the method of Zhang and Suen: from below right and above left in turn. */
function thin(ink: Uint8Array, width: number) {
  const steps = around(width);
  const wear = (isFromBelow: boolean) => {
    const worn = [...ink.keys()].filter(at => {
      if (!ink[at]) return false;
      const near = steps.map(step => ink[at + step]);
      const [above, , right, , below, , left] = near;
      const count = near.filter(Boolean).length;
      const edges = near.filter((dot, place) => !dot && near[(place + 1) % 8]).length;
      const isInside = isFromBelow ? right && below && (above || left) : above && left && (right || below);
      return count >= 2 && count <= 6 && edges === 1 && !isInside;
    });
    for (const at of worn) ink[at] = 0;
    return worn.length;
  };
  while (wear(true) + wear(false));
}

/** Follows the lines from end to end, and keeps every fourth dot: the pen rounds what lies between. */
function strokesThrough(dots: Set<number>, width: number) {
  const steps = around(width);
  const straightFirst = [...steps.filter((_, place) => place % 2 === 0), ...steps.filter((_, place) => place % 2)];
  const near = (at: number) => straightFirst.map(step => at + step).filter(dot => dots.has(dot));
  const strokes: Point[][] = [];
  while (dots.size) {
    const line: number[] = [];
    let at = [...dots].find(dot => near(dot).length === 1) ?? [...dots][0];
    while (at !== undefined) {
      line.push(at);
      dots.delete(at);
      at = near(at)[0];
    }
    const kept = line.filter((_, place) => place % 4 === 0 || place === line.length - 1);
    strokes.push(kept.map(dot => ({ x: dot % width, y: Math.floor(dot / width) })));
  }
  return strokes;
}
