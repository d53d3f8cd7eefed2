import { View } from '../../../lib/views';

/** Says above an entry whose it is. It lies in the top layer, where the edge of the calendar cannot cut it off. */
export class EntryTip extends View {
  static override className = 'entry-tip';

  private text = '';

  override template() {
    return this.text;
  }

  override onShow() {
    Object.assign(this.el, { popover: 'manual', role: 'tooltip' });
    // An entry that is dragged, paged or scrolled away is never left by the pointer.
    for (const name of ['pointerdown', 'wheel', 'keydown']) window.addEventListener(name, () => this.hide(), { signal: this.signal });
  }

  attachTo(entry: HTMLElement, text: string) {
    Object.assign(entry, { title: text, ariaHasPopup: 'true' }).dataset.tooltip = text;
    if (text) entry.ariaDescription += `, ${text}`; // After the day. A title would not be read beside it.
    entry.addEventListener('pointerenter', () => {
      entry.title = ''; // Or the browser would say the same beside it.
      this.show(entry, text);
    });
    entry.addEventListener('pointerleave', () => {
      entry.title = text;
      this.hide();
    });
    entry.addEventListener('focus', () => entry.matches(':focus-visible') && this.show(entry, text));
    entry.addEventListener('blur', () => this.hide());
  }

  private show(entry: HTMLElement, text: string) {
    if (!text) return;
    this.text = text;
    this.render().el.togglePopover(true);
    const { left, top, width } = entry.getBoundingClientRect();
    const own = this.el.offsetWidth;
    this.el.style.left = `${Math.max(0, Math.min(left + (width - own) / 2, innerWidth - own))}px`;
    this.el.style.top = `${top}px`;
  }

  private hide() {
    this.el.togglePopover(false);
  }
}
