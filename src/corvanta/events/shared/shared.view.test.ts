import { expect, test } from 'vitest';
import { show } from '../../../gallery/testing';
import '../../definitions';
import { recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { CorvantaMainEventsTileShareSidePanelView } from '.';

test('photos that came without their pictures are fetched with them, and once', async () => {
  const line = openLine();
  const _image = { id: 8, file: 'swim.jpg' };
  const model = recordOf('Corvanta.Event').set({ id: 4, name: 'Swim', _has_images: [{ id: 1, image: 8 }] }, { fromServer: true });
  const card = () => show(() => new CorvantaMainEventsTileShareSidePanelView({ model }));
  const { el } = card();
  const request = await line.call(0);
  expect(decodeURIComponent(request.address)).toMatch(/eventsharepostimage\/api\?CorvantaEventSharePostImage_event_id=4&expand=image$/);
  request.answer([{ id: 1, image: 8, _image }]);
  await expect.poll(() => el.querySelector('img')?.src).toContain('swim.jpg');
  card();
  expect(line.calls).toHaveLength(1);
});
