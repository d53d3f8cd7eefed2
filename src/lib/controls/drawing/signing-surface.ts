import Pad, { type PointGroup } from 'signature_pad';
import type { Size } from '../../files';
import { handwritten } from './handwriting';

/** A canvas to sign on, as wide as its element. Strokes are kept for one fixed size, so that they replay on any screen. */
export class SigningSurface {
  private readonly canvas = document.createElement('canvas');
  private readonly pad: Pad;
  private readonly watcher = new ResizeObserver(() => this.fit());
  private shownWidth: number;
  private isLocked = false;

  constructor(
    el: HTMLElement,
    private readonly size: Size,
    strokes: string | undefined,
    private readonly onStrokeEnd: () => void,
  ) {
    this.canvas.className = 'pad';
    // A signature is no swipe of the page around it.
    for (const name of ['pointerdown', 'touchstart']) {
      this.canvas.addEventListener(name, event => this.isLocked || event.stopPropagation(), { passive: true });
    }
    el.append(this.canvas);
    this.shownWidth = size.width;
    this.pad = new Pad(this.canvas);
    this.pad.fromData(readStrokes(strokes));
    this.pad.addEventListener('endStroke', onStrokeEnd);
    this.fit();
    this.watcher.observe(el);
  }

  signature() {
    return { json: JSON.stringify(scaled(this.pad.toData(), this.size.width / this.shownWidth)), toUrl: this.pad.toDataURL() };
  }

  clear() {
    this.pad.clear();
  }

  /** Signs with a typed name, for whoever has no use of a pointer. */
  write(name: string) {
    const { penColor, dotSize, minWidth, maxWidth, velocityFilterWeight, compositeOperation } = this.pad;
    const pen = { penColor, dotSize, minWidth, maxWidth, velocityFilterWeight, compositeOperation };
    const strokes = handwritten(name, { width: this.canvas.clientWidth, height: this.canvas.clientHeight });
    this.pad.fromData(
      strokes.map(points => ({ ...pen, points: points.map((point, step) => ({ ...point, pressure: 0.5, time: 40 * (step + 1) })) })),
    );
    this.onStrokeEnd();
  }

  lock(isLocked: boolean) {
    if (isLocked === this.isLocked) return;
    this.isLocked = isLocked;
    if (isLocked) this.pad.off();
    else this.pad.on();
  }

  destroy() {
    this.pad.off();
    this.watcher.disconnect();
  }

  private fit() {
    const { clientWidth: width, clientHeight: height } = this.canvas;
    if (!width) return; // Hidden for now: the watcher calls again when it shows.
    const strokes = scaled(this.pad.toData(), width / this.shownWidth);
    this.shownWidth = width;
    this.canvas.width = width * devicePixelRatio;
    this.canvas.height = height * devicePixelRatio;
    this.canvas.getContext('2d')!.scale(devicePixelRatio, devicePixelRatio);
    this.pad.fromData(strokes);
  }
}

const scaled = (strokes: PointGroup[], factor: number) =>
  strokes.map(stroke => ({ ...stroke, points: stroke.points.map(point => ({ ...point, x: point.x * factor, y: point.y * factor })) }));

/** A text that holds no strokes shows an empty pad. */
function readStrokes(text = '[]'): PointGroup[] {
  try {
    return (JSON.parse(text) as PointGroup[]).filter(stroke => Array.isArray(stroke.points) && stroke.points.length);
  } catch {
    return [];
  }
}
