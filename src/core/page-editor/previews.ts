import type { Id } from '../../lib/entity';
import { destroyContentArea } from '../../lib/shell';

interface Preview {
  el: HTMLElement;
  html?: string;
}

/** The running tiles of the edited area, by the ids of their page tiles. Each stays the same one while it is moved about. */
export class Previews {
  private readonly all = new Map<number, Preview>();

  /** What holds the tile's element. It can be looked at, not used. */
  of(id: Id) {
    return this.previewOf(Number(id)).el;
  }

  /** Only a tile whose markup has changed starts anew. */
  follow(placed: readonly { id: number; html: string }[]) {
    for (const id of this.all.keys()) if (!placed.some(tile => tile.id === id)) this.drop(id);
    for (const { id, html } of placed) {
      const preview = this.previewOf(id);
      // The copy of a builder came with its tiles inside, which are about to get previews of their own.
      const isAdopted = preview.html === undefined && preview.el.querySelectorAll('.veska-tile').length === 1;
      if (!isAdopted && preview.html !== html) redraw(preview.el, html);
      preview.html = html;
    }
  }

  destroy() {
    this.follow([]);
  }

  private previewOf(id: number) {
    if (!this.all.has(id))
      this.all.set(id, { el: Object.assign(document.createElement('div'), { className: 'tile-preview', inert: true }) });
    return this.all.get(id)!;
  }

  private drop(id: number) {
    redraw(this.of(id), ''); // What still shows it would start its tile again.
    this.all.delete(id);
  }
}

function redraw(el: HTMLElement, html: string) {
  destroyContentArea(el);
  el.innerHTML = html;
}
