import { html } from 'lit-html';
import './context-menu.css';
import { walkAlong } from '../walk-along';
import { reportFailure } from './messages';
import { closeModal, openModal } from './modal';
import { View } from '../view';

export interface MenuItem {
  /** Text, or a template for markup. A function is asked at each opening. */
  label: string | object | ((options: MenuViewOptions) => unknown);
  callback?(): unknown;
}

interface MenuOptions {
  title?: string;
  /** Read at each opening, so that their owner may change them. */
  items: Iterable<MenuItem>;
  customClassName?: string;
}

/** `left` and `top`: pixels from the corner of the window. */
export interface MenuViewOptions extends MenuOptions {
  left: number;
  top: number;
}

const margin = 20;

/** A menu that opens on an element: at a right click, unless `bindEventName` names another event. */
export class Menu {
  private binding = new AbortController();
  private view?: MenuView;

  constructor(private readonly options: MenuOptions & { bindEventName?: string }) {}

  bindTo(el: Element) {
    el.addEventListener(this.options.bindEventName ?? 'contextmenu', event => this.open(event, el), { signal: this.binding.signal });
    return this;
  }

  unbind() {
    this.close();
    this.binding.abort();
    this.binding = new AbortController();
  }

  /** Opens it without a binding, from a template's own handler. */
  open(event: Event, el = event.currentTarget as Element) {
    event.preventDefault();
    event.stopPropagation(); // A row around the element may have a menu too.
    this.close();
    const view = (this.view = new MenuView({ ...this.options, ...placeOf(event, el) }));
    view.on('trigger:canceled', () => this.close()).on('trigger:clicked', (item: MenuItem) => this.choose(item).catch(reportFailure));
    openModal(view.render().dialog, () => this.close());
    view.attached();
  }

  /** Closed first: the focus is back in its place before the action moves it. */
  private async choose(item: MenuItem) {
    this.close();
    await item.callback?.();
  }

  private close() {
    if (this.view) closeModal(this.view.dialog);
    this.view?.destroy();
    this.view = undefined;
  }
}

/** The open menu, over the whole window. Raises "trigger:clicked" with an item, and "trigger:canceled". */
export class MenuView extends View<MenuViewOptions> {
  static override tag = 'dialog';
  static override className = 'veska-context-menu';

  constructor(options: MenuViewOptions) {
    super(options);
    this.el.className = [this.el.className, options.customClassName].filter(Boolean).join(' ');
    for (const name of ['click', 'contextmenu']) this.el.addEventListener(name, event => this.cancel(event));
  }

  get dialog() {
    return this.el as HTMLDialogElement;
  }

  override template() {
    const { title = '', items } = this.options;
    return html`<ul role="menu" data-title=${title} aria-label=${title} @keydown=${this.onKey}>${[...items].map(item => this.item(item))}</ul>`;
  }

  override onShow() {
    this.reposition();
  }

  /** Near an edge it opens to the other side of the pointer. */
  reposition() {
    const list = this.el.querySelector('ul')!;
    list.style.left = `${menuStart(this.options.left, list.offsetWidth, innerWidth)}px`;
    list.style.top = `${menuStart(this.options.top, list.offsetHeight, innerHeight)}px`;
  }

  private item(item: MenuItem) {
    const choose = (event: Event) => {
      event.stopPropagation();
      this.trigger('trigger:clicked', item);
    };
    const label = typeof item.label === 'function' ? item.label(this.options) : item.label;
    return html`<li role="none"><button type="button" role="menuitem" @click=${choose}>${label}</button></li>`;
  }

  private cancel(event: Event) {
    event.preventDefault();
    event.stopPropagation();
    this.trigger('trigger:canceled');
  }

  private onKey(event: KeyboardEvent) {
    if (event.key === 'Tab') this.cancel(event);
    else walkAlong(event);
  }
}

export const menuStart = (pointer: number, size: number, room: number) =>
  Math.max(0, pointer + size + margin >= room ? pointer - size : pointer);

/** At the pointer; under the element when a key has opened it. */
function placeOf(event: Event, el: Element) {
  if (event instanceof MouseEvent && (event.clientX || event.clientY)) return { left: event.clientX, top: event.clientY };
  const { left, bottom } = el.getBoundingClientRect();
  return { left, top: bottom };
}
