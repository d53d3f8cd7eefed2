export type { Place, Point } from '../../platform/maps';
export { pathOf } from './blocks';
export { getRadiusOfPolygon, transferToGoogleLanlng } from './geometry';
export { GoogleMap } from './google-map';
export { GoogleMapView, type GoogleMapViewOptions } from './google-map-view';
export type { LiveMap } from './live-map';
export { MapControlView } from './map-control-view';
