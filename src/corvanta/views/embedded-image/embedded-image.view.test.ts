/*
 * Drives the picture field, alone and in a gallery, through picks, removals and refused saves.
 * Most checks compare what is on screen with what the owner would send, since a change stays in
 * the field's working copy until it is handed over. Reading a file takes time, so results are
 * polled, and `holdBack` keeps a file unread until its release to fix the order of events.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { holdBack, pdfFile, pickIn, pictureFile } from '../../../lib/controls/files/testing/files';
import { listOf, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { session } from '../../../lib/session';
import { camera } from '../../../platform/camera';
import '../../model';
import { initialiseGlobals } from '../../state';
import { PersonalDetailsForm } from '../account';
import { EmbeddedImage } from './embedded-image';
import { EmbeddedImageGallery } from './embedded-image-gallery';

function field(options = {}) {
  const owner = recordOf('Corvanta.Post').set(
    { id: 1, title: 'Lift', _feature_image: { id: 4, file: 'our lift.png', size: 9 } },
    { fromServer: true },
  );
  const view = show(() => new EmbeddedImage({ model: owner, attributeName: 'feature_image', ...options }));
  // More than a look: it hands the pending change to the owner, as a save would, and so clears the
  // field's marks for a pick or a removal. No server answers, so the owner is left as after a
  // refused save. `toEqual` ignores undefined values, so an expectation without `delete_image`
  // also proves that no removal is asked for.
  const sent = () => {
    view.saveLocalChange();
    const { feature_image, _feature_image, delete_image } = owner.toJSON();
    return { feature_image, name: _feature_image?.name, delete_image };
  };
  return { owner, view, sent, source: () => view.el.querySelector('img')?.getAttribute('src') };
}

async function pick(view: EmbeddedImage, name: string) {
  pickIn(view, await pictureFile(name));
  // The working copy takes the new picture only once the file has been read, so the steps that
  // follow must wait for its name.
  await expect.poll(() => view.image?.get('name')).toBe(name);
}

async function remove(answer = 'Yes') {
  await page.getByRole('button', { name: 'Remove image' }).click();
  await page.getByRole('button', { name: answer }).click();
}

test('the owner gets the latest pick, and only when it asks; a cancelled or refused pick loses nothing', async () => {
  const { view, owner, sent } = field();
  const slow = await pictureFile('slow.png');
  const release = holdBack(slow);
  pickIn(view, slow);
  await pick(view, 'new.png');
  // The slow file took turn 1 and the later pick has moved the count on, so `read` drops the slow
  // result although it arrives last.
  release();
  pickIn(view);
  pickIn(view, pdfFile('rules.pdf'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('File should be an image.');
  expect(view.el.querySelector<HTMLInputElement>('[type=file]')!.files![0]!.name).toBe('new.png');
  // Neither the pick nor the refused file has reached the owner yet: it still holds picture 4
  // until `sent` hands the pick over.
  expect(owner.get('feature_image')).toBe(4);
  expect(sent()).toEqual({ feature_image: 0, name: 'new.png' });
});

test('a profile is saved with the picture that is still being read, made small', async () => {
  const line = openLine();
  const stored = { id: 4, firstname: 'Mia', lastname: 'Reed', email: 'mia@example.com' };
  initialiseGlobals();
  session.member.set(stored, { fromServer: true });
  // The member is shared by all tests in this file, and its name would also end up in the made-up
  // file name of the phone test.
  onTestFinished(() => void session.member.clear());
  const form = show(() => new PersonalDetailsForm());
  const slow = await pictureFile('slow.jpg', 4000, 4000, 'image/jpeg');
  const release = holdBack(slow);
  pickIn(form, slow);
  await page.getByRole('button', { name: 'Update' }).click();
  // The release is put on a timer before the request is awaited. The form holds its save until the
  // picture is read, so a release after that line would never be reached.
  setTimeout(release, 100);
  expect((await line.saveOver(stored)).json).toMatchObject({ _image: { name: 'slow.jpg', size: 102_400 } });
});

test('removing a pick brings the stored picture back; removing that asks the server to let go of it', async () => {
  const { view, sent, source } = field();
  const announced = () => view.el.querySelector('input')!.files![0]?.name;
  await pick(view, 'new.png');
  await expect.poll(announced).toBe('new.png');
  // The picture on show is an unsaved pick, so this only drops it and asks for no deletion. The
  // next confirmed removal meets the stored picture, and that one sets `delete_image`.
  await remove();
  await expect.poll(announced).toBe('our lift.png');
  await remove('No');
  expect([source(), sent()]).toEqual(['/site/img/our%20lift.png', { feature_image: 4 }]);
  await remove();
  expect([source(), sent()]).toEqual([undefined, { feature_image: 4, delete_image: 1 }]);
  await pick(view, 'third.png');
  // The `sent` above has left `delete_image: 1` with the owner. Dropping the third pick must clear
  // that as well, or the next save would delete the stored picture that is shown again.
  await remove();
  expect([source(), sent()]).toEqual(['/site/img/our%20lift.png', { feature_image: 4 }]);

  await pick(view, 'other.png');
  expect(sent()).toEqual({ feature_image: 0, name: 'other.png' });
});

test('a pick that a refused save has left with the owner is removed like any other', async () => {
  const { view, sent, source } = field();
  await pick(view, 'wrong.png');
  // This call leaves the new picture with the owner and clears the field's own mark. The removal
  // must therefore recognise the pick by its being new, and put id 4 back into the owner.
  expect(sent().name).toBe('wrong.png');
  await remove();
  expect([source(), sent()]).toEqual(['/site/img/our%20lift.png', { feature_image: 4 }]);
  await remove();
  expect(sent()).toEqual({ feature_image: 4, delete_image: 1 });
});

test('what the owner has against the picture stands at the field', async () => {
  const { owner, sent } = field();
  await remove();
  // The removal has to reach the owner before it is validated, because until then only the working
  // copy lacks the picture.
  sent();
  owner.validate();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Feature Image is required.');
});

test('on a phone the picture comes from the library, under a name that is made up', async () => {
  vi.spyOn(camera, 'isAvailable').mockReturnValue(true);
  vi.spyOn(camera, 'getPicture').mockResolvedValue(await pictureFile('', 40, 30, 'image/jpeg'));
  onTestFinished(() => void vi.restoreAllMocks());
  const { view } = field();
  await page.getByLabelText('Change image').click();
  // Fourteen digits are the timestamp without its separators, 4 + 2 + 2 for the date and 2 + 2 + 2
  // for the time. The member has no name here, so nothing stands before them, and the ending comes
  // from the type "image/jpeg".
  await expect.poll(() => view.image?.get('file')).toMatch(/^\d{14}\.jpeg$/);
});

test('a read-only field offers no change, and a bare one only lends its picture', () => {
  // The single match is the image itself, so there is neither an input nor a button.
  expect(field({ readonly: true }).view.el.querySelectorAll('img, input, button')).toHaveLength(1);
  const [{ view }, preview] = [field({ barebone: true }), new Image()];
  view.flashPreview(preview);
  expect([view.el.checkVisibility(), preview.getAttribute('src')]).toEqual([false, '/site/img/our%20lift.png']);
});

test('a gallery passes on and applies what its fields do, and keeps its empty slot', async () => {
  const photos = listOf('Corvanta.EventSharePostImage');
  const gallery = show(() => new EmbeddedImageGallery({ collection: photos, attributeName: 'image' }));
  expect(gallery.el.querySelectorAll('.veska-corvanta-empty-image')).toHaveLength(1);

  const [stored, slot] = photos.add([{ id: 1, _image: { id: 4, file: 'a.png' } }, { blank: true }]).models;
  photos.remove([stored!]);
  // This draw notes the slot as shown. Only a slot that was drawn before can stay on screen once
  // it leaves the list, whereas the stored picture, which is not `blank`, goes at once.
  gallery.render();
  photos.remove([slot!]);
  gallery.render();
  expect(gallery.el.children).toHaveLength(1);

  const added = new Promise<unknown[]>(resolve => gallery.on('add:image', (...details) => resolve(details)));
  const slow = await pictureFile('new.png');
  const release = holdBack(slow);
  pickIn(gallery, slow);
  // A second picture would be chosen in the place of the first.
  const press = new MouseEvent('click', { cancelable: true });
  gallery.el.querySelector('[type=file]')!.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
  release();
  // The gallery puts the field in front of the field's own two details, so index 2 is the owner,
  // here the slot that is no longer in the list.
  expect((await added)[2]).toBe(slot);
  gallery.saveLocalChanges();
  expect(slot!.related('image')?.get('name')).toBe('new.png');
});

test('a cleared cover removes nothing, and gives way to the next pick', async () => {
  const { view, sent, source } = field();
  view.resetFeatureImage();
  // Only the drawing is affected: no removal is marked, so the owner keeps picture 4.
  expect([source(), sent()]).toEqual([undefined, { feature_image: 4 }]);
  await pick(view, 'new.png');
  await expect.poll(source).toMatch(/^data:image/);
});
