/*
 * Draws a row of fields for a tile's look, one block for each entry of a table and in the table's
 * order.
 */
import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import type { FieldSettings } from '../form/field';
import { FieldGroup, type GroupOptions } from './field-group';

const colour: FieldSettings = { control: 'ColorPicker' };
const alignments = [
  { value: 'left', option: 'Left' },
  { value: 'center', option: 'Center' },
  { value: 'right', option: 'Right' },
];

/**
 * Each entry holds the record's key, the width classes and, where given, the field's own settings.
 * The key also ends the block's class: "font" is drawn in "veska-page-tile-font". An empty width
 * is handed on as it is.
 */
const settings: [name: string, width: string, settings?: FieldSettings][] = [
  ['bgcolor', 'medium-4', colour],
  ['text_color', 'medium-4', colour],
  ['justify', 'medium-4', { control: 'ComboBox', options: alignments, empty: undefined }],
  ['font', 'small-6 medium-4'],
  ['padding', 'small-6 medium-4'],
  ['margin', 'small-6 medium-4'],
  ['border', 'small-6 medium-4'],
  ['border_colour', 'medium-4', colour],
  ['custom_class', 'medium-4'],
  ['background_image_id', ''],
  ['background_size', 'medium-4'],
  ['background_position', 'medium-4'],
  ['background_repeat', 'medium-4'],
];

/** How the box of a placed tile is drawn. */
export class PageTileFields extends FieldGroup<GroupOptions & { model: AnyRecord }> {
  protected readonly suffix = 'PageTileId';

  override template() {
    return html`<div class="row form-fields">
      ${settings.map(([name, width, own]) => this.block(`veska-page-tile-${name}`, this.field(this.model, name, own), width))}
    </div>`;
  }
}
