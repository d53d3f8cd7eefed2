import { html, raw } from 'hono/html';
import { findEntity } from '../../src/lib/entity';
import type { Row } from '../database';
import type { Caller } from '../records';
import { imageAddress, jsonScript, type Markup } from './document';

const expand = 'tile_type_id|background_image_id';

/** The tiles of a content area, for somebody who may see the page that it belongs to. */
export function contentAreaMarkup(caller: Caller, area: number | null | undefined, isWanted = (_placement: Row) => true) {
  const placements = placementsIn(caller, area);
  return cells(
    caller,
    placements.filter(placement => !placement.parent_id && isWanted(placement)),
    placements,
  );
}

export function tileMarkup(caller: Caller, pageTile: number) {
  const placement = caller.server.records('Core.PageTile').get(pageTile, expand);
  return element(caller, placement, placementsIn(caller, placement.content_area_id));
}

const placementsIn = ({ server }: Caller, area?: number | null) =>
  area ? server.records('Core.PageTile').list({ content_area_id: area, sort: 'order', expand }) : [];

/** Rows stand under one another; the columns of a row share its width. */
function cells(caller: Caller, placements: readonly Row[], all: readonly Row[]): Markup {
  return html`${groups(placements, 'row').map(row => {
    const columns = groups(row, 'column').map(cell => cell.map(placement => element(caller, placement, all)));
    const width = Math.max(Math.floor(12 / columns.length), 1);
    return columns.length === 1
      ? columns[0]
      : html`<div class="row">${columns.map(tiles => html`<div class="columns small-12 medium-${width} page-column">${tiles}</div>`)}</div>`;
  })}`;
}

function groups(placements: readonly Row[], key: 'row' | 'column') {
  const numbers = [...new Set(placements.map(placement => placement[key] ?? 0))].sort((a, b) => a - b);
  return numbers.map(number => placements.filter(placement => (placement[key] ?? 0) === number));
}

function element(caller: Caller, placement: Row, all: readonly Row[]): Markup {
  const { id, _tile_type_id: type, custom_class } = placement;
  const entity = findEntity(`${type?.plugin}.${type?.extends}`);
  if (!entity?.tile) return html``;
  const record = caller.server.records(entity.name).first({ page_tile_id: id }) ?? {};
  const [markup] = caller.server.rulesOf(entity).all('markup');
  const settings = Object.keys(entity.fields).filter(key => !markup && key !== 'page_tile_id' && record[key] != null);
  const children = all.filter(other => other.parent_id === id);

  return html`
    <div class="${['veska-tile', custom_class].filter(Boolean).join(' ')}" id="veskaTile${id}" style="${boxOf(placement)}"
      data-tile-type="${entity.tile.slug}" data-page-tile-id="${id}"
      data-feature-tile-id="${record.id ?? 0}" data-feature-plugin-id="${type.plugin_id ?? 0}">
      ${jsonScript(Object.fromEntries(settings.map(key => [key, record[key]])))}
      <div id="veskaTileInner${id}">${raw(markup?.(record) ?? '')}</div>
      ${cells(
        caller,
        children,
        all.filter(other => other.id !== id),
      )}
    </div>`;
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
  return Object.entries(styles)
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}: ${value}`)
    .join('; ');
}
