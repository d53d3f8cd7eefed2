import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { Core } from '../../core/feature';
import { openLine } from '../data/testing/line';
import { TileApplication } from '../shell';
import { register } from '../shell/features';

test('outside a document a question that is handed its record asks for nothing and shows the text in it', async () => {
  register(Core);
  const { calls } = openLine();
  const regionId = document.body.appendChild(document.createElement('div'));
  const model = { name: 'Room number', data: 'A204' };
  const tile = new TileApplication(Core.tileTypes.core_text_field_question_tile!, {
    regionId,
    tileAppId: 1,
    tileAppName: 'question',
    model,
  });
  onTestFinished(() => {
    tile.stop();
    regionId.remove();
  });
  await tile.start();
  await expect.element(page.getByLabelText('Room number')).toHaveValue('A204');
  expect(calls).toEqual([]);
});
