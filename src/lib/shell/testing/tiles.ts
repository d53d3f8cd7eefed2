import { html } from 'lit-html';
import { View } from '../../views';
import { screens, type Given, type TileCode } from '../screens';

/** What has started and stopped, in order. */
export const happened: string[] = [];

export class Says extends View<{ text: string }> {
  override template() {
    return html`<p>${this.options.text}</p>`;
  }
}

const says = (text: string, { tile }: Given) => new Says({ text: `${tile.name} ${text}` });

/**
 * Has the shape of a dynamic import, since a tile application awaits `load()` and takes `default`
 * from it.
 */
export const codeOf = (code: TileCode) => async () => ({ default: code });

/** A tile that says its name and its route. */
export const plainTile = (title?: string) =>
  codeOf(
    screens({
      title,
      routes: { '': given => says('list', given), 'edit/:id': given => says(`edit ${given.id}`, given) },
      start: ({ tile }) => happened.push(`start ${tile.name}`),
      stop: ({ tile }) => void happened.push(`stop ${tile.name}`),
    }),
  );

/**
 * Empty `settings` still produce the script element; only undefined leaves it out.
 */
export const tileElement = (type: string, id: number, inner = '', settings?: string) => `
  <div class="veska-tile" id="veskaTile${id}" data-tile-type="${type}" data-page-tile-id="${id}" data-feature-tile-id="7">
    ${settings === undefined ? '' : `<script type="application/json">${settings}</script>`}
    <div id="veskaTileInner${id}">${inner}</div>
  </div>`;
