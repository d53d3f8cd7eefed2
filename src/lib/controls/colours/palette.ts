/*
 * Offers ten fixed colours as buttons, alone or in a panel under an input. In the panel the input
 * keeps the focus, and `active` marks the colour that the arrow keys have reached and Enter will
 * pick. A pick closes the panel before the colour goes to the owner.
 */
import { html, nothing } from 'lit-html';
import { DropDown } from '../choices/drop-down';

/**
 * Keep the hex letters in upper case: `aria-pressed` compares them with the chosen text in upper
 * case.
 */
const colours = Object.entries({
  Red: '#E31837',
  Orange: '#E64626',
  Yellow: '#FDCC00',
  Green: '#17866A',
  'Sky blue': '#029DDD',
  Blue: '#0F4BEB',
  Navy: '#094183',
  Purple: '#55077D',
  Grey: '#6C6C6C',
  Black: '#1F1D2E',
});
const columns = 5;

interface Swatches {
  chosen: string;
  pick(colour: string): void;
  isLocked?: boolean;
  /** Under an input, the input keeps the focus and the arrow keys move this mark. */
  under?: { id: string; active: number };
}

export function swatches({ chosen, pick, isLocked, under }: Swatches) {
  return colours.map(
    ([name, colour], position) => html`
    <button type="button" class=${position === under?.active ? 'pen active' : 'pen'} style="--pen: ${colour}" aria-label=${name}
      id=${under ? `${under.id}-${position}` : nothing} tabindex=${under ? -1 : 0} aria-pressed=${colour === chosen.toUpperCase()}
      ?disabled=${isLocked} @click=${() => pick(colour)}></button>`,
  );
}

export class Palette extends DropDown<{ pick(colour: string): void }> {
  static override className = 'palette';

  /**
   * -1 means no mark: Enter and the arrows other than Down are then not handled here.
   */
  private active = -1;

  override open() {
    this.active = -1;
    super.open();
  }

  protected content() {
    const under = { id: this.el.id, active: this.active };
    return swatches({ chosen: this.input?.value ?? '', pick: colour => this.pick(colour), under });
  }

  protected onFocus() {
    if (!this.input?.readOnly) this.open();
  }
  protected onInput() {
    this.open();
  }

  protected onKey({ key }: KeyboardEvent) {
    const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[key];
    const hasKeys = this.isOpen && this.active >= 0;
    if (hasKeys && key === 'Enter') this.pick(colours[this.active]![1]);
    else if (hasKeys && step) this.moveTo(this.active + step);
    else if (key === 'ArrowDown' && !this.input?.readOnly) this.moveTo(0);
    else return false;
    return true;
  }

  private moveTo(position: number) {
    // A step off either end leaves the mark alone: Down from 7 would give 12, which is no index.
    if (position in colours) this.active = position;
    // The inherited `open` is called because this class's own would reset the mark to -1.
    super.open();
  }

  private pick(colour: string) {
    this.close();
    this.options.pick(colour);
  }
}
