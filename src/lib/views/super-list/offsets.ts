/** Where each line of a long list begins, drawn or not. */
export class Offsets {
  private readonly tops: Float64Array;

  constructor(
    readonly count: number,
    heightOf: (position: number) => number,
  ) {
    this.tops = new Float64Array(count + 1);
    for (let position = 0; position < count; position++) this.tops[position + 1] = this.tops[position]! + heightOf(position);
  }

  /** The height of the lines from one position up to another, which is left out. */
  between(from: number, to: number) {
    return this.tops[to]! - this.tops[from]!;
  }

  /** The positions of the lines between two heights, in steps of a few, so that not every turn of the wheel draws. */
  covering(top: number, bottom: number) {
    const step = 4;
    const first = Math.floor(this.positionAt(top) / step) * step;
    const end = Math.min(this.count, Math.ceil((this.positionAt(bottom) + 1) / step) * step);
    return Array.from({ length: end - first }, (_, offset) => first + offset);
  }

  private positionAt(height: number) {
    const last = this.tops.subarray(0, this.count).findLastIndex(top => top <= height);
    return Math.max(0, last);
  }
}
