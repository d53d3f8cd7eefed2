/*
 * Shows views that belong to the product: embedded pictures and galleries, a date and time picker,
 * and texts taken from a record. Pictures are records whose data is an imported drawing, so no
 * upload is needed. They reach the views through underscored keys, while attributeName gives the
 * name without the underscore.
 */
import { corporateNotificationsView } from '../../corvanta/tiles/corp-portal/fixed-pages';
import { DateTimePicker, EmbeddedImage, EmbeddedImageGallery, SimpleTextView } from '../../corvanta/views';
import drawing from '../../corvanta/views/pictures/default-profile.svg';
import { listOf, recordOf } from '../../lib/data';
import { group } from '../example';

const image = () => recordOf('Core.Image', { name: 'Portrait', data: drawing });
/**
 * Starts with two entries that each hold their own picture and appends whatever else is passed.
 * The call with a blank entry yields three, the last without an _image.
 */
const photos = (...more: object[]) => listOf('Corvanta.EventSharePostImage', [{ _image: image() }, { _image: image() }, ...more]);

export const featureImages = group({
  title: 'Pictures of events and posts',
  note: 'EmbeddedImage, EmbeddedImageGallery',
  examples: {
    empty: () => new EmbeddedImage({ model: recordOf('Corvanta.Post'), attributeName: 'feature_image' }),
    // The picture is stored as _feature_image, but the view is told feature_image; the two have to
    // agree apart from the underscore.
    chosen: () => new EmbeddedImage({ model: recordOf('Corvanta.Post', { _feature_image: image() }), attributeName: 'feature_image' }),
    gallery: () => new EmbeddedImageGallery({ collection: photos({ blank: true }), attributeName: 'image' }),
    'gallery, read only': () => new EmbeddedImageGallery({ collection: photos(), attributeName: 'image', readonly: true }),
  },
});

export const eventTimes = group({
  title: 'Times of events and posts',
  note: 'DateTimePicker of the product',
  examples: {
    // This picker takes the field name as dateAttribute and its label as labelName, unlike the
    // picker of the library, which is bound by name.
    start: () => new DateTimePicker({ model: recordOf('Corvanta.Event'), dateAttribute: 'start', labelName: 'Start' }),
  },
});

/**
 * The portal example passes the imported function itself, so it runs when the example is called,
 * not when this module loads.
 */
export const fixedTexts = group({
  title: 'Texts',
  note: 'SimpleTextView, corporateNotificationsView',
  examples: {
    'of a record': () =>
      new SimpleTextView({ model: recordOf('Corvanta.Post', { title: 'Futsal, everybody welcome' }), attrName: 'title' }),
    "posts of a manager's portal": corporateNotificationsView,
  },
});
