import { loadImage, scaledSize, type Size } from '../../files';
import { paint, readSketch, startStroke, type Point, type Sketch, type Stroke, type Tool } from './strokes';

export interface SketchpadOptions {
  data?: Sketch;
  aspectRatio?: number;
  /** The size of the exported image. A background brings its own, up to `largest`. */
  baseWidth?: number;
  baseHeight?: number;
  lineColor?: string;
  lineSize?: number;
  /** Takes no input, for good. */
  locked?: boolean;
  /** Laid under the strokes. Without a size it takes the one that the picture turns out to have. */
  background?: Partial<Size> & { address: string };
  /** Called after each finished stroke, and when the background has come. */
  onDrawEnd?(cause: 'stroke' | 'background'): void;
}

/** Every answer holds its picture with the background in it. At the size of a photo that is megabytes, and shows no more. */
const largest = { width: 1024, height: 1024 };

/** Makes a drawing surface of a canvas that stands in the document. It fills the width of its parent. */
export const sketchpad = (canvas: HTMLCanvasElement, options: SketchpadOptions = {}) => new Sketchpad(canvas, options);

export class Sketchpad {
  lineColor: string;
  /** In pixels of the surface as it is shown: it grows and shrinks with the surface. */
  lineSize: number;
  tool: Tool = 'marker';
  /** Settles when the background has come; rejects when it cannot be had. */
  readonly ready: Promise<void>;

  private strokes: Stroke[];
  private undone: Stroke[] = [];
  private wasLeft: boolean;
  private drawing?: { stroke: Stroke; pointerId: number };
  private aspectRatio: number;
  private readonly base: Size;
  private shown: Size;
  private backgroundSize?: Size;
  private background?: HTMLImageElement;
  private isReadOnly = false;
  private readonly ended = new AbortController();
  private readonly watcher = new ResizeObserver(() => requestAnimationFrame(() => this.resize()));

  constructor(
    readonly canvas: HTMLCanvasElement,
    private readonly options: SketchpadOptions,
  ) {
    this.lineColor = options.lineColor ?? '#000';
    this.lineSize = options.lineSize ?? 20;
    this.strokes = [...(options.data?.strokes ?? [])];
    this.wasLeft = !!options.data?.unmarked;
    this.aspectRatio = options.data?.aspectRatio ?? options.aspectRatio ?? 1;
    this.base = { width: options.baseWidth ?? 250, height: options.baseHeight ?? 250 };
    this.shown = { width: canvas.width, height: canvas.height };
    this.ready = this.loadBackground();
    this.resize();
    this.watcher.observe(canvas.parentElement!);
    this.setReadOnly(false);
    if (!options.locked) this.listen();
  }

  get canUndo() {
    return this.strokes.length > 0;
  }
  get canRedo() {
    return this.undone.length > 0;
  }

  get isLeftUnmarked() {
    return this.wasLeft && !this.canUndo;
  }

  json() {
    const { aspectRatio, strokes, isLeftUnmarked } = this;
    return JSON.stringify({ aspectRatio, strokes, ...(isLeftUnmarked && { unmarked: true }) } satisfies Sketch);
  }

  /** A text that is no sketch leaves the pad empty. */
  jsonLoad(text: string) {
    const sketch = readSketch(text);
    this.strokes = sketch?.strokes ?? [];
    this.wasLeft = !!sketch?.unmarked;
    this.aspectRatio = sketch?.aspectRatio ?? this.aspectRatio;
    this.undone = [];
    this.resize();
  }

  /** The drawing at its base size, as the markup that stored answers hold. */
  getImage() {
    const size = this.backgroundSize ? scaledSize(this.backgroundSize, largest) : this.base;
    const sheet = Object.assign(document.createElement('canvas'), size);
    paint(sheet.getContext('2d')!, size, this.strokes, this.background);
    return `<img src="${sheet.toDataURL('image/png')}"/>`;
  }

  undo() {
    this.moveLast(this.strokes, this.undone);
  }
  redo() {
    this.moveLast(this.undone, this.strokes);
  }

  clear() {
    this.strokes = [];
    this.redraw();
  }

  leaveUnmarked(isLeft: boolean) {
    this.wasLeft = isLeft;
  }

  setReadOnly(isReadOnly: boolean) {
    this.isReadOnly = isReadOnly || !!this.options.locked;
    this.canvas.style.cursor = this.isReadOnly ? 'default' : 'crosshair';
    this.canvas.style.touchAction = this.isReadOnly ? 'auto' : 'none';
  }

  destroy() {
    this.ended.abort();
    this.watcher.disconnect();
  }

  private listen() {
    const until = { signal: this.ended.signal };
    this.canvas.addEventListener('pointerdown', event => this.press(event), until);
    this.canvas.addEventListener('pointermove', event => this.move(event), until);
    for (const name of ['pointerup', 'pointerleave', 'pointercancel'] as const) {
      this.canvas.addEventListener(name, event => this.release(event), until);
    }
  }

  private press(event: PointerEvent) {
    if (this.isReadOnly || this.drawing || event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation(); // A stroke is no swipe of the page around it.
    const stroke = startStroke(this.pointOf(event), this.tool, this.lineColor, this.lineSize / this.shown.width);
    this.drawing = { stroke, pointerId: event.pointerId };
    this.strokes.push(stroke);
    this.undone = [];
    this.redraw();
  }

  private move(event: PointerEvent) {
    if (this.drawing?.pointerId !== event.pointerId || this.drawing.stroke.tool === 'stamp') return;
    this.drawing.stroke.stroke.push(this.pointOf(event));
    this.redraw();
  }

  private release(event: PointerEvent) {
    if (this.drawing?.pointerId !== event.pointerId) return; // A mouse that only passes over has drawn nothing.
    this.drawing = undefined;
    this.options.onDrawEnd?.('stroke');
  }

  private pointOf({ clientX, clientY }: PointerEvent): Point {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    return { x: (clientX - left) / width, y: (clientY - top) / height };
  }

  private moveLast(from: Stroke[], to: Stroke[]) {
    to.push(...from.splice(-1));
    this.redraw();
  }

  private async loadBackground() {
    if (!this.options.background) return;
    const { address, width, height } = this.options.background;
    if (width && height) this.backgroundSize = { width, height };
    this.background = await loadImage(address);
    if (this.ended.signal.aborted) return;
    this.backgroundSize ??= { width: this.background.naturalWidth, height: this.background.naturalHeight };
    this.resize();
    if (!this.isReadOnly) this.options.onDrawEnd?.('background');
  }

  private resize() {
    const room = this.canvas.parentElement?.clientWidth;
    if (!room) return; // Hidden for now: the watcher calls again when it shows.
    if (this.backgroundSize) this.aspectRatio = this.backgroundSize.width / this.backgroundSize.height;
    const width = Math.min(room, this.backgroundSize?.width ?? room);
    this.lineSize *= width / this.shown.width;
    this.shown = { width, height: width / this.aspectRatio };
    Object.assign(this.canvas.style, { width: `${width}px`, height: `${this.shown.height}px` });
    this.canvas.width = Math.round(width * devicePixelRatio);
    this.canvas.height = Math.round(this.shown.height * devicePixelRatio);
    this.redraw();
  }

  private redraw() {
    paint(this.canvas.getContext('2d')!, this.canvas, this.strokes, this.background);
  }
}
