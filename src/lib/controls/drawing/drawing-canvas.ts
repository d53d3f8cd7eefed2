/*
 * Lets a person draw strokes on a canvas, if need be over a stored image, and keeps them as text
 * together with a picture of the result. `startPad` loads the sketchpad and connects it both ways:
 * strokes go to the field, and values set elsewhere go to the pad. A stroke is written at once
 * without its picture, which `addPicture` adds later; the toolbar's actions write both together.
 * The toolbar can be drawn before the pad is there, so `field.pad` may be undefined until loading
 * ends.
 */
import undo from '@tabler/icons/outline/arrow-back-up.svg?raw';
import redo from '@tabler/icons/outline/arrow-forward-up.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { decoded, imageAddress } from '../../files';
import { debounced, icon, showMessage } from '../../views';
import type { RunningWidget } from '../control';
import { control, type ControlOf } from '../definition';
import type { Sketchpad } from './sketchpad';

/** The strokes as text, and the picture as the markup of one image element. */
export interface Drawing {
  json?: string | null;
  toUrl?: string | null;
}

export interface DrawingCanvasOptions {
  /** The size of the stored picture, unless there is a background. */
  canvasWidth: number;
  canvasHeight: number;
  /** A stored image to draw on. */
  background: AnyRecord | null;
  /**
   * Hides the toolbar and locks the pad from its start. A lock that comes or goes later reaches
   * the pad through `lock`.
   */
  readOnly: boolean;
}
interface Members {
  pad?: Sketchpad;
  /**
   * Kept beside the pad, because a pen can be chosen before the pad has loaded; `startPad` then
   * begins with it.
   */
  colour: string;
  size: number;
  updateModel(keepSilent?: boolean): void;
  clearCanvas(): void;
  actionUndo(): void;
  actionRedo(): void;
}
type Field = ControlOf<Drawing | undefined, DrawingCanvasOptions, Members>;

const colours = { Black: '#000000', Purple: '#cb3594', Green: '#659b41', Yellow: '#ffcf33', Brown: '#986928' };
const sizes = { Small: 1, Normal: 2, Large: 4, Jumbo: 8 };

export const DrawingCanvas = control<Drawing | undefined, DrawingCanvasOptions, Members>('DrawingCanvas', {
  label: 'group',
  event: false,

  members(field) {
    // Looks up `field.pad` at the press and not when the members are made, since there is no pad
    // yet at that time.
    const stored = (action: 'clear' | 'undo' | 'redo') => () => {
      field.pad?.[action]();
      field.updateModel();
    };
    return {
      colour: colours.Black,
      size: sizes.Normal,
      updateModel(keepSilent) {
        // Does nothing before the pad has loaded, so a stored drawing is not replaced by an empty
        // one.
        if (field.pad) field.write(drawingOn(field.pad), keepSilent);
      },
      clearCanvas: stored('clear'),
      actionUndo: stored('undo'),
      actionRedo: stored('redo'),
    };
  },

  commit: addPicture,

  draw: field => html`
    ${field.isLocked || field.options.readOnly ? nothing : toolbar(field)}
    <div id=${field.id} class="drawingCanvas ${field.options.fieldClass ?? ''}">${field.widget(el => startPad(field, el))}</div>`,
});

function toolbar(field: Field) {
  const { pad } = field;
  const pen = (name: string, look: string, isChosen: boolean, choose: () => void) => {
    const press = () => {
      choose();
      // Draws the toolbar again, so that `aria-pressed` moves to the chosen pen.
      field.render();
    };
    return html`
      <button type="button" class="pen" style=${look} aria-label=${name} title=${name} aria-pressed=${isChosen} @click=${press}></button>`;
  };
  const colourPen = ([name, colour]: [string, string]) =>
    pen(name, `--pen: ${colour}`, colour === field.colour, () => {
      field.colour = colour;
      if (pad) pad.lineColor = colour;
    });
  // The button's mark grows with the pen: 4px for Small, 18px for Jumbo.
  const sizePen = ([name, size]: [string, number]) =>
    pen(name, `--size: ${2 + 2 * size}px`, size === field.size, () => {
      field.size = size;
      if (pad) pad.lineSize = size;
    });
  // The button is drawn only when there is a pad with nothing to undo, so `pad` is set here.
  const leaveUnmarked = () => {
    pad!.leaveUnmarked(!pad!.isLeftUnmarked);
    field.updateModel();
  };
  // Not `disabled`: the button that has just undone the last stroke would drop the focus.
  const action = (name: string, sign: string, isPossible: boolean | undefined, act: () => void) => html`
    <button type="button" class="round" aria-label=${name} title=${name} aria-disabled=${!isPossible} @click=${() => isPossible && act()}>
      ${icon(sign)}
    </button>`;
  return html`
    <div class="drawing-tools">
      <span role="group" aria-label="Colour">${Object.entries(colours).map(colourPen)}</span>
      <span role="group" aria-label="Size">${Object.entries(sizes).map(sizePen)}</span>
      <span>
        ${action('Clear', trash, pad?.canUndo, field.clearCanvas)}
        ${action('Undo', undo, pad?.canUndo, field.actionUndo)}
        ${action('Redo', redo, pad?.canRedo, field.actionRedo)}
      </span>
    </div>
    ${
      pad && !pad.canUndo
        ? html`<button type="button" class="button small secondary skip" aria-pressed=${pad.isLeftUnmarked} @click=${leaveUnmarked}>
          Leave unmarked
        </button>`
        : nothing
    }`;
}

/** Making the picture would hold up the next stroke, so it waits until the pen rests or a form reads the answer. */
function addPicture(field: Field) {
  const { pad, value } = field;
  // A missing `toUrl` is the sign that the picture is due. When both are there nothing is made
  // again, so this may be called repeatedly.
  if (pad && value?.json && !value.toUrl) field.keep(drawingOn(pad));
}

const drawingOn = (pad: Sketchpad) => ({ json: pad.json(), toUrl: pad.getImage() });

async function startPad(field: Field, el: HTMLElement): Promise<RunningWidget<Drawing | undefined>> {
  const { sketchpad } = await import('./sketchpad');
  const { canvasWidth = 500, canvasHeight = 500, background, readOnly } = field.options;
  const canvas = el.appendChild(Object.assign(document.createElement('canvas'), { width: canvasWidth }));
  const pad: Sketchpad = (field.pad = sketchpad(canvas, {
    baseWidth: canvasWidth,
    baseHeight: canvasHeight,
    aspectRatio: canvasWidth / canvasHeight,
    lineColor: field.colour,
    lineSize: field.size,
    locked: readOnly,
    background: background?.id ? backgroundOf(background) : undefined,
    // This uses `pad` and `whenPenRests`, which are assigned further down, so the sketchpad must
    // not call it while it is still being made.
    onDrawEnd(cause) {
      // The bare background must not take the place of a stored picture whose strokes are lost.
      if (!pad.canUndo && field.value?.toUrl) return;
      // Leaves out the old picture, which no longer matches the strokes.
      const drawing = { json: pad.json() };
      // A stroke is somebody's answer and is written. Other causes, such as the arrival of the
      // background, are kept without counting as input.
      if (cause === 'stroke') field.write(drawing);
      else field.keep(drawing);
      whenPenRests();
    },
  }));
  // Each stroke starts the 500 ms again, so a quick series of strokes makes one picture.
  const whenPenRests = debounced(field, 500, () => addPicture(field));
  pad.ready.catch(() => showMessage('alert', 'The picture to draw on could not be loaded.'));

  function show(drawing?: Drawing) {
    // The stored text may be encoded, and has to be decoded before it can be compared with the
    // pad's own.
    const strokes = decoded(drawing?.json ?? '');
    if (strokes === pad.json()) return; // Its own drawing, given back: what was undone can still be redone.
    pad.jsonLoad(strokes);
    // The new strokes change what can be undone, which the toolbar shows.
    field.redraw();
  }
  show(field.value);
  return { show, lock: isLocked => pad.setReadOnly(isLocked), destroy: () => pad.destroy() };
}

/**
 * An image with no `url`, or an empty one, gets its address from `imageAddress`.
 */
const backgroundOf = (image: AnyRecord) => ({
  address: String(image.get('url') || imageAddress(image)),
  width: Number(image.get('width')),
  height: Number(image.get('height')),
});
