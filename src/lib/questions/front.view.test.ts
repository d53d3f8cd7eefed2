import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { Core } from '../../core/feature';
import '../../core/late';
import { blank } from '../data';
import { openLine } from '../data/testing/line';
import { entityOf, type Row } from '../entity';
import { TileApplication } from '../shell';
import { register } from '../shell/features';

/** Starts a question outside a document. Returns the requests that were sent. */
async function ask(slug: string, model: unknown) {
  register(Core);
  const { calls } = openLine();
  const regionId = document.body.appendChild(document.createElement('div'));
  const tile = new TileApplication(Core.tileTypes[slug]!, { regionId, tileAppId: 1, tileAppName: 'question', model });
  onTestFinished(() => {
    tile.stop();
    regionId.remove();
  });
  await tile.start();
  return calls;
}

test('outside a document a question that is handed its record asks for nothing and shows the text in it', async () => {
  const calls = await ask('core_text_field_question_tile', { name: 'Room number', data: 'A204' });
  await expect.element(page.getByLabelText('Room number')).toHaveValue('A204');
  expect(calls).toEqual([]);
});

test('the record of a question on screen says whether it is answered, and with what', async () => {
  const _question_options = [{ id: 7, option: 'Twin', score: '2' }];
  const question = blank.record(entityOf('Core.CheckboxQuestionTile'), { name: 'Beds', required: 1, _question_options });
  const { isValid, setData, setScore } = question as unknown as { isValid(): boolean; setData(): Row[]; setScore(): number };
  await ask('core_checkbox_question_tile', question);
  expect(isValid.call(question)).toBe(false);
  await page.getByLabelText('Twin').click();
  expect([isValid.call(question), setData.call(question), setScore.call(question)]).toMatchObject([true, [{ id: 7, option: 'Twin' }], 2]);
});
