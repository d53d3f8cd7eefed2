/*
 * Shows addresses or a copied element in the one lightbox, as a single slide or a series to leaf
 * through. Both entry points build a view of slides and hand it to the region, which refuses it
 * while another is open. Buttons and arrow keys change a running position, and drawing maps that
 * to a slide.
 */
import previous from '@tabler/icons/outline/chevron-left.svg?raw';
import next from '@tabler/icons/outline/chevron-right.svg?raw';
import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { vent } from '../../data';
import { safeAddress } from '../address';
import { icon } from '../icon';
import { LightboxRegion, type LightboxSettings } from './lightbox';
import { View } from '../view';
import { unwrapped, type Wrapped } from '../wrapped';

declare module '../../data/bus' {
  interface BusEvents {
    'trigger:coreLightboxClose': [];
  }
}

export interface Slide {
  href?: string;
  title?: string;
}

interface SlideSettings extends LightboxSettings {
  /** The addresses are pictures, whatever their names end in. */
  photo?: boolean;
  /** The position of the first slide to show. */
  start?: number;
}

/** The lightbox for what is no view: another page, a picture, or a copy of an element. */
export const lightbox = {
  show(target: string | Wrapped, settings: SlideSettings = {}) {
    // Runs the caller's cleanup before the event goes out. A view that was refused leads to
    // neither, since the region calls this only when it closes.
    const onCleanup = () => {
      settings.onCleanup?.();
      vent.trigger('trigger:coreLightboxClose');
    };
    // The copy leaves the original in the page, but has no listeners added by script. Without an
    // element an empty text stands in.
    const slides = [typeof target === 'string' ? { href: target } : (unwrapped(target)?.cloneNode(true) ?? new Text())];
    LightboxRegion.show(new Slides({ slides, photo: settings.photo }), { ...settings, onCleanup });
  },

  close: () => LightboxRegion.close(),
};

/** A slide show over addresses, or over the links of a page. */
export function lightboxSlide(given: Iterable<Slide> | ArrayLike<Slide>, settings: SlideSettings = {}) {
  // Links become plain objects here: as nodes they would be drawn themselves, and so be taken out
  // of their page. Null counts as an empty list and throws below.
  const slides = Array.from(given ?? [], ({ href, title }) => ({ href, title }));
  if (!slides.length) throw new Error('Invalid slides');
  if (slides.some(slide => !slide.href)) throw new Error('A slide must have a href property');
  LightboxRegion.show(new Slides({ slides, photo: settings.photo, start: settings.start }), settings);
}

class Slides extends View<{ slides: readonly (Slide | Node)[]; photo?: boolean; start?: number }> {
  static override className = 'veska-slides';

  private position = 0;

  override onShow() {
    // Any other key turns by 0, which draws the same slide again.
    this.el.closest('dialog')?.addEventListener('keydown', ({ key }) => this.turn({ ArrowLeft: -1, ArrowRight: 1 }[key] ?? 0));
  }

  override template() {
    const { slides, start = 0 } = this.options;
    // A remainder keeps its sign, hence the second step: of 3 slides, -1 gives -1, then 2, the
    // last one.
    const position = (((start + this.position) % slides.length) + slides.length) % slides.length;
    const slide = slides[position]!;
    if (slide instanceof Node) return slide;
    // Keyed by slide, so another slide gets a new element, while drawing the same one again keeps
    // its picture or page.
    return html`
      ${keyed(slide, this.content(slide))}
      ${
        slides.length > 1
          ? html`
        <footer>
          <button type="button" class="round" aria-label="Previous" @click=${() => this.turn(-1)}>${icon(previous)}</button>
          <p aria-live="polite"><b>${slide.title}</b> <span class="quiet">${position + 1} of ${slides.length}</span></p>
          <button type="button" class="round" aria-label="Next" @click=${() => this.turn(1)}>${icon(next)}</button>
        </footer>`
          : nothing
      }`;
  }

  private content({ href = '', title = '' }: Slide) {
    const isPicture = this.options.photo || /^data:image\/|\.(avif|gif|jpe?g|png|svg|webp)([?#]|$)/i.test(href);
    return isPicture ? html`<img src=${href} alt=${title}>` : html`<iframe src=${safeAddress(href)} title=${title || 'Page'}></iframe>`;
  }

  private turn(by: number) {
    this.position += by;
    this.render();
  }
}
