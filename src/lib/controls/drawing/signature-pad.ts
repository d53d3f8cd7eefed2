import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { decoded } from '../../files';
import { Widget } from '../../views';
import { control, type ControlOf } from '../definition';
import type { SigningSurface } from './signing-surface';

/** The strokes as text, and the picture as a data URL. With both empty nothing is signed. */
export interface Signature {
  json?: string | null;
  toUrl?: string | null;
}

export interface SignaturePadOptions {
  padWidth: number;
  padHeight: number;
  /** The line to sign on, in pixels from the top. */
  padLineTop: number;
}
interface Members {
  /** What the record held before this control was signed in: it is shown, not signed again. */
  stored: Signature;
  surface?: SigningSurface;
  updateModel(keepSilent?: boolean): void;
  clearCanvas(keepSilent?: boolean): void;
}
type Field = ControlOf<Signature, SignaturePadOptions, Members>;

export const SignaturePad = control<Signature, SignaturePadOptions, Members>('SignaturePad', {
  label: 'group',
  read: stored => (stored ?? {}) as Signature,
  details: () => [],

  members: field => ({
    stored: field.value,
    updateModel(keepSilent) {
      if (!field.surface) return;
      field.write(field.surface.signature(), keepSilent);
      field.announce(field.value);
    },
    clearCanvas(keepSilent) {
      field.surface?.clear();
      if (isSigned(field.stored)) field.stored = {}; // Or it would stay in sight although the record has lost it.
      field.write({ json: null, toUrl: null }, keepSilent);
    },
  }),

  follow(field) {
    field.stored = { ...field.value };
  },

  draw(field) {
    const { padWidth = 400, padHeight = 150, padLineTop = padHeight * 0.8, fieldClass = '' } = field.options;
    const { toUrl } = field.stored;
    const isSigning = !isSigned(field.stored) && !field.isLocked;
    field.surface?.lock(!isSigning);
    return html`
      <div id=${field.id} class="sigPad ${isSigning ? 'signing' : ''} ${fieldClass}"
        style="max-width: ${padWidth}px; aspect-ratio: ${padWidth} / ${padHeight}; --line-top: ${(100 * padLineTop) / padHeight}%">
        ${
          toUrl
            ? html`<img src=${decoded(toUrl)} alt="Signature">`
            : keyed(
                field.stored,
                field.place(field.stored, () => surfaceOf(field, padWidth, padHeight)),
              )
        }
        ${isSigning ? html`<button type="button" class="button small quiet reset" @click=${() => field.clearCanvas()}>clear</button>` : nothing}
      </div>`;
  },
});

const isSigned = ({ json, toUrl }: Signature) => !!(json || toUrl);

const surfaceOf = (field: Field, width: number, height: number) =>
  new Widget<void>(undefined, async el => {
    const { SigningSurface } = await import('./signing-surface');
    const strokes = field.stored.json ? decoded(field.stored.json) : undefined;
    const surface = (field.surface = new SigningSurface(el, { width, height }, strokes, () => field.updateModel()));
    surface.lock(!!strokes || field.isLocked);
    return surface;
  });
