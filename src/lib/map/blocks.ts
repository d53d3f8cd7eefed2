import type { Point } from '../../platform/maps';
import { AnyList, AnyRecord } from '../data';
import { compareIds, type Row } from '../entity';
import type { AnyView } from '../views';
import { transferToGoogleLanlng } from './geometry';
import type { MapPolygon } from './map-polygon';

/** The form of a block. It closes the lightbox itself, and says by `saved` whether the block was stored. */
type BlockEditView = AnyView & { saved?: boolean };

/** A block is an area with a `name` and a `polygon_id`, whose `coordinates` have a `latitude` and a `longitude`. */
export interface BlockOptions {
  blockModel?: new (values: Row) => AnyRecord;
  polygonModel?: new (values: Row) => AnyRecord;
  coordinateModel?: new (values: Row) => AnyRecord;
  coordinateCollection?: new (rows: AnyRecord[]) => AnyList;
  /** `edit` is false for a new block. */
  editBlockView?(block: AnyRecord, edit: boolean, options: { overlays: MapPolygon[] }): BlockEditView;
}

/** `mapPolygon` is a member and no attribute, so it never travels with a save. */
export type PolygonRecord = AnyRecord & { mapPolygon?: MapPolygon };
export type Selection = AnyRecord | AnyList | undefined;

export function polygonOf(block: AnyRecord): PolygonRecord | undefined {
  const polygon = block.related('polygon_id');
  return polygon instanceof AnyRecord ? polygon : undefined;
}

/** Empty for a block that has nothing to draw. */
export function pathOf(block: AnyRecord): Point[] {
  const coordinates = block.get('polygon_id') ? polygonOf(block)?.related('coordinates') : undefined;
  return coordinates instanceof AnyList ? coordinates.models.flatMap(({ attributes }) => transferToGoogleLanlng(attributes) ?? []) : [];
}

export function coordinatesOf(path: readonly Point[], { coordinateCollection: List, coordinateModel: Coordinate }: BlockOptions) {
  if (!List || !Coordinate) throw new Error('A map that draws needs a coordinateCollection and a coordinateModel');
  return new List(path.map(({ lat, lng }) => new Coordinate({ longitude: lng, latitude: lat })));
}

export function newBlock(path: readonly Point[], classes: BlockOptions, colourOf: (polygon: AnyRecord) => string | undefined) {
  const { blockModel: Block, polygonModel: Polygon } = classes;
  if (!Block || !Polygon) throw new Error('A map that draws needs a blockModel and a polygonModel');
  const polygon = new Polygon({ coordinates: [], _coordinates: coordinatesOf(path, classes) });
  return new Block({ _polygon_id: polygon.set({ color: colourOf(polygon) }) });
}

export function fillOpacityOf(block: AnyRecord, selection: Selection) {
  if (selection instanceof AnyList) return selection.get(block.id) ? 0.8 : 0.25;
  return compareIds(selection?.id, block.id) ? 0.6 : 0.25;
}
