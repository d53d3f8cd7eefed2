import check from '@tabler/icons/outline/check.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing, render } from 'lit-html';
import { getLogger } from '../../log';
import { holdPlace } from '../focus';
import { icon } from '../icon';
import { Region } from '../region';
import { closeModal, openModal } from './modal';
import { element } from './top-layer';
import { whenFree } from '../unsaved';
import type { AnyView } from '../view';

/** A length of CSS, or pixels. */
type Length = string | number;

export interface LightboxSettings {
  title?: string;
  /** Names a box without a title, for those who cannot see it. */
  label?: string;
  /** Fills the screen under a title bar, whose buttons raise "trigger:onModalClosed" and "trigger:onModalSaved" on the view. */
  modal?: boolean;
  /** The title bar's buttons: the address of a picture, or true for the usual sign. */
  closeImage?: string | boolean;
  saveImage?: string | boolean;
  /** On a phone a lightbox is always as wide as the screen. */
  width?: Length;
  height?: Length;
  maxWidth?: Length;
  maxHeight?: Length;
  /** The ways out: a press beside the box, Escape, the close mark. */
  overlayClose?: boolean;
  escKey?: boolean;
  closeButton?: boolean;
  className?: string;
  extraClass?: string;
  /** Draws the view again when the window changes its size. */
  canRotate?: boolean;
  onCompleteCustom?(): void;
  onCleanup?(): void;
}

let open: { box: HTMLDialogElement; region: Region; settings: LightboxSettings } | undefined;

/** The one lightbox: a view in front of the page, with its own tabs and actions. */
export const LightboxRegion = {
  get currentView() {
    return open?.region.currentView;
  },

  show(view: AnyView, settings: LightboxSettings = {}) {
    if (open) return refuse(view);
    const region = new Region(element('div', 'lightbox-content'));
    const box = boxAround(region, view, settings);
    region.show(view);
    box.ariaLabel ??= region.el.querySelector('h1, h2, h3, legend')?.textContent ?? null;
    open = { box, region, settings };
    openModal(box, LightboxRegion.leave, settings);
    if (document.activeElement === region.el) holdPlace(region.el); // Where it scrolls, the browser focuses it.
    region.attached();
    if (settings.canRotate) window.addEventListener('resize', () => view.redraw(), { signal: view.signal });
    settings.onCompleteCustom?.();
  },

  /** For a person's press: asks before it closes on something that was entered and not saved. */
  leave() {
    const box = open?.box;
    if (box) whenFree(box, () => open?.box === box && LightboxRegion.close()); // Its save may have closed it, and opened another.
  },

  close() {
    if (!open) return;
    const { box, region, settings } = open;
    open = undefined;
    region.reset();
    closeModal(box);
    settings.onCleanup?.();
  },
};

/** Destroys a view that finds the lightbox taken. It has been handed over: left alone, it would follow its record for ever. */
function refuse(view: AnyView) {
  getLogger('VESKA').warn('LightboxRegion.show - lightbox already displayed');
  if (view !== LightboxRegion.currentView) view.destroy();
}

function boxAround(region: Region, view: AnyView, settings: LightboxSettings) {
  const { modal, title, className, extraClass, closeButton = true, overlayClose = true } = settings;
  const box = element('dialog', 'veska-dialog lightbox', modal && 'modal', className, extraClass);
  box.ariaLabel = title ?? settings.label ?? null;
  for (const size of ['width', 'height', 'maxWidth', 'maxHeight'] as const) {
    const length = settings[size];
    if (length) box.style.setProperty(`--${size}`, typeof length === 'number' ? `${length}px` : length);
  }
  if (overlayClose) closeOnPressBeside(box);
  render(
    html`
    ${modal ? titleBar(view, settings) : title ? html`<h2>${title}</h2>` : nothing}
    ${region.el}
    ${closeButton && !modal ? signButton('Close', icon(cross), LightboxRegion.leave, 'veska-dialog-content-close') : nothing}`,
    box,
  );
  return box;
}

function closeOnPressBeside(box: HTMLDialogElement) {
  // A selection of text that is dragged out of the box ends in a click there, and must not throw the form away.
  let beganBeside = false;
  box.addEventListener('pointerdown', event => {
    beganBeside = event.target === box;
  });
  box.addEventListener('click', event => {
    if (beganBeside && event.target === box) LightboxRegion.leave();
  });
}

function titleBar(view: AnyView, { title, closeImage, saveImage }: LightboxSettings) {
  const sign = (image: string | true, usual: string) => (image === true ? icon(usual) : html`<img src=${image} alt="">`);
  return html`
    <header class="titlebar">
      ${closeImage ? signButton('Close', sign(closeImage, cross), () => whenFree(view.el, () => view.trigger('trigger:onModalClosed'))) : nothing}
      <strong class="title">${title}</strong>
      ${saveImage ? signButton('Save', sign(saveImage, check), () => view.trigger('trigger:onModalSaved')) : nothing}
    </header>`;
}

const signButton = (label: string, sign: unknown, press: () => void, look = '') =>
  html`<button type="button" class="round ${look}" aria-label=${label} @click=${press}>${sign}</button>`;
