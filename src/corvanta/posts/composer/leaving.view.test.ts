/*
 * Holds a save open and checks what the composer allows until the answer arrives. `saveSlowly`
 * edits a post, presses "Save" and returns while the tile's promise is still pending. A test then
 * tries to leave or to press other controls, settles the promise with `true` or `false`, and looks
 * at what follows.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { whenFree } from '../../../lib/views';
import { initialiseGlobals } from '../../state';
import type { PostFormOptions } from '../create-post';
import { CorvantaMainPostsTilePostsSidePanelView as Composer } from '.';

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

// Faked timers would otherwise carry over into the next test.
afterEach(() => void vi.useRealTimers());

/** Changes a post and saves it, on a server that answers when it is told to. */
async function saveSlowly() {
  initialiseGlobals().currentUser = recordOf('Corvanta.CorporateManager', { id: 1 });
  const answers: ((isSaved: boolean) => void)[] = [];
  // The promise is handed over at once, as the composer demands, but its resolver is kept in
  // `answers` for the test to call.
  const tile = new Emitter().on('trigger:createPost', ({ follow }: PostFormOptions) => follow!(new Promise(done => answers.push(done))));
  const model = recordOf('Corvanta.Post').set(
    { id: 1, title: 'Lift', type: 'notice', feature_image: 3, propertys: [1], show_title: 1 },
    { fromServer: true },
  );
  const composer = show(() => new Composer({ vent: tile, model }));
  await userEvent.fill(page.getByRole('textbox', { name: /^Title/ }).first(), 'Lift is back');
  vi.useFakeTimers({ toFake: ['setTimeout'] }); // Whoever waits for long is asked, and a busy machine takes long.
  await press('Save');
  // The form is checked asynchronously before the post is handed on, so `answers[0]` does not
  // exist right after the press.
  await expect.poll(() => answers).toHaveLength(1);
  return { composer, tile, model, answers };
}

test.each([true, false])('whoever leaves a post while it is being saved waits for the answer: %s', async isSaved => {
  const { composer, answers } = await saveSlowly();
  const leave = vi.fn();
  whenFree(composer.el, leave);
  // Not awaited here, since it cannot settle before the save is answered below.
  const chosen = composer.mayLeave();
  await vi.advanceTimersByTimeAsync(200);
  expect(page.getByText('discard your changes').elements().length).toBe(0);
  answers[0]!(isSaved);
  expect(await chosen).toBe(isSaved);
});

test.each([true, false])('during a save a post takes no change and no other command, and Close waits for the answer: %s', async isSaved => {
  const { tile, model, answers } = await saveSlowly();
  const closed = vi.fn();
  tile.on('click:post:sidepanel:close:button', closed);
  // `force` clicks without first waiting for the checkbox to be ready for it. `show_title` began
  // as 1, so a click that took effect would untick it.
  await page.getByLabelText('Show the title').click({ force: true });
  for (const name of ['Delete', 'Preview', 'Close']) await press(name);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(closed).not.toHaveBeenCalled();
  answers[0]!(isSaved);
  await expect.element(page.getByRole('button', { name: 'Save', exact: true })).not.toHaveAttribute('aria-busy');
  // "Close" was put off, not dropped: it goes through after a successful save, while after a
  // failed one the composer stays.
  await expect.poll(() => closed.mock.calls.length).toBe(isSaved ? 1 : 0);
  await expect.element(page.getByLabelText('Show the title')).toBeChecked();
  // The model takes the edits only after a successful save, so a failed one leaves the old title.
  expect(model.get('title')).toBe(isSaved ? 'Lift is back' : 'Lift');
});
