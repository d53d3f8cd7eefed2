/*
 * Shows a map with a collection of blocks as polygons, and turns newly drawn or reshaped outlines
 * into blocks through an edit form. The template places the map widget, whose callback hands over
 * the live map; drawing, control and listeners are set up only then, and until then the methods
 * that need the map do nothing. Commands come as triggers on the view or its control and end in
 * the same methods. A completed drawing waits for the control's word before the form opens. The
 * records supply the outlines, and each polygon record points back to its shape on the map.
 */
import { html, nothing } from 'lit-html';
import { positionFix } from '../../platform/location';
import type { Bounds, MapOptions, Point } from '../../platform/maps';
import { AnyRecord, type AnyList } from '../data';
import { alert, foundStatus, LightboxRegion, View } from '../views';
import { coordinatesOf, fillOpacityOf, newBlock, pathOf, polygonOf, type BlockOptions, type Selection } from './blocks';
import { DrawingManager, noDrawing, type DrawingOptions } from './drawing-manager';
import { boundsOf, middleOf } from './geometry';
import { mapWidget, type LiveMap } from './live-map';
import { howToDraw, MapControlView, type MapControlOptions } from './map-control-view';
import { MapPolygon, usualLook } from './map-polygon';
import { ImageLayer } from './overlays';

type Area = Bounds | readonly Point[];

export interface GoogleMapViewOptions extends BlockOptions, Pick<MapControlOptions, 'blockSelect' | 'showColorPicker'> {
  googleMapOptions?: MapOptions;
  /** Unless given, the configured one. */
  mapKey?: string;
  /** What is shown first: this area, else that centre, else where the device is. */
  bound?: Area;
  mapCenter?: Point;
  /** The blocks, drawn with `showPolygon`. */
  collection?: AnyList;
  showPolygon?: boolean;
  allowDrawing?: boolean;
  /** Where its `polygonOptions` say `editable`, a finished drawing and the chosen block can be reshaped. */
  drawingOptions?: DrawingOptions;
  showDrawingControl?: boolean;
  customMapControl?: MapControlView;
  /** The colour of a new block, unless one was picked for it. */
  polygonColor?: string | ((view: GoogleMapView, polygon: AnyRecord) => string);
  polygonColorOptions?: readonly string[];
  /** A click on a polygon selects its block, and pointing at it shows its name. */
  dashboardMode?: boolean;
  /** Answers text, a template or an element. */
  customInfoWindow?(position: Point, block: AnyRecord): unknown;
}

/** What is heard of a drawing. */
function progressOf({ corners, isDrawing }: DrawingManager) {
  // A first corner reads "1 corner", and a finished outline of four "4 corners, closed". While the
  // count is 0, a drawing in progress shows the instructions instead.
  if (corners) return `${corners} corner${corners === 1 ? '' : 's'}${isDrawing ? '' : ', closed'}`;
  return isDrawing ? howToDraw : undefined;
}

/** A map with blocks as polygons, and the drawing of new ones. `map` is there from "veska:exntension:map:mapShown" on. */
export class GoogleMapView extends View<GoogleMapViewOptions> {
  static override className = 'map-view';

  map?: LiveMap;
  drawingManager?: DrawingManager;
  controlView?: MapControlView;
  selectedBlock: Selection;
  /**
   * Edit forms receive this very array, so it is emptied and refilled in place. The shape of a new
   * block stands last while its form is open.
   */
  readonly overlays: MapPolygon[] = [];
  /**
   * Handed to the control as well, so its fields are changed in place and the object is not
   * replaced.
   */
  readonly values = noDrawing();

  override template() {
    const { mapKey: key, googleMapOptions, drawingOptions } = this.options;
    const { controlView, drawingManager } = this;
    // The caller's options come after the default, so a zoom given there replaces 15.
    const setup = { id: 'google-map-region', key, options: { zoom: 15, ...googleMapOptions } };
    const isDrawing = !!drawingManager?.isDrawing;
    return html`
      ${controlView ? this.place('control', () => controlView) : nothing}
      <div class="map-frame ${isDrawing ? 'drawing' : ''}">
        ${this.place('map', () => mapWidget(setup, map => this.showMap(map)))}
        ${
          drawingManager && drawingOptions?.drawingControl
            ? html`
          <button type="button" class="button small secondary" aria-pressed=${isDrawing} @click=${() => this.toggleDrawingMode(!isDrawing)}>
            Draw a shape
          </button>`
            : nothing
        }
        ${foundStatus(drawingManager && progressOf(drawingManager))}
      </div>`;
  }

  setMapCenter(position: Point) {
    this.map?.setCenter(position);
  }
  resizeMap() {
    this.map?.base.resize();
  }
  fitBound(bound: Area, padding?: number) {
    this.map?.fitBounds(bound, { padding });
  }

  /**
   * Gives undefined when the area has no bounds or the map is not there yet.
   */
  addImageLayer(image: string, area: Area) {
    const bounds = boundsOf(area);
    return bounds && this.map?.add(new ImageLayer({ map: this.map, image, bounds }));
  }

  toggleDrawingMode(isOn: boolean) {
    // Starting draws the blocks afresh from their records, which drops a reshaped outline that was
    // not saved. Stopping only applies the selection again.
    if (isOn) this.renderPolygons();
    else this.onBlockSelected(this.selectedBlock);
    this.drawingManager?.setDrawingMode(isOn ? 'polygon' : null);
    this.values.cancelled = 0; // The outline that was meant has gone with the mode.
    this.map?.closeInfo();
    this.map?.focus();
  }

  renderPolygons() {
    const { map } = this;
    if (!map) return;
    map.closeInfo(); // It may name a block that has just gone.
    for (const polygon of this.overlays.splice(0)) polygon.destroy();
    // A path with points proves that the block has a polygon record, which drawBlock takes for
    // granted.
    for (const block of this.collection ?? []) if (pathOf(block).length) this.overlays.push(this.drawBlock(map, block));
    // The fresh polygons know nothing of the selection, so their opacity and editing are set
    // again.
    this.onBlockSelected(this.selectedBlock);
  }

  /** A block, a list of blocks, or nothing. */
  onBlockSelected(selection: Selection) {
    this.selectedBlock = selection;
    for (const block of this.collection ?? []) {
      const shape = polygonOf(block)?.mapPolygon;
      // Only a single chosen block can be reshaped, since a list never equals one of its blocks.
      // It also needs a drawing manager, whose options allow it, and no drawing in progress.
      const editable = block === selection && this.values.state === 'init' && !!this.drawingManager?.polygonOptions.editable;
      if (shape?.isReshaped && !editable) shape.setPath(shape.options.path); // Left unsaved, it must not look stored.
      // A single chosen block gets an opacity of 0.6, members of a chosen list get 0.8, and the
      // others 0.25.
      shape?.setOptions({ fillOpacity: fillOpacityOf(block, selection), editable });
    }
    // A list or an empty selection leaves the control showing what it did.
    if (selection instanceof AnyRecord) this.controlView?.showChosen(selection);
  }

  showInfoWindow(position: Point, block: AnyRecord) {
    this.map?.showInfo(position, this.options.customInfoWindow?.(position, block) ?? this.getContent(position, block));
  }

  getContent(_position: Point, block: AnyRecord): unknown {
    return html`<h4>${block.text('name')}</h4>`;
  }

  showCreateBlock(shape: MapPolygon, pickedColour?: string) {
    // A completed shape no longer belongs to the drawing manager, so ending the mode here does not
    // destroy it.
    this.trigger('trigger:toggleDrawingMode', false);
    // The shape goes to the end of the list, where showBlockEditView looks for it. The check keeps
    // it from being listed twice.
    if (!this.overlays.includes(shape)) this.overlays.push(shape);
    this.showBlockEditView(
      newBlock(shape.path, this.options, polygon => pickedColour || this.colourOfNew(polygon)),
      false,
    );
  }

  /** A reshaped block takes its new outline into the form, and has its old one again when the form is left unsaved. */
  showBlockEditView(block: AnyRecord, edit: boolean) {
    if (!this.options.editBlockView) return;
    const polygon = polygonOf(block);
    // Holds the old corners only if the outline was reshaped; otherwise it is false and nothing
    // needs putting back.
    const stored = polygon?.mapPolygon?.isReshaped && polygon.related('coordinates');
    if (stored) polygon.set({ _coordinates: coordinatesOf(polygon.mapPolygon!.path, this.options) });
    // Remembered because the list may be redrawn while the form is open. If the last shape is
    // another one by then, the cleanup must not remove it.
    const drawn = this.overlays.at(-1);
    const view = this.options.editBlockView(block, edit, { overlays: this.overlays });
    const onCleanup = () => {
      if (view.saved) return;
      if (stored) polygon.set({ _coordinates: stored });
      if (block.isNew() && drawn === this.overlays.at(-1)) this.overlays.pop()?.destroy();
    };
    // In a window of 1000 by 800 pixels the form may take up to 900 by 640.
    const size = { width: '100%', height: '100%', maxWidth: innerWidth * 0.9, maxHeight: innerHeight * 0.8 };
    // Clicking beside the form, the escape key and the close button are all switched off, so
    // closing is left to the form.
    LightboxRegion.show(view, { ...size, overlayClose: false, escKey: false, closeButton: false, onCleanup });
  }

  showEditBlock() {
    if (this.selectedBlock instanceof AnyRecord) this.showBlockEditView(this.selectedBlock, true);
  }

  private showMap(map: LiveMap) {
    if (this.isDestroyed) return;
    const { bound, mapCenter, allowDrawing, showPolygon, collection } = this.options;
    this.map = map;
    if (bound) this.fitBound(bound);
    // The bound goes first, and the centre is used only if that has not placed the map.
    if (mapCenter && !map.isPlaced) this.setMapCenter(mapCenter);
    if (allowDrawing) this.allowDrawing(map);
    // Follows allowDrawing because drawing the polygons ends by applying the selection, which asks
    // the drawing manager whether the chosen block is editable.
    if (showPolygon) this.renderPolygons();
    if (showPolygon && collection) this.listenTo(collection, 'update reset sync', this.renderPolygons);
    this.listenTo(map, 'click', () => map.closeInfo());
    this.on('trigger:extension:map:addImageLayer', this.addImageLayer).on('trigger:extension:map:fitBound', this.fitBound);
    this.on('trigger:toggleDrawingMode', this.toggleDrawingMode).on('trigger:showEditBlock', this.showEditBlock);
    this.on('trigger:polygonSelected', this.onBlockSelected);
    // The first rendering had no control or drawing manager. Rendering again before the event lets
    // listeners find them in place, and the map is then resized to the space left beside them.
    this.render().trigger('veska:exntension:map:mapShown');
    this.resizeMap();
    if (!map.isPlaced) void this.centreOnDevice(map);
  }

  private async centreOnDevice(map: LiveMap) {
    // A failed fix becomes undefined, so a map that was placed or a view that was destroyed
    // meanwhile brings no alert.
    const fix = await positionFix().catch(() => undefined);
    if (map.isPlaced || this.isDestroyed) return; // It may take a while, and must not undo what was shown since.
    if (fix) map.setCenter({ lat: fix.coords.latitude, lng: fix.coords.longitude });
    else await alert('The location service is not supported');
  }

  private allowDrawing(map: LiveMap) {
    const { drawingOptions, showDrawingControl, customMapControl, collection, blockSelect, showColorPicker } = this.options;
    const manager = (this.drawingManager = new DrawingManager(map, drawingOptions));
    // The manager sends its first "change" from its constructor, before anyone listens. Its
    // starting state still shows, because showMap renders after this.
    this.listenTo(manager, 'change', this.redraw).listenTo(manager, 'polygoncomplete', this.onPolygonComplete);
    if (!showDrawingControl) return;
    // A custom control is used as it is; the collection, blockSelect and showColorPicker options
    // reach only the standard one.
    const control = (this.controlView = customMapControl ?? new MapControlView({ collection, blockSelect, showColorPicker }));
    control.connect(manager, this.values);
    this.listenTo(control, 'trigger:toggleDrawingMode', this.toggleDrawingMode);
    this.listenTo(control, 'veska:geolocation:map:drawingFinished', this.showCreateBlock);
    this.listenTo(control, 'veska:geolocation:map:editBlock', this.showBlockEditView);
    this.listenTo(control, 'veska:extension:mapControl:blockSelected', this.onBlockSelected);
  }

  /**
   * Runs while the manager is still announcing the polygon. If the shape is destroyed here, the
   * manager sees that on return and sets its corner count to 0. A cancellation holds for one
   * polygon only.
   */
  private onPolygonComplete(shape: MapPolygon) {
    if (this.values.cancelled) shape.destroy();
    else this.values.completedPolygon = 1;
    this.values.cancelled = 0;
  }

  private drawBlock(map: LiveMap, block: AnyRecord) {
    const { polygonColor, dashboardMode } = this.options;
    const polygon = polygonOf(block)!;
    // The polygon's own colour comes first, then a configured text. A configured function is meant
    // for new blocks, so stored ones without a colour get the usual fill.
    const colour = polygon.text('color') || (typeof polygonColor === 'string' ? polygonColor : usualLook.fillColor);
    const shape = new MapPolygon({ map, path: pathOf(block), name: block.text('name'), fillColor: colour, strokeColor: colour });
    shape.on('click', (position: Point, event: Event) => {
      // Once something is selected, a click moves the selection; otherwise it opens the info
      // window, except in dashboard mode. The blockClicked event follows either way.
      if (this.selectedBlock || dashboardMode) this.trigger('trigger:polygonSelected', block);
      else this.showInfoWindow(position, block);
      this.trigger('veska:geolocation:map:blockClicked', block, { latLng: position, domEvent: event });
    });
    if (dashboardMode) {
      shape.on('mouseover', () => map.showInfo(middleOf(shape.path), html`<h4>${block.text('name')}</h4>`, { isPassing: true }));
      shape.on('mouseout', () => map.closeInfo());
    }
    // The link from record to shape lets onBlockSelected and showBlockEditView find the polygon of
    // a block.
    return (polygon.mapPolygon = map.add(shape));
  }

  private colourOfNew(polygon: AnyRecord) {
    const { polygonColor = usualLook.fillColor, polygonColorOptions: offered = [] } = this.options;
    if (typeof polygonColor === 'function') return polygonColor(this, polygon);
    // With three colours offered, a random 0.5 gives index 1, the second. With none, index 0 finds
    // nothing and the configured or usual colour is used.
    return offered[Math.floor(Math.random() * offered.length)] ?? polygonColor;
  }
}
