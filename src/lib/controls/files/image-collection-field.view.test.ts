/*
 * Drives a field that holds several images in a real page: uploading a mixed batch, choosing the
 * default, and moving an available image among the current ones by keyboard. Each test mounts the
 * filled example through showFilled, acts on it, then compares the ids in their order with what
 * the record holds.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { imageCollection } from '../../../gallery/examples/files';
import { show } from '../../../gallery/testing';
import { connect, type AnyList } from '../../data';
import { pdfFile, pickIn, pictureFile } from './testing/files';

/** The ids in their order, the default one with a star. */
const shown = ({ images }: { images?: AnyList }) => images?.models.map(image => `${image.id}${image.get('_default') ? '*' : ''}`);

/**
 * Resolves only when a handle is announced as draggable, so that no test acts before sorting is
 * ready.
 */
async function showFilled() {
  const field = show(imageCollection.examples.filled);
  await expect.element(grip('Trivia poster')).toHaveAttribute('aria-roledescription', 'draggable');
  return field;
}

const grip = (name: string) => page.getByRole('button', { name: `Move ${name}` });

test('each image is uploaded by itself, and the person is told of those that were not', async () => {
  const asked: string[] = [];
  connect({
    send(_, { body }) {
      const { name } = (body as FormData).get('files[]') as File;
      asked.push(name);
      return name === 'bad.png' ? Response.json({ message: 'The disk is full.' }, { status: 500 }) : Response.json({ id: 8, file: name });
    },
  });
  const field = await showFilled();
  pickIn(field, await pictureFile('good.png'), pdfFile('lease.pdf'), await pictureFile('bad.png'));
  await field.settle();

  // lease.pdf is refused before any request, so only two names were asked for. good.png comes back
  // with id 8 and joins after 1 and 2; bad.png was sent, but its 500 leaves no image behind.
  expect([asked, shown(field), field.record!.get('pictures')]).toEqual([
    ['good.png', 'bad.png'],
    ['1*', '2', '8'],
    [1, 2, 8],
  ]);
  await expect.element(page.getByRole('alert')).toHaveTextContent(/lease.pdf: Unaccepted file type!.*bad.png: The disk is full./);
  expect(field.el.querySelector('progress')).toBeNull();
});

test('one image is the default, and the first takes its place when it leaves', async () => {
  const field = await showFilled();
  await page.getByRole('button', { name: 'Set as Default' }).last().click();
  expect(shown(field)).toEqual(['1', '2*']);
  expect(field.record!.toJSON()._pictures).toMatchObject([{ _default: 0 }, { _default: 1 }]);

  const leaving = field.images!.at(1)!;
  field.images!.remove(leaving);
  // The star passes to image 1, and the one that left has its own flag put back to 0.
  expect([shown(field), leaving.get('_default')]).toEqual([['1*'], 0]);

  field.images!.remove(field.images!.at(0)!);
  await expect.element(page.getByText('Drop here')).toBeVisible();
  // It returns with its flag at 0, yet becomes the default again as the only image in an empty
  // list.
  field.images!.add(leaving);
  expect(shown(field)).toEqual(['2*']);
});

test('an available image that is moved among the current ones joins the record at that place', async () => {
  const field = await showFilled();
  const handle = grip('Trivia poster').element() as HTMLElement;
  handle.focus();
  await userEvent.keyboard(' ');
  await expect.poll(() => handle.getAttribute('aria-grabbed')).toBe('true');
  // One step down carries the handle out of its own section to the top of the next, hence 3 before
  // 1 and 2 below.
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(() => handle.closest('section')?.ariaLabel).toBe('Current Images');
  await userEvent.keyboard(' ');
  await expect.poll(() => shown(field)).toEqual(['3', '1*', '2']);
  expect(field.record!.toJSON().pictures).toEqual([3, 1, 2]);
});
