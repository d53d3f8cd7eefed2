/*
 * Shows the slides in a modal dialog, side by side in a scrolling strip. The scroll position
 * decides which slide is current: swipes and the dots both only scroll, and the scroll event then
 * updates the dots. Each way out runs through the same exit, which announces itself before the
 * view fades and is destroyed.
 */
import { html, nothing } from 'lit-html';
import { authoredMarkup, View } from '../../views';
import './product-tour.css';

/** A few slides to swipe through at the first start. Raises "exit" at once, and goes when it has faded. */
export class ProductTourView extends View<{ slides: readonly string[] }> {
  static override tag = 'dialog';
  static override className = 'veska-product-tour-container';
  private current = 0;

  override template() {
    const { slides } = this.options;
    const isLast = (position: number) => position === slides.length - 1;
    return html`
      <button type="button" class="veska-product-tour-skip" @click=${this.exitTour}>skip tour</button>
      <div class="veska-product-tour" tabindex="0" autofocus @scroll=${this.followSwipe}>${slides.map(
        (slide, position) => html`
        <section aria-label="${position + 1} of ${slides.length}">
          ${authoredMarkup(slide)}
          ${isLast(position) ? html`<button type="button" class="button" @click=${this.exitTour}>Let's Get Started</button>` : nothing}
        </section>`,
      )}
      </div>
      <ol class="veska-product-tour-indicators">${slides.map(
        (_, position) => html`
        <li class=${position === this.current ? 'current' : nothing}>
          <button type="button" aria-label="Slide ${position + 1}" @click=${() => this.turnTo(position)}></button>
        </li>`,
      )}
      </ol>`;
  }

  override onShow() {
    this.el.ariaLabel = 'Tour';
    // A modal dialog can also be closed with Escape, which must end the tour like its buttons do.
    this.el.addEventListener('close', () => this.exitTour());
    (this.el as HTMLDialogElement).showModal(); // Its tag says so.
  }

  private followSwipe({ currentTarget }: Event) {
    const { scrollLeft, clientWidth } = currentTarget as HTMLElement;
    // With a width of 400 and 620 scrolled, 1.55 slides have passed: the third dot (position 2) is
    // current, while the style sheet gets the exact 1.55.
    this.current = Math.round(scrollLeft / clientWidth);
    this.el.style.setProperty('--slides-passed', String(scrollLeft / clientWidth));
    this.redraw();
  }

  private turnTo(position: number) {
    this.el.querySelectorAll('.veska-product-tour > section')[position]?.scrollIntoView();
  }

  private async exitTour() {
    this.trigger('exit');
    this.el.classList.add('leaving');
    // Read after the class is set, so that animations it starts are included. A cancelled one
    // rejects, which allSettled tolerates, so the view still goes.
    await Promise.allSettled(this.el.getAnimations().map(({ finished }) => finished));
    this.destroy();
  }
}
