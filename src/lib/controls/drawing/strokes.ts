import type { Size } from '../../files';

/** Fractions of the surface's width and height, so that a drawing fits any size. */
export interface Point {
  x: number;
  y: number;
}
export type Tool = 'marker' | 'stamp';

/** Stored answers hold strokes with these members in this order. */
export interface Stroke {
  stroke: Point[];
  tool: Tool;
  color: string;
  /** A fraction of the surface's width. */
  size: number;
  cap: CanvasLineCap;
  join: CanvasLineJoin;
  miterLimit: number;
}
export interface Sketch {
  aspectRatio: number;
  strokes: Stroke[];
  /** Whether somebody has said that there is nothing to draw. That is an answer, which an untouched pad is not. */
  unmarked?: boolean;
}

export function startStroke(point: Point, tool: Tool, color: string, size: number): Stroke {
  const stroke = tool === 'stamp' ? cross(point, size * 4) : [point];
  return { stroke, tool, color, size, cap: 'round', join: 'round', miterLimit: 10 };
}

/** Nothing for a text that is no sketch. */
export function readSketch(text: string): Sketch | undefined {
  try {
    const { aspectRatio, strokes, unmarked } = JSON.parse(text) as Sketch;
    if (strokes.every(({ stroke }) => Array.isArray(stroke))) return { aspectRatio: aspectRatio > 0 ? aspectRatio : 1, strokes, unmarked };
  } catch {
    return undefined;
  }
}

export function paint(context: CanvasRenderingContext2D, size: Size, strokes: readonly Stroke[], background?: CanvasImageSource) {
  context.clearRect(0, 0, size.width, size.height);
  if (background) context.drawImage(background, 0, 0, size.width, size.height);
  for (const stroke of strokes) paintStroke(context, size, stroke);
}

function paintStroke(context: CanvasRenderingContext2D, { width, height }: Size, { stroke: points, ...pen }: Stroke) {
  context.beginPath();
  for (const { x, y } of points) context.lineTo(x * width, y * height);
  context.strokeStyle = pen.color;
  context.lineWidth = pen.size * width;
  context.lineCap = pen.cap;
  context.lineJoin = pen.join;
  context.miterLimit = pen.miterLimit;
  if (points.length > 1) context.stroke();
}

/** Four arms, each drawn out from the middle and back. */
function cross(middle: Point, reach: number) {
  const corners = [
    [-1, -1],
    [1, -1],
    [-1, 1],
    [1, 1],
  ] as const;
  return [middle, ...corners.flatMap(([right, down]) => [{ x: middle.x + right * reach, y: middle.y + down * reach }, middle])];
}
