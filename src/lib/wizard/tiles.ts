/*
 * Builds what a slide shows. Without a layout its tiles stand in one stack; with one, each tile
 * goes into the region named by its slug.
 */
import { html } from 'lit-html';
import { tableName } from '../text';
import { buildView, View, type AnyView, type Region } from '../views';
import type { Slide } from './options';

interface PlacedTile {
  slug: string;
  id: string;
}

class Tiles extends View<{ tiles: readonly PlacedTile[] }> {
  static override className = 'stack';

  override template() {
    return this.options.tiles.map(
      ({ slug, id }) =>
        html`<div class="veska-tile" data-tile-type=${slug} data-page-tile-id=${id}><div id="veskaTileInner${id}"></div></div>`,
    );
  }
}

/** The view of a slide, with the elements of its tiles in their places. Nothing for a slide that names no content. */
export function viewOfSlide({ name, tiles: slugs = [], layout }: Slide): AnyView | undefined {
  const now = Math.floor(Date.now() / 1000);
  // The index keeps ids apart when a slug occurs twice, as all tiles of a call share the same
  // second.
  const tiles = slugs.map((slug, index) => ({ slug, id: [tableName(name), slug, now, index].join('-') }));
  if (!layout) return tiles.length ? new Tiles({ tiles }) : undefined;
  const view: AnyView & { regions?: { [slug: string]: Region } } = buildView(layout, {});
  for (const tile of tiles) {
    const region = view.regions?.[tile.slug];
    // A missing region stops the slide here, rather than leaving out a tile unnoticed.
    if (!region) throw new Error(`The layout of the slide "${name}" needs a region "${tile.slug}" among its regions`);
    region.show(new Tiles({ tiles: [tile] }));
  }
  return view;
}
