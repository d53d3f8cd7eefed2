import type { AnyRecord } from '../../data';
import { View } from '../view';

let made = 0;

/**
 * One record in a table or list. Its buttons are named after it, "Deactivate Mia Reed", for those who go from button to button
 * and hear nothing else of the row. Where such records have no name, the view labels its element.
 */
export class RowView<Options extends { model: AnyRecord }> extends View<Options> {
  override render() {
    super.render();
    this.nameButtons();
    return this;
  }

  private nameButtons() {
    const { model, el } = this as { model: AnyRecord; el: HTMLElement };
    const name = model.entity.display ? model.displayText : el.ariaLabel;
    if (!name) return;
    for (const button of el.querySelectorAll('button, a.button, a.round')) {
      if (button.closest('li, tr, section, [data-control]') !== el || (button.ariaLabel ?? button.textContent!).includes(name)) continue;
      el.ariaLabel = name;
      el.id ||= `row${++made}`;
      button.id ||= `button${++made}`;
      button.setAttribute('aria-labelledby', `${button.id} ${el.id}`);
    }
  }
}
