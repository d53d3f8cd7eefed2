/*
 * Drives the file and image fields as a person does, in a real browser page, and checks what their
 * records would then send. A test draws a gallery example with `show`, picks files through the
 * input or `field.pick`, and waits with `settle` or a poll, since files are read asynchronously.
 * The result is mostly read from the record's JSON, where a relation has its id under its name and
 * the new content under the same name with an underscore. Settings and the device object are
 * shared by the tests, so they are put back after each one.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../core/model';
import { files, images } from '../../../gallery/examples/files';
import { show } from '../../../gallery/testing';
import { camera } from '../../../platform/camera';
import { device } from '../../../platform/device';
import { appSettings } from '../../config';
import { connect, recordOf, type AnyRecord, type RecordOf } from '../../data';
import { FileMultipleFieldUpload, FileSingleField, Form, ImageSingleField } from '..';
import { holdBack, pdfFile, pickIn, pictureFile } from './testing/files';

/**
 * Read while the module loads, before a test lowers the limit.
 */
const usualLimit = appSettings.maxUpload;
afterEach(() => {
  appSettings.maxUpload = usualLimit;
  // A test assigns this function directly instead of spying on it, so restoring the mocks would
  // leave it in place.
  delete device.openFile;
  vi.restoreAllMocks();
});

/**
 * Builds the JSON anew at each call, so call it again after a change. The field must have a
 * record.
 */
const sent = ({ record }: { record?: AnyRecord }) => record!.toJSON();

/**
 * Waits for the dialog, checks its text and closes it, so that the test can go on with the field
 * beneath.
 */
async function readAlert(text: string) {
  await expect.element(page.getByRole('dialog')).toHaveTextContent(text);
  await page.getByRole('button', { name: 'OK', exact: true }).click();
}

describe('an image field', () => {
  test('sends a picked image inside its record, and leaves the stored one as it was', async () => {
    const field = show(images.examples.filled);
    // Kept before the upload, because afterwards the field's value is another record.
    const stored = field.value!;
    const heard = vi.fn();
    field.on('trigger:updatePreviewUpload', heard);
    const input = page.getByLabelText('Feature Image', { exact: true });
    // The input names what the field has through empty `File` objects, so a stored image can be
    // read here without having been picked.
    const announced = () => [...(input.element() as HTMLInputElement).files!].map(({ name }) => name);
    expect(announced()).toEqual(['swim.png']);
    // The name contains markup on purpose: it has to reach the record unchanged and be shown as
    // text.
    await userEvent.upload(input, await pictureFile('<b>roof</b>.png'));
    await field.settle();
    expect(announced()).toEqual(['<b>roof</b>.png']);

    // A new image has no id yet, so the relation holds 0 and the content travels in `_cover`.
    expect(sent(field)).toMatchObject({ cover: 0, _cover: { id: 0, file: '<b>roof</b>.png', type: 'image/png' } });
    expect(field.el.querySelector('img')!.src).toBe(sent(field)._cover.data);
    // A `b` element would mean that the file name had been parsed as HTML.
    expect(field.el.querySelector('a, b')).toBeNull();
    expect(heard).toHaveBeenCalledExactlyOnceWith(field.value);
    expect(stored.attributes).toMatchObject({ id: 1, file: 'swim.png' });
  });

  test('shows what a screen puts into the held record, and sends it as a new image', async () => {
    const field = show(images.examples.filled);
    // Changes the held record itself, without going through the field's input or `pick`. The field
    // has to notice this and turn it into a new image with id 0, not send new content under the
    // stored id.
    await (field.value as RecordOf<'Core.Image'>).setFromFile(await pictureFile('roof.png'));
    await expect.poll(() => sent(field)).toMatchObject({ cover: 0, _cover: { id: 0, file: 'roof.png' } });
    expect(field.el.querySelector('img')!.src).toBe(sent(field)._cover.data);
    expect(field.el.querySelector<HTMLInputElement>('[type=file]')!.files![0]!.name).toBe('roof.png');
  });

  test.each([
    ['too large', () => pictureFile('huge.png', 2000, 2000), 'File is too big! Please make sure your file is smaller than: 0.005Mb'],
    ['no image', () => pdfFile('lease.pdf'), 'Unaccepted file type! File should be an image.'],
    ['empty', () => new File([], 'empty.png', { type: 'image/png' }), 'This file is empty.'],
    ['damaged', () => new File(['not a picture'], 'broken.png', { type: 'image/png' }), 'Please choose another one, a JPEG or PNG.'],
  ])('keeps its image and says why when a file is %s', async (_, make, text) => {
    // The limit counts bytes: 5000 / 1,000,000 gives the 0.005Mb of the first message. The empty
    // and the damaged file are small and typed as PNG, so neither size nor type is what refuses
    // them.
    appSettings.maxUpload = 5000;
    const field = show(images.examples.filled);
    pickIn(field, await make());
    await readAlert(text);
    expect(sent(field).cover).toBe(1);
    // A refused file must also end the busy state of the upload bar.
    expect(field.el.querySelector('[aria-busy=true]')).toBeNull();
  });

  test('is not changed by a chooser that was left', async () => {
    const field = show(images.examples.filled);
    // Without files this is a change event with an empty selection, which the input's handler
    // drops before it calls `take`.
    pickIn(field);
    await field.settle();
    expect(sent(field).cover).toBe(1);
  });

  test('keeps the second of two picks, although the first finishes last', async () => {
    const field = show(images.examples.empty);
    const [first, second] = [await pictureFile('first.png'), await pictureFile('second.png')];
    // Reading this file does not finish until the returned function is called, which fixes the
    // order of the two reads.
    const finishFirst = holdBack(first);
    pickIn(field, first);
    pickIn(field, second);
    // The second pick must have arrived before the first is released, or the test would not show
    // that a late result is ignored.
    await expect.poll(() => sent(field)._cover?.file).toBe('second.png');
    finishFirst();
    // Lets the late read end. Without this wait the last check could pass before the first file
    // had a chance to replace the second.
    await field.settle();
    expect(sent(field)._cover.file).toBe('second.png');
  });

  test('takes a stored image by keyboard, and sends nothing of an earlier pick under its id', async () => {
    const field = show(images.examples.empty);
    // Leaves a new image under `_cover`, which choosing a stored one has to clear.
    await field.pick(await pictureFile('first.png'));
    await page.getByLabelText('Select an Image').fill('pla');
    // The search answers later, so the keys are pressed only once the list shows the one match.
    await expect
      .poll(() =>
        page
          .getByRole('option')
          .elements()
          .map(row => row.textContent),
      )
      .toEqual([expect.stringContaining('Plants')]);
    await userEvent.keyboard('{ArrowDown}{Enter}');
    await expect.poll(() => sent(field).cover).toBe(2);
    // A leftover `_cover` would send the content of first.png together with id 2.
    expect(sent(field)).not.toHaveProperty('_cover');
    expect(field.el.querySelector('.embedded-image img')).toHaveAttribute('src', field.value!.get('url'));
  });

  test('removes its image, also against a pick that is still being read', async () => {
    const field = show(images.examples.filled);
    const slow = await pictureFile('slow.png');
    const finish = holdBack(slow);
    pickIn(field, slow);
    await page.getByRole('button', { name: 'Remove' }).click();
    // The read ends after the removal, and its result must not bring an image back.
    finish();
    await field.settle();
    expect(sent(field).cover).toBeNull();
    expect(document.activeElement).toHaveAttribute('type', 'file');
  });

  test('offers nothing to press while it is read-only', () => {
    expect(show(images.examples['read-only']).el.querySelector('input, button')).toBeNull();
  });

  test('asks a phone for a photo instead of opening the chooser', async () => {
    // A plain `Blob` has no name, so the field has to make one up: five digits and the extension,
    // as checked below.
    const photo = new Blob([await pictureFile('', 40, 30, 'image/jpeg')], { type: 'image/jpeg' });
    vi.spyOn(camera, 'isAvailable').mockReturnValue(true);
    // The first call answers as a closed sheet does, each later one with the photo library.
    vi.spyOn(camera, 'chooseSource').mockResolvedValueOnce(undefined).mockResolvedValue('library');
    const getPicture = vi.spyOn(camera, 'getPicture').mockResolvedValue(photo);
    const field = show(images.examples.filled);
    // `dispatchEvent` returns false when a handler has called `preventDefault`, which is how the
    // test sees that the browser's chooser stays shut. That works only for a cancelable event.
    const tap = () => field.el.querySelector('[type=file]')!.dispatchEvent(new MouseEvent('click', { cancelable: true }));

    expect([tap(), tap()]).toEqual([false, false]);
    await expect.poll(() => sent(field)._cover?.file).toMatch(/^\d{5}\.jpeg$/);
    expect(getPicture).toHaveBeenCalledOnce(); // The first sheet was cancelled.
  });

  test('makes a form wait for the file, and shows nowhere else before the save', async () => {
    const member = recordOf('Core.Member', { firstname: 'Mia', lastname: 'Reed', email: 'mia@example.com' });
    // Returns the JSON of the draft it is given, so that the test can read what would have been
    // saved.
    const save = vi.fn(async (draft: AnyRecord) => draft.toJSON());
    const form = show(() => new Form({ model: member, fields: { image: { control: ImageSingleField } }, save }));
    const slow = await pictureFile('mia.png');
    const finish = holdBack(slow);
    pickIn(form, slow);
    await page.getByRole('button', { name: 'Save' }).click();
    // While the file is still being read, the save has not been called and the member itself is
    // untouched.
    expect([save.mock.calls.length, member.get('image')]).toEqual([0, null]);
    finish();
    // There is no settled result until the form calls `save`, hence the poll and the optional
    // access.
    await expect.poll(() => save.mock.settledResults[0]?.value).toMatchObject({ image: 0, _image: { file: 'mia.png' } });
  });
});

describe('a file field', () => {
  test('opens a picked picture in the phone’s viewer, and shows it itself when there is none', async () => {
    // The first call opens the viewer, the second fails as on a phone without a suitable app,
    // which leads to the field's own dialog.
    const openFile = (device.openFile = vi.fn().mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error('No app for this')));
    const field = show(files.examples.empty);
    pickIn(field, await pictureFile('roof.png'));
    await field.settle();
    await page.getByTitle('roof.png').click();
    expect(openFile).toHaveBeenCalledExactlyOnceWith('roof.png', field.value!.get('data'));
    expect(document.querySelector('.picked-picture')).toBeNull();
    await page.getByTitle('roof.png').click();
    await expect.element(page.getByRole('dialog', { name: 'roof.png' })).toBeVisible();
    await userEvent.keyboard('{Escape}');
  });

  test('links a stored file in the folder of its feature', async () => {
    show(files.examples['read-only']);
    await expect.element(page.getByRole('link', { name: 'lease-2027.pdf' })).toHaveAttribute('href', '/site/files/3/lease-2027.pdf');
  });

  test('takes only the types that it is told', async () => {
    // These types replace the site's accepted ones, so even a PDF is refused.
    const field = show(() => new FileSingleField({ acceptedTypes: { csv: 'text_csv' }, selectField: false }));
    pickIn(field, pdfFile('lease.pdf'));
    await readAlert('Unaccepted file type!');
    // Accepted for its extension, although that is in capitals and the browser reports another
    // type than CSV.
    await field.pick(new File(['a,b'], 'Residents.CSV', { type: 'application/vnd.ms-excel' }));
    // The three bytes of "a,b" become "YSxi" in base64, and the reported type is kept in the data
    // URL.
    expect(field.value!.get('data')).toBe('data:application/vnd.ms-excel;base64,YSxi');
  });

  test('for a new version keeps the id of the stored file beside the new content', async () => {
    const field = show(files.examples['new version']);
    await field.pick(pdfFile('lease-2028.pdf'));
    // The relation stays at 12 while the content beside it has id 0, so the server can tell a new
    // version from a new file.
    expect(field.record!.copy().toJSON()).toMatchObject({ lease: 12, _lease: { id: 0, file: 'lease-2028.pdf' } });
  });
});

describe('a field of several files', () => {
  const names = (field: { record?: AnyRecord }) => sent(field)._attachments.map(({ file }: { file: string }) => file);

  test('adds files in the order of the picks, and no row for one that is refused', async () => {
    const field = show(files.examples.several);
    const added = vi.fn();
    field.on('fileMultipleFieldUpload:newFileAdded', added);
    const slow = pdfFile('a.pdf');
    const finish = holdBack(slow);
    // One pick with a slow file and a refused one. The next pick is made while the slow file is
    // still held back, so it has to queue behind it.
    pickIn(field, slow, new File(['x'], 'virus.exe', { type: 'application/x-msdownload' }));
    pickIn(field, pdfFile('b.pdf'));
    finish();
    await readAlert('Unaccepted file type!');
    await field.settle();
    // The example starts with three files, so new ones begin at index 3.
    expect(names(field).slice(3)).toEqual(['a.pdf', 'b.pdf']);
    // Two files were added, so there are two events and 3 + 2 rows. The refused one counts in
    // neither.
    expect([added.mock.calls.length, field.el.querySelectorAll('.veska-file').length]).toEqual([2, 5]);
  });

  test('takes the id of a removed file out of the record', async () => {
    const field = show(files.examples.several);
    await page.getByRole('button', { name: 'Remove lease-2027.pdf' }).click();
    expect(sent(field).attachments).toEqual([15, 16]);
  });

  test('asks for the files that its record came without, so that a new one does not untie them', async () => {
    // Stands in for the server: whatever is requested, the answer is group 7 with its one stored
    // file.
    connect({ send: () => Response.json({ id: 7, files: [12], _files: [{ id: 12, file: 'old.pdf' }] }) });
    // The record knows only its id, so the field has to fetch the list before it may add to it.
    const field = show(() => new FileMultipleFieldUpload({ model: recordOf('Core.FileGroup', { id: 7 }), name: 'files' }));
    await field.pick([pdfFile('new.pdf')]);
    expect(sent(field)._files).toMatchObject([{ id: 12 }, { id: 0, file: 'new.pdf' }]);
  });
});

describe('a list of records with versions', () => {
  const chosen = ({ record }: { record?: AnyRecord }) => [record!.get('form'), record!.get('form_version')];

  test('takes the latest published version, and never keeps that of another record', async () => {
    const field = show(files.examples['latest version']);
    await page.getByRole('combobox').selectOptions('Room inspection');
    expect(chosen(field)).toEqual([1, 11]);
    expect(field.el.querySelector('a')).toHaveAttribute('href', '/site/files/inspection-3.pdf');
    await page.getByRole('combobox').selectOptions('Key return');
    // Nothing is chosen as a version here, so the 11 that belongs to form 1 must give way to null.
    expect(chosen(field)).toEqual([2, null]);
    expect(field.el.querySelector('a')).not.toHaveAttribute('href');
  });

  test('stores no typed text as an id, and offers the list again when the text is emptied', async () => {
    const field = show(files.examples['version chosen']);
    await page.getByRole('textbox').fill('Something else');
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('alert')).toHaveTextContent('There is none of this name.');
    // The refused text leaves both the record and its version as they were.
    expect(chosen(field)).toEqual([1, 11]);
    // Emptying the text is a real choice, unlike an unknown name: both ids become null and the
    // list returns with the focus.
    await page.getByRole('textbox').clear();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('combobox')).toHaveFocus();
    expect(chosen(field)).toEqual([null, null]);
  });
});
