/*
 * Shows the report of an event with its photos, and offers the photo grid and the list of
 * addresses to other modules. The view draws at once with what the event holds, fetches the photos
 * only if a picture is lacking, and then redraws. Photos without an address drop out before the
 * grid numbers them.
 */
import { html, nothing } from 'lit-html';
import { listOf, type RecordOf } from '../../../lib/data';
import { getLogger } from '../../../lib/log';
import { loadSlides, View } from '../../../lib/views';
import type { Event } from '../../records';
import { pictureOf } from '../../views/marks';
import './shared-event.css';

type Photo = RecordOf<'Corvanta.EventSharePostImage'>;

/** The report of an event that has taken place, as residents see it. `photos` stand in for the event's own. */
export class CorvantaMainEventsTileShareSidePanelView extends View<{ model: Event; photos?: readonly Photo[] }> {
  static override tag = 'article';
  static override className = 'card shared-event';

  /** Where the event came with its photos, but these without their pictures. */
  private fetched?: readonly Photo[];

  override onShow() {
    if (this.options.photos || !lacksPictures(this.model)) return;
    // Not awaited: the report stands meanwhile, and stays as it is if the request fails.
    fetchPhotos(this.model).then(
      photos => {
        // Kept on the view and not in the event, so that new data for the event does not undo it.
        this.fetched = photos;
        this.redraw();
      },
      problem => getLogger('VESKA.Corvanta').debug('The shared photos did not come', problem),
    );
  }

  override template() {
    // Given photos win over fetched ones. If both are undefined, the default of photoAddresses
    // takes the event's own.
    const { model: event, photos = this.fetched } = this.options;
    return html`
      <h2>${event.get('name')}</h2>
      ${photoGrid(photoAddresses(event, photos), { opens: true })}
      <p>${event.get('post_summary')}</p>`;
  }
}

/**
 * One photo that names an image without bringing it is enough; a photo with no image at all does
 * not count.
 */
const lacksPictures = (event: Event) => !!event.related('has_images')?.models.some(photo => photo.get('image') && !photo.related('image'));

async function fetchPhotos({ id: event_id }: Event) {
  const photos = listOf('Corvanta.EventSharePostImage');
  return oldestFirst((await photos.fetch({ where: { event_id }, expand: ['image'] }, { suppressSpinner: true })).models);
}

/** The oldest first. */
export function photoAddresses(event: Event, photos = oldestFirst(event.related('has_images')?.models ?? [])) {
  return photos.flatMap(photo => pictureOf(photo.related('image')) ?? []);
}

/**
 * A photo without a creation date sorts first, and the given array keeps its order.
 */
const oldestFirst = (photos: readonly Photo[]): readonly Photo[] =>
  photos.toSorted((one, other) => (one.get('created') ?? '').localeCompare(other.get('created') ?? ''));

/** With `opens`, a press shows the photo large. */
export function photoGrid(addresses: readonly string[], { opens = false } = {}) {
  const enlarge = async (start: number) => {
    const { lightboxSlide } = await loadSlides();
    lightboxSlide(
      addresses.map(href => ({ href })),
      { photo: true, start, title: 'Photos' },
    );
  };
  // The position serves both the label and the lightbox: "Photo 3" opens at start 2.
  const photos = addresses.map((address, position) => {
    const photo = html`<img src=${address} loading="lazy" alt="Photo ${position + 1}">`;
    return opens ? html`<button type="button" @click=${() => enlarge(position)}>${photo}</button>` : html`<span>${photo}</span>`;
  });
  return photos.length ? html`<div class="event-photos">${photos}</div>` : nothing;
}
