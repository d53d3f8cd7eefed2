/*
 * Offers two sets of buttons beside a map: one to choose, edit or delete a block, the other to
 * finish a new drawing. The template picks the set by `values.state` and by whether a drawing
 * waits in `mapPolygon`. A call of connect brings in the drawing manager and the values shared
 * with its caller. A completed polygon then arrives by event, gets its colour by way of the
 * `tempPolygon` record, and is either handed on by an event when it is confirmed or destroyed when
 * it is cancelled or plotted again.
 */
import { html, nothing } from 'lit-html';
import { ColorPicker, type Control } from '../controls';
import { draft, type AnyList, type AnyRecord } from '../data';
import { text } from '../entity';
import { alert, busy, confirm, holdWork, touch, View, type AnyView } from '../views';
import { noDrawing, type DrawingManager, type DrawingValues } from './drawing-manager';
import type { MapPolygon } from './map-polygon';

type Chooser = AnyView & Pick<Control<string>, 'value' | 'write'>;

export interface MapControlOptions {
  collection?: AnyList;
  /** Hides the button for a new block. */
  editMode?: boolean;
  /** Makes the chooser, a combo box over the blocks. */
  blockSelect?(): Chooser;
  showColorPicker?: boolean;
  /** Records whose `value` is a colour; the first is the usual one. */
  presetcolors?: Iterable<AnyRecord>;
}

export const howToDraw = 'Click the corners one by one, then the first again. Or use the arrow keys and Enter.';

/** Beside a map: choose, change or delete a block, or plot a new one. */
export class MapControlView extends View<MapControlOptions> {
  static override className = 'map-control';

  /** The drawing that waits for its confirmation. */
  mapPolygon?: MapPolygon;
  /** Holds the colour that it will get. */
  readonly tempPolygon = draft('Polygon', { fields: { color: text({ label: 'Colour' }) } });
  blockSelect?: Chooser;
  chosen?: AnyRecord;
  /**
   * Once connect has put the caller's object here, it is changed in place, so that the caller sees
   * each new state.
   */
  private values = noDrawing();
  private drawingManager?: DrawingManager;

  override onShow() {
    // Only a completed outline counts as work to lose; corners of one that is still open are not
    // in `mapPolygon`.
    holdWork(this.el, { message: 'Your drawing is not confirmed yet. Do you want to discard it?', isNeeded: () => !!this.mapPolygon });
  }

  /** The map view says this once its map is there, also to a control that its caller made. */
  connect(drawingManager: DrawingManager, values: DrawingValues) {
    this.drawingManager = drawingManager;
    this.values = values;
    this.listenTo(drawingManager, 'polygoncomplete', this.onPolygonComplete);
    this.listenTo(this.tempPolygon, 'change:color', this.paint);
  }

  override template() {
    // A waiting polygon keeps the drawing tools up even when the state is no longer "drawing".
    return this.values.state === 'drawing' || this.mapPolygon ? this.drawingTools() : this.blockTools();
  }

  toggleDrawingMode() {
    // The button for plotting again comes here too, so a polygon that still waits has to go first.
    this.dropDrawing();
    Object.assign(this.values, { cancelled: 0, state: 'drawing' });
    this.trigger('trigger:toggleDrawingMode', true).render();
  }

  cancelDrawing() {
    this.dropDrawing();
    Object.assign(this.values, { cancelled: 1, state: 'init' });
    this.trigger('trigger:toggleDrawingMode', false).render();
  }

  confirmDrawing() {
    const polygon = this.mapPolygon;
    if (!polygon) return alert('Oops, your drawing is not finished yet');
    // This has to come before the field is cleared, because paint reaches the polygon through it.
    this.paint();
    this.mapPolygon = undefined;
    Object.assign(this.values, { completedPolygon: 0, state: 'init' });
    // The usual colour is passed on as undefined. If the manager fills with #F39C12, a picked
    // #55077D is handed over but #F39C12 is not.
    const picked = this.colour === this.drawingManager?.polygonOptions.fillColor ? undefined : this.colour;
    this.render().trigger('veska:geolocation:map:drawingFinished', polygon, picked);
  }

  async deleteBlock() {
    const block = this.chosen;
    if (!block) return this.askToChoose();
    if (!(await confirm(`Are you sure you want to delete this block?\n${block.text('name')}`, { title: 'Delete Block?', warning: true })))
      return;
    // If this rejects, nothing below runs: the block stays in the collection and stays chosen.
    await block.destroy();
    this.collection?.remove(block).trigger('sync', this.collection);
    this.showChosen(undefined);
    this.trigger('veska:extension:mapControl:blockSelected', undefined);
  }

  /** The block was chosen elsewhere, as by a click on its polygon. */
  showChosen(block: AnyRecord | undefined) {
    const ofScreen = { silent: true, fromServer: true }; // Not a change that a save of the block would carry.
    // The old block is deselected first, so that choosing the same one again still leaves it
    // selected.
    this.chosen?.set({ selected: false }, ofScreen);
    this.chosen = block?.set({ selected: true }, ofScreen);
    // The chooser holds strings, so a block with the id 1 is written as "1".
    this.blockSelect?.write(String(block?.id ?? ''));
  }

  private blockTools() {
    const { blockSelect, editMode } = this.options;
    const plot = html`<button type="button" class="button small" @click=${this.toggleDrawingMode}>Plot new sub-region</button>`;
    return html`
      ${blockSelect ? this.place('chooser', () => this.makeChooser(blockSelect)) : nothing}
      <button type="button" class="button small secondary" @click=${this.editBlock}>Edit</button>
      <button type="button" class="button small quiet danger" @click=${(event: Event) => busy(event, () => this.deleteBlock())}>Delete</button>
      <span class="end">${editMode ? nothing : plot}</span>`;
  }

  private drawingTools() {
    const picker = () => new ColorPicker({ model: this.tempPolygon, name: 'color' });
    const again = html`<button type="button" class="button small secondary" @click=${this.toggleDrawingMode}>Re-plot new sub-region</button>`;
    return html`
      ${this.mapPolygon && this.options.showColorPicker ? this.place('colour', picker) : nothing}
      ${this.mapPolygon ? nothing : html`<p class="quiet">${howToDraw}</p>`}
      <span class="end">
        <button type="button" class="button small" @click=${this.confirmDrawing}>Confirm</button>
        ${this.mapPolygon && !this.options.editMode ? again : nothing}
        <button type="button" class="button small quiet" @click=${this.cancelDrawing}>Cancel</button>
      </span>`;
  }

  /**
   * The colour in `tempPolygon` wins, then the first preset, then the manager's fill. Since
   * onPolygonComplete puts that fill into the record, a preset counts only while the record's
   * colour is empty.
   */
  private get colour() {
    const [preset] = this.options.presetcolors ?? [];
    return this.tempPolygon.get('color') || preset?.text('value') || this.drawingManager?.polygonOptions.fillColor;
  }

  private paint() {
    if (this.colour) this.mapPolygon?.setOptions({ fillColor: this.colour, strokeColor: this.colour });
  }

  private makeChooser(make: () => Chooser) {
    const chooser = (this.blockSelect = make());
    chooser.el.role = 'search'; // It looks for a block, and changes none.
    // A block may have been chosen before the chooser was made; this writes it into the new one.
    this.showChosen(this.chosen);
    this.listenTo(chooser, 'trigger:coreComboBoxChange', () => {
      this.showChosen(this.collection?.get(chooser.value));
      this.trigger('veska:extension:mapControl:blockSelected', this.chosen);
    });
    return chooser;
  }

  private editBlock() {
    if (this.chosen) this.trigger('veska:geolocation:map:editBlock', this.chosen, true);
    else void this.askToChoose();
  }

  private askToChoose() {
    return alert('Please Select a Block From the ComboBox', { title: 'No Block Selected' });
  }

  private onPolygonComplete(polygon: MapPolygon) {
    this.mapPolygon?.destroy();
    // A polygon that arrives already destroyed counts as none, so there is nothing to confirm or
    // to guard.
    this.mapPolygon = polygon.isDestroyed ? undefined : polygon;
    if (this.mapPolygon) touch(this.el);
    // Resets the colour picked for an earlier drawing. The new polygon is already in place, so a
    // change event paints that one.
    this.tempPolygon.set({ color: this.drawingManager?.polygonOptions.fillColor ?? null });
    this.trigger('trigger:toggleDrawingMode', false).render();
    // It stands before the map, where the next Tab would not lead.
    if (this.mapPolygon) this.el.querySelector<HTMLElement>('.end > button')!.focus();
  }

  /**
   * Leaves `state` as it is; both callers set it right afterwards.
   */
  private dropDrawing() {
    this.mapPolygon?.destroy();
    this.mapPolygon = undefined;
    this.values.completedPolygon = 0;
  }
}
