/*
 * Shows a property on a map, lets sub-regions be drawn and named there, and turns a place picked
 * in the search into the property's address text and corners. PropertyMap gives the map view its
 * collection and the functions that make its select box and dialog. The location search starts
 * when the map reports that it is shown, because it works on the live map. Search results are only
 * set on the property, and saving them is left to whoever owns it. A sub-region is submitted
 * through its own dialog and joins the collection once that has succeeded.
 */
import cross from '@tabler/icons/outline/x.svg?raw';
import { html } from 'lit-html';
import { ComboBox, Form } from '../../../../lib/controls';
import { config } from '../../../../lib/config';
import { models, type EntityList, type RecordOf } from '../../../../lib/data';
import { GoogleMapView, pathOf, type LiveMap, type Place } from '../../../../lib/map';
import { alert, icon, LightboxRegion, View } from '../../../../lib/views';
import type { Property } from '../../../places';

type SubRegion = RecordOf<'Corvanta.SubRegion'>;

/** Once for all maps: it follows the definitions for as long as the page is open. */
const Model = /* @__PURE__ */ models('Corvanta');

const googleMapOptions = {
  draggable: true,
  zoomControl: true,
  scrollwheel: false,
  disableDoubleClickZoom: false,
  streetViewControl: false,
  fullscreenControl: false,
  zoom: 16,
  scaleControl: true,
};

interface Options {
  property: Property;
  collection: EntityList<'Corvanta.SubRegion'>;
  /** Where places are searched for. */
  locationInput(): HTMLInputElement;
}

/** Where a property lies, and the sub-regions drawn on it. */
export class PropertyMap extends View<Options> {
  static override className = 'property-map';
  static override redrawOn = {};

  override template() {
    return html`${this.place('map', () => this.makeMap())}`;
  }

  private makeMap() {
    const view = new GoogleMapView({
      googleMapOptions,
      mapKey: config.googleMapsApiKey,
      bound: this.bound(),
      showPolygon: true,
      allowDrawing: true,
      showDrawingControl: true,
      collection: this.collection,
      blockSelect: () => this.subRegionSelection(),
      coordinateCollection: Model.CoordinateCollection,
      coordinateModel: Model.Coordinate,
      polygonModel: Model.Polygon,
      blockModel: Model.SubRegion,
      // The map has made it with `blockModel`, or taken it from the collection.
      editBlockView: (block, edit) => this.subRegionDialog(block as SubRegion, edit),
    });
    // Passed on under the same name, so that an owner of this view can listen here without knowing
    // the map view inside it.
    view.on('trigger:polygonSelected', subRegion => this.trigger('trigger:polygonSelected', subRegion));
    // `view.map` is read inside the handler, not before: the `!` relies on the live map being
    // there by the time this event comes.
    return view.on('veska:exntension:map:mapShown', () => this.startLocationSearch(view.map!));
  }

  /** Without stored corners the sub-regions say where the property is: they would lie out of sight otherwise. */
  private bound() {
    const { property } = this.options;
    // Two opposite corners are enough to span the area. Stored values of 1, 1, 0 and 0 for bottom,
    // left, top and right give the points (1, 1) and (0, 0).
    const corners = [
      { lat: Number(property.get('bottom_lat')), lng: Number(property.get('left_long')) },
      { lat: Number(property.get('top_lat')), lng: Number(property.get('right_long')) },
    ];
    // `bottom_lat` alone stands for all four values, so they have to be stored together, as the
    // location search does.
    const points = property.get('bottom_lat') ? corners : this.collection.models.flatMap(pathOf);
    // A property without corners and without outlines has no points at all. The map then gets no
    // bound instead of an empty one.
    return points.length ? points : undefined;
  }

  private subRegionSelection() {
    return new ComboBox({
      label: 'SubRegion',
      name: 'sub_region_id',
      fieldId: 'CorvantaSubRegionId',
      tooltip: 'The sub regions of your property',
      options: this.collection,
      empty: 'Select a sub region',
    });
  }

  private subRegionDialog(model: SubRegion, edit: boolean) {
    const view = new CreateSubRegionView({ model, property: this.options.property, edit });
    // Added only after the save, so a dialog that is left early puts nothing into the collection.
    return view.on('trigger:newSubRegionSaved', () => this.collection.add(model));
  }

  private startLocationSearch(map: LiveMap) {
    const { property, locationInput } = this.options;
    // Kept across searches, so that the next chosen place can remove the marker of the one before.
    let marker: ReturnType<LiveMap['addMarker']> | undefined;
    // Reads the map at the moment of the call, and leaves the property's corners alone while the
    // map has no bounds to give.
    const takeCorners = () => {
      const shown = map.getBounds();
      if (shown) property.set({ bottom_lat: shown.north, left_long: shown.east, top_lat: shown.south, right_long: shown.west });
    };
    map.searchPlaces(locationInput(), ({ name, location, viewport }: Place) => {
      // Returns before anything is touched: the property keeps its address and corners, and an
      // earlier marker stays.
      if (!location) return void alert(`No details available for input: '${name}'`);
      // Stores the text as it stands in the input, which may be longer than the `name` of the
      // place.
      property.set({ property_location: locationInput().value });
      // The corners are read once the map has finished fitting. Read straight after the call, they
      // could still be those of the previous view.
      if (viewport) map.fitBounds(viewport, { fitted: takeCorners });
      else takeCorners();
      marker?.destroy();
      marker = map.addMarker(location, name);
    });
  }
}

/** Names a sub-region and saves it, in one request with its outline. */
class CreateSubRegionView extends View<{ model: SubRegion; property: Property; edit: boolean }> {
  static override className = 'stack sub-region-dialog';
  static override redrawOn = {};

  saved = false;

  override template() {
    return html`
      <h2>${this.options.edit ? 'Edit Sub Region' : 'Create New Sub Region'}</h2>
      ${this.place('form', () => this.makeForm())}
      <button type="button" class="round veska-dialog-content-close" aria-label="Close" @click=${LightboxRegion.leave}>${icon(cross)}</button>`;
  }

  private makeForm() {
    const { model, property, edit } = this.options;
    return new Form({
      model,
      fields: { name: { label: 'Sub Region Name', fieldId: 'CorvantaSubRegionName', width: '', autoFocus: true } },
      saveLabel: edit ? 'Save Sub Region' : 'Create Sub Region',
      // The outline takes the trimmed name of its sub-region: " North " becomes "North", and a
      // blank name becomes "Outline". A sub-region without an outline skips this step.
      beforeSubmit(subRegion) {
        // A missing name is told once, at its field, and not again for the outline.
        subRegion.related('polygon_id')?.set({ name: subRegion.text('name').trim() || 'Outline' });
        // Only a new sub-region is tied to the property here, with null where the property has no
        // id yet. An edited one keeps the link it has.
        if (!edit) subRegion.set({ property_id: property.id ?? null });
        return true;
      },
    })
      .on('trigger:formSubmit', () => {
        this.saved = true;
        this.trigger('trigger:newSubRegionSaved', model);
      })
      .whenDone(LightboxRegion.close);
  }
}
