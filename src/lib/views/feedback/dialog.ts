import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { onFirstClick } from '../first-click';
import { icon } from '../icon';
import { Region } from '../region';
import { closeModal, openModal } from './modal';
import { element } from './top-layer';
import { whenFree } from '../unsaved';
import type { AnyView } from '../view';

export interface DialogOptions {
  title?: string;
  /** Each line of a text is a paragraph. */
  message?: string | Node | TemplateResult;
  /** Finds the dialog in its option `_dialog`, and is destroyed with it. */
  view?: AnyView;
  /** From left to right; "OK" when nothing is said. */
  buttons?: readonly string[] | false;
  showClose?: boolean;
  /** Whether Escape does what the close mark does. It does where there is one. */
  escKey?: boolean;
  /** The main answer destroys something. */
  warning?: boolean;
  fullscreen?: boolean;
  /** Lengths of CSS. On a phone a dialog is always as wide as the screen. */
  width?: string;
  height?: string;
  className?: string;
  /** Takes the presses in place of the promise. The dialog goes only when it answers true. */
  callback?(button: number, el: HTMLElement): unknown;
}

/** A question or a view in front of the page. Several may be open, the newest in front. */
export const dialog = (options: DialogOptions = {}) => new Dialog(options);

/** What is asked stands apart from what would be lost. */
const paragraphs = (text: string) => text.split(/\n+/).map(line => html`<p>${line}\n</p>`);

const waysOut = ['Cancel', 'No', 'Close', 'Back'];
let made = 0;

export class Dialog {
  readonly el: HTMLDialogElement;
  readonly region = new Region();
  /** The pressed button, counted from 1; nothing after `close()`. Rejected by the close mark and by `close(false)`. */
  readonly promise: Promise<number | undefined>;
  /** The same for whom leaving it is an answer too: nothing. */
  readonly answer: Promise<number | undefined>;
  private settle!: { resolve(button?: number): void; reject(el?: HTMLElement): void };
  private readonly id = `veskaDialog${++made}`;

  constructor(readonly options: DialogOptions) {
    const { view, className, title, message, width, height, showClose, escKey = !!showClose } = options;
    this.promise = new Promise((resolve, reject) => {
      this.settle = { resolve, reject };
    });
    this.answer = this.promise.catch(() => undefined); // Leaving a dialog is no fault, also when nobody waits for its answer.
    this.el = element('dialog', 'veska-dialog', className);
    this.el.style.setProperty('--width', width ?? null);
    this.el.style.setProperty('--height', height ?? null);
    if (title) this.el.setAttribute('aria-labelledby', `${this.id}Title`);
    if (message) this.el.setAttribute('aria-describedby', `${this.id}Message`);
    if (view) {
      view.options._dialog = this;
      this.region.show(view);
    }
    render(this.template(), this.el);
    openModal(this.el, () => this.dismiss(), { escKey });
    this.el.querySelector<HTMLElement>('.veska-dialog-content-buttons > :last-child')?.focus({ preventScroll: true });
    this.region.attached();
  }

  close(resolvePromise = true) {
    if (resolvePromise) this.settle.resolve();
    else this.settle.reject();
    this.remove();
  }

  /** For a view whose subject changes while it stands here. */
  retitle(title: string) {
    this.options.title = title;
    render(this.template(), this.el);
  }

  private template() {
    const { title, message, view, showClose, warning, fullscreen } = this.options;
    const looks = ['veska-dialog-content', warning && 'warning', fullscreen && 'fullscreen'].filter(Boolean).join(' ');
    return html`
      <div class=${looks}>
        ${title ? html`<h2 class="veska-dialog-content-title" id="${this.id}Title">${title}</h2>` : nothing}
        ${view ? this.region.el : nothing}
        ${message ? html`<div class="veska-dialog-content-message" id="${this.id}Message">${typeof message === 'string' ? paragraphs(message) : message}</div>` : nothing}
        ${this.buttons()}
        ${
          showClose
            ? html`
          <button type="button" class="round veska-dialog-content-close" aria-label="Close" @click=${() => this.dismiss()}>
            ${icon(cross)}
          </button>`
            : nothing
        }
      </div>`;
  }

  private buttons() {
    const { buttons = ['OK'], warning } = this.options;
    if (!buttons || !buttons.length) return nothing;
    const main = buttons.find(label => !waysOut.includes(label));
    const lookOf = (label: string) => (label !== main ? 'secondary' : warning && buttons.length > 1 ? 'final' : '');
    return html`
      <div class="button-group veska-dialog-content-buttons">${buttons.map(
        (label, position) => html`
        <button type="button" class="button ${lookOf(label)}" data-index=${position + 1}
          @click=${onFirstClick(() => this.press(position + 1))}>${label}</button>`,
      )}
      </div>`;
  }

  private press(button: number) {
    const { callback } = this.options;
    if (!callback) this.settle.resolve(button);
    if (!callback || callback(button, this.el)) this.remove();
  }

  private dismiss() {
    whenFree(this.el, () => {
      this.settle.reject(this.el);
      this.remove();
    });
  }

  private remove() {
    this.region.reset();
    closeModal(this.el);
  }
}
