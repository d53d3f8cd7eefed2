/*
 * Checks that Core works without any other feature's records, and that `Submission` joins its
 * models only once `lateDefinitions` has been awaited.
 */
import { expect, it } from 'vitest';
import { allEntities, checkDefinitions } from '../lib/entity';
import { Core } from './feature';

it('Core loads without another feature, and learns of its late records when they arrive', async () => {
  expect(Object.keys(Core.Model)).not.toContain('Submission');
  await Core.lateDefinitions!();
  expect(new Core.Model.Submission().get('finished')).toBe(0);
  expect(new Set(allEntities().map(({ featureName }) => featureName))).toEqual(new Set(['Core']));
  checkDefinitions();
});
