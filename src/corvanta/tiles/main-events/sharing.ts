import { listOf, recordOf, type AnyRecord, type RecordOf } from '../../../lib/data';
import { isOn, type Id } from '../../../lib/entity';
import { getLogger } from '../../../lib/log';
import { imageResize } from '../../posts/image-resize';
import { sortByCreated, type Event } from '../../records';
import { saveEvent } from './saving';

export type Photo = RecordOf<'Corvanta.EventSharePostImage'>;

const log = getLogger('VESKA.Corvanta');

/** In bytes. A phone loads all the photos of a report, and shows one at most as large as its screen. */
const largestPhoto = 300_000;

const placeNames = [
  ['shared_on_facebook', 'Corporate Facebook page'],
  ['shared_on_website', 'Pelbrook Website Newsfeed'],
  ['shared_on_mobile_app', 'student mobile app.'],
] as const;

const tickedPlaces = (event: Event) => placeNames.filter(([flag]) => isOn(event.get(flag))).map(([, name]) => name);

export const placesText = (event: Event) => `You are about to share this event in the following places: ${tickedPlaces(event).join(', ')}`;

export const sharedText = (event: Event) =>
  tickedPlaces(event).length
    ? 'The event has been shared.'
    : 'The summary and photos have been saved. No place was ticked, so neither the app nor the website shows them.';

/** The report of one event while it is being written. */
export class Sharing {
  /** The working copy, with the summary and the places. */
  readonly draft: Event;
  /** Ends with one blank slot for the next picture. */
  readonly photos = listOf('Corvanta.EventSharePostImage');
  private readonly removed = new Set<Id>();

  constructor(private readonly event: Event) {
    this.draft = event.copy();
    this.show(event.related('has_images')?.models ?? []);
  }

  get chosen() {
    return this.photos.models.filter(photo => !isSlot(photo));
  }

  add(photo: Photo) {
    log.trace('Image added');
    if (!isSlot(photo)) return;
    (photo as AnyRecord).set({ blank: false });
    this.photos.add(slot());
  }

  remove(photo: Photo) {
    log.trace('Image removed');
    if (photo.id) this.removed.add(photo.id);
    this.photos.remove(photo);
  }

  /** The photos first, so that nothing is posted without them. Those that were removed leave with the save of the event. */
  async publish() {
    log.trace('Before publishing event share post images');
    const photos = await logged(this.savePhotos(), 'Event share post images saved.', 'Event share post images failed to save.');
    this.show(photos);
    this.draft.set({ _has_images: listOf('Corvanta.EventSharePostImage', photos) });
    // One that was entered afterwards is still a draft, which nobody would see in any of these places.
    if (tickedPlaces(this.draft).length) this.draft.set({ is_published: 1 });
    log.debug('Removed event share post images.');
    await logged(saveEvent(this.draft, { params: { is_posting: 'true' } }), 'Event synced successfully.', 'Event cannot be synced.');
    this.event.take(this.draft);
    log.trace('After publishing event share post images');
  }

  private async savePhotos() {
    const event_id = this.event.id;
    for (const photo of this.chosen) {
      const image = photo.related('image');
      if (image) await imageResize(image, largestPhoto);
    }
    await listOf(
      'Corvanta.EventSharePostImage',
      this.chosen.map(photo => photo.set({ event_id })),
    ).save();
    const stored = await listOf('Corvanta.EventSharePostImage').fetch({ where: { event_id }, expand: ['image'] });
    return stored.models.filter(photo => !this.removed.has(photo.id!));
  }

  private show(photos: readonly Photo[]) {
    sortByCreated(this.photos.reset([...photos.map(photo => photo.copy()), slot()]));
  }
}

const slot = () => (recordOf('Corvanta.EventSharePostImage') as AnyRecord).set({ blank: true });
const isSlot = (photo: AnyRecord) => photo.get('blank') === true;

async function logged<Result>(step: Promise<Result>, done: string, failed: string) {
  try {
    const result = await step;
    log.debug(done);
    return result;
  } catch (problem) {
    log.error(failed, problem);
    throw problem;
  }
}
