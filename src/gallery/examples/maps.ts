/*
 * Shows maps with plain markers and maps with editable areas. Coordinates are worked out as small
 * offsets from one centre, and blocks nest a polygon with its corner points. The area examples
 * share a function that fills a collection, places matching data in memory and wires the selector
 * and the edit form to that same collection. The single position waits for the map's own event
 * before it sets its marker.
 */
import '../../entities';
import { Model } from '../../corvanta/model';
import { ComboBox, Form } from '../../lib/controls';
import type { AnyList, AnyRecord } from '../../lib/data';
import { GoogleMap, GoogleMapView, type GoogleMapViewOptions } from '../../lib/map';
import { LightboxRegion } from '../../lib/views';
import { group } from '../example';
import { keepInMemory } from '../memory';

/**
 * Offsets count in ten-thousandths of a degree from the centre, north and east being positive.
 * point(-13, -9) gives latitude -33.8894 and longitude 151.1860.
 */
const point = (east: number, north: number) => ({ lat: -33.8885 + north / 10_000, lng: 151.1873 + east / 10_000 });
/**
 * Two opposite corners, south-west and north-east, are enough to span the area. The corners of the
 * blocks below lie inside it.
 */
const grounds = [point(-13, -9), point(13, 9)];

/**
 * Corner ids are the block id times ten plus the position, so block 1 has 10 to 13 and block 2 has
 * 20 to 22. They stay distinct as long as no block has more than ten corners.
 */
function block(id: number, name: string, color: string, corners: [east: number, north: number][]) {
  const _coordinates = corners
    .map(corner => point(...corner))
    .map(({ lat, lng }, at) => ({ id: id * 10 + at, latitude: lat, longitude: lng }));
  return { id, name, polygon_id: id, _polygon_id: { id, name, color, _coordinates } };
}

/**
 * Called twice for one map, so the collection and the memory hold separate objects. The last entry
 * has no polygon, which covers a sub-region that is yet to be drawn.
 */
const subRegions = () => [
  block(1, 'East wing', '#0F4BEB', [
    [3, 7],
    [11, 7],
    [11, 1],
    [3, 1],
  ]),
  block(2, 'Garden', '#17866A', [
    [-11, 7],
    [-2, 6],
    [-8, 0],
  ]),
  { id: 3, name: 'Not plotted yet' },
];

/**
 * Names the polygon before the form is built, if the block has one. On submit, saved is set and
 * the block joins the collection that the map and the selector also use, so a newly drawn one
 * becomes known to both.
 */
function blockForm(model: AnyRecord, blocks: AnyList) {
  (model.related('polygon_id') as AnyRecord | null)?.set({ name: 'Outline' });
  // The saved flag is put on the form object itself, so code that holds the view can tell a
  // submitted form from one that was closed. It starts as false and turns true only on submit.
  const form = Object.assign(new Form({ model, fields: { name: { width: '' } } }), { saved: false });
  form.on('trigger:formSubmit', () => {
    form.saved = true;
    blocks.add(model);
  });
  return form.whenDone(LightboxRegion.close);
}

/**
 * Options are spread last and so override any default above. The selector and the edit form still
 * use the local collection, so a caller that passes another collection has to replace those two
 * callbacks as well.
 */
export function blockMap(options: GoogleMapViewOptions) {
  const collection = new Model.SubRegionCollection(subRegions(), { fromServer: true });
  keepInMemory({ 'Corvanta.SubRegion': subRegions() });
  const view = new GoogleMapView({
    googleMapOptions: { scaleControl: true },
    bound: grounds,
    collection,
    showPolygon: true,
    blockModel: Model.SubRegion,
    polygonModel: Model.Polygon,
    coordinateModel: Model.Coordinate,
    coordinateCollection: Model.CoordinateCollection,
    blockSelect: () => new ComboBox({ label: 'Sub-region', options: collection, empty: 'Select a sub-region' }),
    editBlockView: model => blockForm(model, collection),
    ...options,
  });
  view.el.style.height = '34rem';
  return view;
}

function position() {
  const googleMapOptions = { zoom: 16, draggable: false, zoomControl: false, scaleControl: true };
  const view = new GoogleMapView({ mapCenter: point(0, 0), googleMapOptions });
  view.el.style.height = 'auto';
  // The map is only there once this event has come, which is why the marker is added in the
  // handler. The event name has to be kept letter for letter, odd spelling included.
  return view.on('veska:exntension:map:mapShown', () => view.map!.addMarker(point(0, 0)));
}

/**
 * One house has its coordinates as strings and the other as numbers, so both forms are exercised.
 */
const houses = [
  { name: 'Wattle House', latitude: '-33.8885', longitude: '151.1873' },
  { name: 'Banksia Court', latitude: -33.8912, longitude: 151.1931 },
];

export const markers = group({
  title: 'Markers',
  note: 'GoogleMap, GoogleMapView',
  examples: {
    'a fixed size': () => new GoogleMap({ fieldId: 'Houses', label: 'Our houses', width: 300, markers: houses }),
    'one position': position,
  },
});

export const blocks = group({
  title: 'Areas',
  note: 'GoogleMapView, MapControlView',
  isWide: true,
  examples: {
    drawing: () =>
      blockMap({
        allowDrawing: true,
        showDrawingControl: true,
        showColorPicker: true,
        drawingOptions: { polygonOptions: { editable: true } },
      }),
    dashboard: () => blockMap({ dashboardMode: true }),
  },
});
