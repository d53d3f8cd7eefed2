import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { Offsets } from './offsets';

/** How far beyond what is in sight lines are drawn, in pixels: the browser scrolls ahead of the script. */
const spare = 300;

/** The lines of a table of any length: those in sight are drawn, and a gap stands for each run of the others. */
export class Lines<Line> {
  private lines: readonly Line[] = [];
  private offsets = new Offsets(0, () => 0);
  private held: number[] = [];
  private inSight: number[] = [];
  /** Paper does not scroll: while a page is printed, all lines are in sight. */
  isPrinted = false;

  /** `isHeld`: drawn also when out of sight, because it has the focus or holds something typed. */
  set(lines: readonly Line[], heightOf: (line: Line) => number, isHeld: (line: Line) => boolean) {
    this.lines = lines;
    this.offsets = new Offsets(lines.length, position => heightOf(lines[position]!));
    this.held = [];
    lines.forEach((line, position) => isHeld(line) && this.held.push(position));
  }

  get count() {
    return this.lines.length;
  }
  get isEndInSight() {
    return this.inSight.at(-1) === this.count - 1;
  }

  /** Looks which part of the body shows in its frame, and answers whether other lines must be drawn for it. */
  look(frame: HTMLElement, body: HTMLElement | null) {
    const before = this.inSight;
    const { top, height } = this.isPrinted ? { top: 0, height: this.offsets.between(0, this.count) } : sightOf(frame, body);
    // A list that has just become shorter is still scrolled to where it used to end.
    const from = Math.min(top, this.offsets.between(0, this.count) - height);
    this.inSight = this.offsets.covering(from - spare, Math.max(from, 0) + height + spare);
    return before[0] !== this.inSight[0] || before.length !== this.inSight.length;
  }

  draw(span: number, drawLine: (line: Line, position: number) => unknown) {
    const positions = [...new Set([...this.held, ...this.inSight])].sort((a, b) => a - b);
    const gap = (from: number, to: number) =>
      from >= to
        ? nothing
        : html`
      <tr class="gap" aria-hidden="true"><td colspan=${span} style=${`height:${this.offsets.between(from, to)}px`}></td></tr>`;
    return html`
      ${repeat(
        positions,
        position => this.lines[position],
        (position, index) => html`
        ${gap((positions[index - 1] ?? -1) + 1, position)}${drawLine(this.lines[position]!, position)}`,
      )}
      ${gap((positions.at(-1) ?? -1) + 1, this.count)}`;
  }
}

/** Counted from the body's top. The frame is never higher than the window, so scrolling the page asks for no other lines. */
function sightOf(frame: HTMLElement, body: HTMLElement | null) {
  const top = body?.isConnected ? frame.scrollTop - body.offsetTop : 0;
  return { top, height: window.innerHeight };
}
