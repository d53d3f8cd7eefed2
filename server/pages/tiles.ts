import { html, raw } from 'hono/html';
import { entityOf, kindOfTile, type EntityName } from '../../src/lib/entity';
import type { Row } from '../database';
import { missing, type Caller } from '../records';
import { cellOf, usedCells, type Cell } from './cells';
import { imageAddress, jsonScript, styleOf, type Markup } from './document';

/** What a tile's `markup` rule has to draw with. */
export interface Drawing {
  caller: Caller;
  /** A builder's tiles, laid out in its cells. */
  inside: Markup;
  /** The same for a builder that lays them out itself: the tiles of each cell, line by line. */
  lines: Markup[][];
  /** In a layout: the page that it frames. */
  page?: Markup;
}

const expand = 'tile_type_id|background_image_id';

/** In a layout, the tile in whose place the page stands. */
export const marksPage = ({ _tile_type_id: type }: Row) => type?.type === 'CoreContentBuilderTile';
/** The first row of a layout stands in the portal's bar. */
export const isInBar = (placement: Row) => !placement.row && !marksPage(placement);

/** The tiles of a content area, for somebody who may see the page that it belongs to. */
export const contentAreaMarkup = (caller: Caller, area: number | null | undefined) => new PlacedTiles(caller, area).markup();

/** The element of one placed tile, with all that is in it. */
export function tileMarkup(caller: Caller, pageTile: number) {
  const placement = caller.server.records('Core.PageTile').get(pageTile, expand);
  return new PlacedTiles(caller, placement.content_area_id).element(placement);
}

/** The record of the tile that this page tile places. */
export function tilePlacedAt(caller: Caller, name: EntityName, pageTile: unknown, expand?: string) {
  const tile = caller.records(name).first({ page_tile_id: Number(pageTile) || undefined, expand });
  if (!tile) throw missing(entityOf(name));
  return tile;
}

/** Finds the tiles that stand in another one; 0 stands for the content area itself. A document's versions have thousands. */
export function childrenAmong(all: readonly Row[]) {
  const children = new Map<number, Row[]>();
  for (const tile of all) {
    const parent = tile.parent_id ?? 0;
    if (!children.has(parent)) children.set(parent, []);
    children.get(parent)!.push(tile);
  }
  return (parent: number): readonly Row[] => children.get(parent) ?? [];
}

/** The tiles of one content area or of several, read at once, and their markup. */
export class PlacedTiles {
  readonly all: readonly Row[];
  /** No tile is ever saved into itself, so following these comes to an end. */
  readonly childrenOf: ReturnType<typeof childrenAmong>;
  private readonly settings = new Map<EntityName, Map<number, Row>>();

  constructor(
    private readonly caller: Caller,
    area: number | readonly number[] | null | undefined,
    private readonly page?: Markup,
  ) {
    this.all = area ? caller.server.records('Core.PageTile').list({ content_area_id: area, sort: 'order', expand }) : [];
    this.childrenOf = childrenAmong(this.all);
  }

  markup(isWanted = (_placement: Row) => true) {
    const outermost = this.childrenOf(0).filter(isWanted);
    return this.drawing(outermost, usedCells(outermost)).inside;
  }

  element(placement: Row, children = this.childrenOf(placement.id)): Markup {
    const { id, _tile_type_id: type, custom_class } = placement;
    const tile = this.tileOf(placement);
    if (!tile) return html``;
    const { entity, record, rules, cells } = tile;
    const [[markup], [startOptions]] = [rules.all('markup'), rules.all('startOptions')];
    const drawing = this.drawing(children, cells ?? usedCells(children));
    const { isBuilder, slug } = entity.tile!;
    const content = markup?.(record, drawing) ?? (isBuilder ? html`<div class="builder">${drawing.inside}</div>` : '');
    const plain = Object.keys(entity.fields).filter(key => !markup && key !== 'page_tile_id' && record[key] != null);

    return html`
      <div class="${['veska-tile', custom_class].filter(Boolean).join(' ')}" id="veskaTile${id}" style="${boxOf(placement)}"
        data-tile-type="${slug}" data-page-tile-id="${id}"
        data-feature-tile-id="${record.id ?? 0}" data-feature-plugin-id="${type.plugin_id ?? 0}">
        ${jsonScript(startOptions?.(record, this.caller) ?? Object.fromEntries(plain.map(key => [key, record[key]])))}
        <div id="veskaTileInner${id}">${raw(content)}</div>
        ${!isBuilder && drawing.inside}
      </div>`;
  }

  /** The kind and the settings of a placed tile; nothing where its kind is no longer installed. */
  tileOf({ id, _tile_type_id: type }: Row) {
    const { server } = this.caller;
    const entity = kindOfTile(type);
    if (!entity?.tile) return;
    const [record, rules] = [this.settingsOf(entity.name).get(id) ?? {}, server.rulesOf(entity)];
    return { entity, record, rules, cells: rules.all('cells')[0]?.(record, this.caller) };
  }

  /** By the id of the page tile. A page has many tiles of few kinds. */
  private settingsOf(kind: EntityName) {
    const known = this.settings.get(kind);
    if (known) return known;
    const records: Row[] = this.caller.server.records(kind).list({ page_tile_id: this.all.map(({ id }) => id) });
    const settings = new Map(records.map(record => [record.page_tile_id, record]));
    this.settings.set(kind, settings);
    return settings;
  }

  private drawing(placements: readonly Row[], cells: Cell[][]): Drawing {
    const homes = placements.map(placement => cellOf(placement, cells));
    const tilesIn = (cell: Cell) => html`${placements.filter((_, index) => homes[index] === cell).map(tile => this.element(tile))}`;
    const lines = cells.map(line => line.map(tilesIn));
    return { caller: this.caller, page: this.page, lines, inside: html`${cells.map((line, index) => columns(line, lines[index]!))}` };
  }
}

/** The cells of a line share its width, and stand under one another where it is narrow. */
function columns(line: readonly Cell[], contents: readonly Markup[]) {
  if (line.length === 1 && !line[0]!.label) return contents[0];
  return html`<div class="page-columns">${line.map(
    ({ label }, index) => html`<div class="page-column">${label && html`<h2>${label}</h2>`}${contents[index]}</div>`,
  )}</div>`;
}

function boxOf({ justify, padding, margin, border, border_colour, _background_image_id, ...placement }: Row) {
  const picture = imageAddress(_background_image_id);
  const styles = {
    'text-align': justify !== 'left' && justify,
    padding: padding && `${padding}px`,
    margin: margin && `${margin}px`,
    border: border && `${border}px solid ${border_colour || 'var(--line)'}`,
    color: placement.text_color,
    'font-family': placement.font,
    'background-color': placement.bgcolor,
    'background-image': picture && `url(${JSON.stringify(picture)})`,
    'background-size': placement.background_size,
    'background-position': placement.background_position,
    'background-repeat': placement.background_repeat,
  };
  return styleOf(styles);
}
