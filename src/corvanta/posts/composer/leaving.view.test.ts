import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { whenFree } from '../../../lib/views';
import { initialiseGlobals } from '../../state';
import type { PostFormOptions } from '../create-post';
import { CorvantaMainPostsTilePostsSidePanelView as Composer } from '.';

test.each([true, false])('whoever leaves a post while it is being saved waits for the answer: %s', async isSaved => {
  initialiseGlobals().currentUser = recordOf('Corvanta.CorporateManager', { id: 1 });
  let end!: (isSaved: boolean) => void;
  const tile = new Emitter().on('trigger:createPost', ({ follow }: PostFormOptions) => follow!(new Promise(resolve => (end = resolve))));
  const model = recordOf('Corvanta.Post').set(
    { id: 1, title: 'Lift', type: 'notice', feature_image: 3, propertys: [1] },
    { fromServer: true },
  );
  const composer = show(() => new Composer({ vent: tile, model }));
  await userEvent.fill(page.getByRole('textbox', { name: /^Title/ }).first(), 'Lift is back');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect.poll(() => end).toBeDefined();
  const leave = vi.fn();
  whenFree(composer.el, leave);
  const chosen = composer.mayLeave();
  await new Promise(resolve => setTimeout(resolve, 200));
  expect(page.getByText('discard your changes').elements().length).toBe(0);
  end(isSaved);
  expect(await chosen).toBe(isSaved);
});
