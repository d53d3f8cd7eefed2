/*
 * Joins the colour input to a palette, in one of two forms. Normally the palette is a panel that
 * watches the input, and a colour picked there is committed like typed text. With `widgetOnly`
 * there is no input: the swatches stand in the page and a press changes the field directly.
 */
import { html } from 'lit-html';
import { control } from '../definition';
import { commitTyping, dropTyping, type Typing } from '../text/typing';
import { colourInput } from './color-picker-input';
import { Palette, swatches } from './palette';

export interface ColorPickerOptions {
  /** The palette alone, always open. */
  widgetOnly: boolean;
}
interface Members extends Typing {
  palette: Palette;
  showColorPicker(): void;
  hideColorPicker(): void;
}

/** A colour, typed or chosen on the palette that opens under the input. */
export const ColorPicker = control<string, ColorPickerOptions, Members>('ColorPicker', {
  event: false,
  read: stored => String(stored ?? ''),
  follow: dropTyping,
  commit: field => commitTyping(field),

  members: field => ({
    palette: new Palette({ pick: colour => commitTyping(field, colour) }),
    // Looked up at the call, because `palette` is still being made while this object is built.
    showColorPicker: () => field.palette.open(),
    hideColorPicker: () => field.palette.close(),
  }),

  draw(field) {
    if (!field.options.widgetOnly) return html`${colourInput(field, field.palette.watch)}${field.place('palette', () => field.palette)}`;
    return html`<div class="palette" role="group" aria-labelledby="${field.id}-label">
      ${swatches({ chosen: field.value, isLocked: field.isLocked, pick: colour => field.change(colour) })}
    </div>`;
  },
});
