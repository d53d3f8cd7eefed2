/*
 * Shows controls for pictures, stored files and versioned documents in their various states. An
 * example calls a small helper, which drafts a record from the given values, binds a control to
 * one of its fields by name and hands over the choices. Chosen objects sit under the field name
 * with a leading underscore, as with _cover for cover. The stored pictures and files are made anew
 * by functions, while the list of forms is one constant shared by the version examples.
 */
import '../../entities';
import {
  ComboBoxVersion,
  FileMultipleFieldUpload,
  FileSingleField,
  FileSingleFieldCompact,
  FileVersionedField,
  ImageCollectionField,
  ImageSingleField,
  type Control,
} from '../../lib/controls';
import { draft, listOf } from '../../lib/data';
import { file, image, many, number } from '../../lib/entity';
import { group } from '../example';
import { posters } from '../posters';

/**
 * Returns new objects at each call, so the chosen picture and the entry with the same id among the
 * options are equal in content but not the same object. Code that compares them has to go by id.
 */
const storedImages = () => [
  { id: 1, file: 'swim.png', name: 'swim.png', alt: 'Sunrise swim', url: posters.swim },
  { id: 2, file: 'plants.png', name: 'plants.png', alt: 'Plants on the roof', url: posters.plants },
  { id: 3, file: 'trivia.png', name: 'trivia.png', alt: 'Trivia poster', url: posters.trivia },
];
const storedFiles = () => [
  { id: 12, file: 'lease-2027.pdf', name: 'lease-2027.pdf', type: 'application/pdf', plugin_id: 3 },
  { id: 15, file: 'kitchen.jpg', name: 'kitchen.jpg', type: 'image/jpeg', url: posters.plants },
  { id: 16, file: 'inventory.xlsx', name: 'Inventory of the <b>third</b> floor, with all that was broken.xlsx' },
];

/**
 * Drafts a record that declares the fields used by all the helpers below. The name given to a
 * control has to be a key here, and a chosen object goes into values under that key with an
 * underscore in front.
 */
const notice = (values = {}) =>
  draft(
    'Notice',
    {
      fields: {
        cover: image({ label: 'Feature Image' }),
        lease: file({ label: 'Lease' }),
        attachments: many('Core.File', { attached: true, label: 'File Upload' }),
        pictures: many('Core.Image', { attached: true, label: 'Pictures' }),
        form: number(),
        form_version: number(),
      },
    },
    values,
  );

/**
 * Puts the field into its refused state straight away, without a submit, and returns the same
 * object so the call can stand as an example's result. The type parameter keeps the concrete
 * control type instead of narrowing it to showRefusal.
 */
function refused<Field extends Pick<Control, 'showRefusal'>>(field: Field, message: string) {
  field.showRefusal(message);
  return field;
}

/**
 * The options are spread last, so an example can add settings or replace the model, the name or
 * the choices set here.
 */
const cover = (values: object, options = {}) =>
  new ImageSingleField({ model: notice(values), name: 'cover', options: storedImages(), ...options });

export const images = group({
  title: 'Pictures',
  note: 'ImageSingleField',
  examples: {
    empty: () => cover({}, { notes: 'The recommended image size is 300x300px' }),
    filled: () => cover({ _cover: storedImages()[0] }),
    refused: () => refused(cover({}, { required: true, selectField: false }), 'Feature Image is required'),
    'read-only': () => cover({ _cover: storedImages()[1] }, { readonly: true }),
    // The picture has id 9, which is not among the stored ones, and its data URL carries no image
    // bytes, so the browser has nothing to draw.
    unavailable: () => cover({ _cover: { id: 9, file: 'gone.png', url: 'data:image/png;base64,' } }, { selectField: false }),
    'without preview': () => cover({}, { showPreview: false, selectField: false }),
  },
});

const lease = (values: object, options = {}) =>
  new FileSingleField({ model: notice(values), name: 'lease', options: storedFiles(), ...options });

/**
 * The ids of versions differ from their version numbers: in the first form, id 11 is version 3.
 * That form ends with an unpublished version 4 above a published version 3, and the second form
 * has no published version at all, which covers both cases of looking for the latest.
 */
const forms = [
  {
    id: 1,
    name: 'Room inspection',
    _versions: [
      { id: 10, version: 1, published: 1, url: '/site/files/inspection-1.pdf' },
      { id: 11, version: 3, published: 1, url: '/site/files/inspection-3.pdf' },
      { id: 12, version: 4, published: 0, url: '/site/files/inspection-4.pdf' },
    ],
  },
  { id: 2, name: 'Key return', _versions: [{ id: 20, version: 1, published: 0, url: '/site/files/keys-1.pdf' }] },
];
/**
 * The control is named after form alone; the chosen version travels in the same record as
 * form_version. The values form 1 and form_version 11 therefore name the Room inspection entry and
 * its version by id, not by version number.
 */
const version = (values: object) => new ComboBoxVersion({ model: notice(values), name: 'form', options: forms, empty: 'Select a Form' });

export const files = group({
  title: 'Files',
  note: 'FileSingleField, FileMultipleFieldUpload and their relatives',
  examples: {
    empty: () => lease({}),
    'read-only': () => lease({ _lease: storedFiles()[0] }, { readonly: true }),
    several: () => new FileMultipleFieldUpload({ model: notice({ _attachments: storedFiles() }), name: 'attachments' }),
    compact: () => new FileSingleFieldCompact({ model: notice({ _lease: storedFiles()[0] }), name: 'lease', postfix: 'pdf' }),
    'new version': () => new FileVersionedField({ model: notice({ _lease: storedFiles()[0] }), name: 'lease' }),
    'latest version': () => version({}),
    'version chosen': () => version({ form: 1, form_version: 11 }),
  },
});

export const imageCollection = group({
  title: 'A collection of pictures',
  note: 'ImageCollectionField',
  examples: {
    // Splits the stored pictures: ids 1 and 2 are in the collection, and id 3 is left as
    // available. Number(!position) gives 1 at position 0 and 0 at position 1, so exactly one
    // picture is marked as default.
    filled: () =>
      new ImageCollectionField({
        model: notice({
          _pictures: storedImages()
            .slice(0, 2)
            .map((picture, position) => ({ ...picture, _default: Number(!position) })),
        }),
        name: 'pictures',
        availableImages: listOf('Core.Image', storedImages().slice(2)),
        uploadUrl: '/admin/core/coreimage/upload',
      }),
  },
});
