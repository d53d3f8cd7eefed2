/** How high lines are and how wide columns, as last seen on screen. Lines that are not drawn are reckoned with these. */
export class Measures {
  rowHeight = 48;
  /** The columns' widths in percent. Without them the columns would jump with every row that scrolls in. */
  columnWidths: number[] = [];
  private tableWidth = 0;
  private readonly underRows = new Map<string, number>();
  private usualUnderRow = 0;

  /** The height of what stands open under a row. */
  under(identity: string) {
    return this.underRows.get(identity) ?? this.usualUnderRow;
  }

  /** Answers whether anything differs from what was reckoned with. */
  take(frame: HTMLElement, body: HTMLElement) {
    const lines = [...body.children].filter(line => line instanceof HTMLTableRowElement);
    // The lowest stands for all: then too many rows are drawn rather than too few.
    const [row] = lines
      .filter(line => line.classList.contains('veska-super-list-list-row'))
      .sort((a, b) => a.offsetHeight - b.offsetHeight);
    if (!row?.offsetHeight) return false;
    return [this.takeHeights(row, lines), this.takeWidths(frame, row)].includes(true);
  }

  private takeHeights(row: HTMLElement, lines: readonly HTMLElement[]) {
    let differs = this.rowHeight !== row.offsetHeight;
    this.rowHeight = row.offsetHeight;
    for (const {
      dataset: { under },
      offsetHeight,
    } of lines) {
      if (!under || this.underRows.get(under) === offsetHeight) continue;
      this.underRows.set(under, offsetHeight);
      this.usualUnderRow ||= offsetHeight;
      differs = true;
    }
    return differs;
  }

  private takeWidths(frame: HTMLElement, row: HTMLTableRowElement) {
    const before = this.columnWidths;
    const widths = [...row.cells].map(cell => (100 * cell.getBoundingClientRect().width) / row.getBoundingClientRect().width);
    // In another room, or with other columns, the browser shares the width out afresh.
    const isStale = before.length > 0 && (this.tableWidth !== frame.offsetWidth || before.length !== widths.length);
    const hasMoved = widths.some((width, position) => Math.abs(width - (before[position] ?? -1)) > 0.5);
    this.tableWidth = frame.offsetWidth;
    if (isStale || hasMoved) this.columnWidths = isStale ? [] : widths;
    return isStale || hasMoved;
  }
}
