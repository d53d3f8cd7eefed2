import { nothing, render } from 'lit-html';
import { foundStatus, isForInputMethod, View } from '../../views';
import { floatUnder, sink } from '../floating';

let made = 0;

/**
 * What opens under a text input: suggestions, a calendar, a palette.
 * The focus stays in the input, so that typing goes on; the entry that the arrow keys have reached has the class `active`.
 */
export abstract class DropDown<Options extends object> extends View<Options> {
  isOpen = false;
  protected input?: HTMLInputElement;
  private watching?: AbortController;
  /** Beside the input: what is in the list can't be heard before it opens, nor when there is nothing to open it for. */
  private readonly status = Object.assign(document.createElement('span'), { className: 'only-heard' });

  constructor(options: Options) {
    super(options);
    this.el.id = `dropDown${++made}`;
    this.el.classList.add('drop-down');
    this.el.popover = 'manual';
    this.el.tabIndex = -1; // A browser lets Tab stop at whatever scrolls.
    this.el.addEventListener('mousedown', event => event.preventDefault());
  }

  /** For templates: `<input ${ref(dropDown.watch)}>`. Without an input it lets go of the last one. */
  readonly watch = (input?: Element) => {
    this.watching?.abort();
    this.status.remove();
    this.input = input instanceof HTMLInputElement ? input : undefined;
    if (!this.input) return;
    this.watching = new AbortController();
    const until = { signal: this.watching.signal };
    this.input.autocomplete ||= 'off';
    this.input.role = 'combobox';
    this.input.ariaExpanded = 'false';
    this.input.setAttribute('aria-controls', this.el.id);
    this.input.after(this.status);
    this.tellFound();
    this.input.addEventListener('focus', () => this.onFocus(), until);
    this.input.addEventListener('click', () => this.onClick(), until);
    this.input.addEventListener('input', () => this.onInput(), until);
    this.input.addEventListener('blur', () => this.onBlur(), until);
    this.input.addEventListener('keydown', event => this.keydown(event), until);
  };

  open() {
    this.isOpen = true;
    this.render();
  }

  close() {
    this.isOpen = false;
    this.render();
  }

  override template() {
    return this.isOpen ? this.content() : nothing;
  }

  override render() {
    super.render();
    if (!this.input) return this;
    if (this.isOpen) floatUnder(this.input.closest('.veska-input') ?? this.input, this.el, () => this.close());
    else sink(this.el);
    this.describe(this.input);
    this.tellFound();
    return this;
  }

  override destroy() {
    this.watch();
    super.destroy();
  }

  /** How much was found for what is typed. */
  protected found?: string;

  protected abstract content(): unknown;
  protected abstract onFocus(): void;
  protected abstract onInput(): void;
  /** True when the key was meant for the drop-down. */
  protected abstract onKey(event: KeyboardEvent): boolean;
  protected onClick() {
    this.onFocus();
  }
  protected onBlur() {
    this.close();
  }

  /** Its element is there before its text, or nobody would hear the first one. */
  private tellFound() {
    render(foundStatus(this.found), this.status);
  }

  private keydown(event: KeyboardEvent) {
    if (isForInputMethod(event)) return;
    const isClosing = event.key === 'Escape' && this.isOpen;
    if (isClosing) this.close();
    if (!isClosing && !this.onKey(event)) return;
    // Otherwise Enter would send the form as well, and Escape close the dialog around it.
    event.preventDefault();
    event.stopPropagation();
  }

  private describe(input: HTMLInputElement) {
    const active = this.el.querySelector('.active');
    input.ariaExpanded = String(this.isOpen);
    if (!active) return input.removeAttribute('aria-activedescendant');
    if (active.id === input.getAttribute('aria-activedescendant')) return; // Somebody may have scrolled away from it.
    input.setAttribute('aria-activedescendant', active.id);
    active.scrollIntoView({ block: 'nearest' });
  }
}
