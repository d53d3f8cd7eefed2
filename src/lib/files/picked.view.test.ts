/*
 * Sends pictures through `readPicked` and its helpers, then loads the results again to measure
 * them, so it needs a browser that really decodes and draws images. The first cases cover scaling,
 * kept types and the change to JPEG; the next ones build camera notes byte by byte and check that
 * `withoutNotes` drops the place but keeps the side that is up. The last ones cover file records,
 * which take their picks through `setFromFile`, and drawings put inline.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Model } from '../../core/model';
import { configure } from '../config';
import { holdBack, pdfFile, pictureFile } from '../controls/files/testing/files';
import { dataUrlToBlob, loadFileData, loadImage, readPicked, resizeFileAndReturnBlob, thumbnailAddress, withoutNotes } from '.';
import { imgToSvg } from '../shell/helper/inline-svg';

// The configuration is shared by all tests, and `resizeImage` reads `isApp` at each call: left on,
// it would change the limits for the tests that follow.
afterEach(() => configure({ isApp: false }));

// The app's limits are 800 by 600, and only the longer side counts: 600 by 1000 becomes 600 * 600
// / 1000 = 360 wide, while 790 by 700 stays although 700 is over 600. For 4000 by 2 the height
// would be 0.4, and is held at 1.
test.each([
  [1200, 900, [800, 600]],
  [600, 1000, [360, 600]],
  [790, 700, [790, 700]],
  [4000, 2, [800, 1]],
])('in the app a picture of %i by %i is kept as %j', async (width, height, size) => {
  configure({ isApp: true });
  const { data, size: bytes } = await readPicked(await pictureFile('roof.jpg', width, height, 'image/jpeg'));
  const { naturalWidth, naturalHeight } = await loadImage(data);
  expect([naturalWidth, naturalHeight]).toEqual(size);
  expect(data).toMatch(/^data:image\/jpeg;/);
  expect(bytes).toBe(dataUrlToBlob(data).size);
});

/**
 * A canvas that cannot write a type gives a PNG instead. As this picture needs no scaling,
 * `resizeImage` then returns the source untouched. The SVG never gets that far: `dataOf` returns
 * it before anything is drawn, so its width of 9000 stays.
 */
const dot = atob('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7');
test.each([
  ['logo.svg', 'image/svg+xml', '<svg xmlns="http://www.w3.org/2000/svg" width="9000" height="10"/>'],
  ['dot.gif', 'image/gif', dot],
  ['dot.avif', 'image/avif', dot], // As a JPEG it would get a black ground.
])('%s is kept as it is', async (name, type, content) => {
  const file = new File([Uint8Array.from(content, character => character.charCodeAt(0))], name, { type });
  expect(await readPicked(file, { requireImage: true })).toMatchObject({ file: name, type, data: await loadFileData(file) });
});

test.each([{}, { requireImage: true, asItIs: true }])(
  'a picture that few browsers draw is turned into a JPEG, also with %j',
  async options => {
    // Only the label says HEIC; the bytes are a picture that the browser can load. The label alone
    // decides on the JPEG, and it overrules `asItIs`.
    const photo = new File([await pictureFile('', 40, 30)], 'roof.heic', { type: 'image/heic' });
    const { file, data } = await readPicked(photo, options);
    expect([file, data.slice(0, 15)]).toEqual(['roof.jpeg', 'data:image/jpeg']);
  },
);

// Neither option lets a JPEG reach the canvas, so what is missing from the result was taken out by
// `withoutNotes` alone.
test.each([{ takesAll: true }, { asItIs: true }])(
  'a photo that is kept with %j does not tell where it was taken, and stays upright',
  async options => {
    const photo = await pictureFile('', 40, 30, 'image/jpeg');
    const notes = 'MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0 33°52′S 151°12′E';
    // The size counts its own two bytes, the six of "Exif\0\0" and the notes. The notes are
    // measured as a Blob because "°" and "′" take several bytes each. The high byte is fixed at 0,
    // so the whole must stay below 256.
    const written = new Blob([Uint8Array.of(0xff, 0xe1, 0, 10 + new Blob([notes]).size - 2), 'Exif\0\0', notes]);
    const file = new File([photo.slice(0, 2), written, photo.slice(2)], 'home.jpg', { type: photo.type });

    const { data, size } = await readPicked(file, options);
    const { naturalWidth, naturalHeight } = await loadImage(data);
    // Width and height have changed places: the browser still finds the side that is up and turns
    // the picture.
    expect([naturalWidth, naturalHeight]).toEqual([30, 40]);
    expect(await dataUrlToBlob(data).text()).not.toContain('151°');
    expect(size).toBe(dataUrlToBlob(data).size);
  },
);

/** Marks that start with 0xFF, and a size of two bytes, which counts itself. */
const segment = (mark: number, content: string) => {
  const bytes = Uint8Array.from(content, character => character.charCodeAt(0));
  return [Uint8Array.of(0xff, mark, (bytes.length + 2) >> 8, (bytes.length + 2) & 255), bytes];
};

// In the first case the walk goes on by single bytes at 2 and 3, and meets the notes at 4. In the
// second the first list has no entries and the side stands in the next one, which `sideUpIn` does
// not follow.
test.each([
  ['filling before a mark', [Uint8Array.of(0xff, 0xff), ...segment(0xe1, 'Exif\0\0 33 S 151 E')]],
  [
    'a small picture that lies on its side',
    segment(0xe1, 'Exif\0\0MM\0*\0\0\0\x08\0\0\0\0\0\x0e\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0 33 S 151 E'),
  ],
])('a photo with %s is neither turned nor tells where it was taken', async (_, notes) => {
  const photo = await pictureFile('', 40, 30, 'image/jpeg');
  const sent = await withoutNotes(new Blob([photo.slice(0, 2), ...notes, photo.slice(2)]));
  // The blob joined above has no type, and `withoutNotes` passes that on, so the photo's type is
  // set again for the data URL.
  const { naturalWidth, naturalHeight } = await loadImage(await loadFileData(new Blob([sent], { type: photo.type })));
  expect([naturalWidth, naturalHeight, (await sent.text()).includes('151 E')]).toEqual([40, 30, false]);
});

test('a scaled file can be had as bytes of its own type', async () => {
  const small = await resizeFileAndReturnBlob(await pictureFile('a.png', 100, 50), 10, 10);
  const { width, height } = await createImageBitmap(small);
  expect([small.type, width, height]).toEqual(['image/png', 10, 5]);
});

test("a file record takes a camera's base64 text as a JPEG", async () => {
  // `base64ToBlob` wants the text without the prefix of the data URL.
  const base64 = (await loadFileData(await pictureFile('', 8, 8, 'image/jpeg'))).split(',')[1];
  const file = new Model.File();
  expect([await file.setFromFile(null), await file.setFromFile(base64)]).toEqual([false, true]);
  expect(file.attributes).toMatchObject({ id: 0, type: 'image/jpeg', name: expect.stringMatching(/^\d{5}\.jpeg$/) });
});

test('a file record drops an overtaken pick, and keeps nothing of a pick when a stored file is chosen', async () => {
  const image = new Model.Image();
  const updated = vi.fn();
  image.on('fileModel:fileModelUpdated', updated);
  const slow = await pictureFile('slow.png');
  const finish = holdBack(slow);
  const first = image.setFromFile(slow);
  await image.setFromFile(await pictureFile('quick.png'));
  finish();
  // The slow pick ends last, yet it reports false, leaves the quick one in place and sends no
  // second update.
  expect([await first, image.get('file'), updated.mock.calls.length]).toEqual([false, 'quick.png', 1]);

  await expect(image.setFromFile(pdfFile('a.pdf'), 'Logo', 'logo_id', true)).rejects.toThrow('File should be an image.');
  expect(image.get('file')).toBe('quick.png');

  image.setFromSelect(new Model.Image({ id: 5, file: 'roof #2.png', plugin_id: 12 }));
  // Unless it is encoded, the "#" would cut the address off at that point.
  expect([image.id, image.get('data'), thumbnailAddress(image)]).toEqual([5, null, '/site/img/12/thumb_roof%20%232.png']);
});

test('a drawing that is put inline keeps the attributes of its image, and none of its scripts', async () => {
  const holder = document.createElement('div');
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" onload="alert(1)"><script>alert(2)</script><circle r="4"/></svg>';
  holder.append(Object.assign(new Image(), { className: 'logo', src: `data:image/svg+xml,${encodeURIComponent(drawing)}` }));
  await imgToSvg(holder);
  expect(holder.querySelector('svg.logo circle')).not.toBeNull();
  // The word stands in both the `onload` attribute and the script, so this one check covers the
  // two.
  expect(holder.innerHTML).not.toContain('alert');
});
