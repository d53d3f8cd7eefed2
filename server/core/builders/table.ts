/*
 * Lays out the table tile: `cells` sets the size of the grid, and `markup` turns the filled lines
 * into an HTML table.
 */
import { html } from 'hono/html';
import { gridOf, type Markup } from '../../pages';
import type { EntityRules } from '../../records';

export const tableRules: EntityRules = {
  // A table without rows or columns keeps one cell, for the tiles that were in it.
  cells: ({ rows, columns }) => gridOf(rows || 1, columns || 1),

  markup({ header, footer }, { lines }) {
    // Nothing is drawn when every cell is empty, not even the frame.
    if (!lines.flat().some(String)) return '';
    // Copied because `shift` and `pop` would otherwise take lines out of the caller's array.
    const body = [...lines];
    const head = header ? body.shift() : undefined;
    // A single line with both options set becomes the header, and nothing is left for a footer.
    const foot = footer ? body.pop() : undefined;
    return html`
      <div class="builder-table" tabindex="0" role="group" aria-label="Table">
        <table>
          ${head && html`<thead><tr>${head.map(tiles => html`<th scope="col">${tiles}</th>`)}</tr></thead>`}
          <tbody>${body.map(tableRow)}</tbody>
          ${foot && html`<tfoot>${tableRow(foot)}</tfoot>`}
        </table>
      </div>`;
  },
};

const tableRow = (line: readonly Markup[]) => html`<tr>${line.map(tiles => html`<td>${tiles}</td>`)}</tr>`;
