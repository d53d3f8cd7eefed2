/*
 * Checks that the view asks once for photos whose pictures are lacking, and keeps them when the
 * event is set again.
 */
import { expect, test } from 'vitest';
import { show } from '../../../gallery/testing';
import '../../definitions';
import { recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { CorvantaMainEventsTileShareSidePanelView } from '.';

test('photos that come without their pictures are fetched with them, and outlast a refresh of the event', async () => {
  const line = openLine();
  // The photo names image 8 but has no _image, which is what sets off the request.
  const received = { id: 4, name: 'Swim', _has_images: [{ id: 1, image: 8 }] };
  const model = recordOf('Corvanta.Event').set(received, { fromServer: true });
  const { el } = show(() => new CorvantaMainEventsTileShareSidePanelView({ model }));
  const request = await line.call(0);
  expect(decodeURIComponent(request.address)).toMatch(/eventsharepostimage\/api\?CorvantaEventSharePostImage_event_id=4&expand=image$/);
  request.answer([{ id: 1, image: 8, _image: { id: 8, file: 'swim.jpg' } }]);
  await expect.poll(() => el.querySelector('img')?.src).toContain('swim.jpg');

  // The new data lacks the picture again, so reading only the event's own photos would empty the
  // grid.
  model.set({ ...received, name: 'Ocean swim' }, { fromServer: true });
  await expect.poll(() => el.querySelector('h2')?.textContent).toBe('Ocean swim');
  // One picture still shown, and no second request.
  expect([el.querySelectorAll('img').length, line.calls.length]).toEqual([1, 1]);
});
