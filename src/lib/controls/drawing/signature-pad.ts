import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { decoded, type Size } from '../../files';
import { busy, Widget } from '../../views';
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
  /** The name that the pad can write itself, for whoever has no use of a pointer. */
  signer: string;
}
interface Members {
  /** What the record held before this control was signed in: it is shown, not signed again. */
  stored: Signature;
  surface?: SigningSurface;
  /** The surface, once its code is there. */
  opening?: Promise<SigningSurface>;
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
        ${isSigning && field.options.signer ? writingButton(field, field.options.signer) : nothing}
        ${isSigning ? html`<button type="button" class="button small quiet reset" @click=${() => field.clearCanvas()}>clear</button>` : nothing}
      </div>`;
  },
});

/** Lies over the whole pad and lets the pointer through to it. */
const writingButton = (field: Field, signer: string) => html`
  <button type="button" class="write" @click=${(event: Event) => busy(event, async () => (await field.opening)?.write(signer))}>
    <span class="only-heard">Signature: write “${signer}”</span>
  </button>
  <output class="only-heard">${isSigned(field.value) ? 'Signed' : 'Not signed yet'}</output>`;

const isSigned = ({ json, toUrl }: Signature) => !!(json || toUrl);

const surfaceOf = (field: Field, width: number, height: number) =>
  new Widget<void>(undefined, el => (field.opening = openSurface(field, el, { width, height })));

async function openSurface(field: Field, el: HTMLElement, size: Size) {
  const { SigningSurface } = await import('./signing-surface');
  const strokes = field.stored.json ? decoded(field.stored.json) : undefined;
  const surface = (field.surface = new SigningSurface(el, size, strokes, () => field.updateModel()));
  surface.lock(!!strokes || field.isLocked);
  return surface;
}
