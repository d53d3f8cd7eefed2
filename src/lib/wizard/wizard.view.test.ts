/*
 * Shows whole wizards and checks what a person and a host notice: which slide is drawn, which
 * tiles start and stop, and which hooks are called. The helpers read texts from the elements, not
 * from private state. The trial tiles write what they do into the shared `happened` list, which is
 * emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../entities';
import { show } from '../../gallery/testing';
import { listOf } from '../data';
import { addressHistory } from '../shell';
import { feature, register } from '../shell/features';
import { happened, plainTile, Says } from '../shell/testing/tiles';
import { Region, View } from '../views';
import { WizardView, type Slide, type WizardOptions } from '.';

register(feature('Trial', { tiles: { trial_one_tile: plainTile(), trial_two_tile: plainTile() } }));
beforeEach(() => void (happened.length = 0));
afterEach(() => vi.useRealTimers());

const slide = (name: string, more?: Partial<Slide>): Slide => ({ name, layout: () => new Says({ text: name }), ...more });
/**
 * A wizard draws no buttons without `vAlignButton`, so the helper sets one that a test may
 * override.
 */
const wizardOf = (options: WizardOptions) => show(() => new WizardView({ vAlignButton: 'bottom', ...options }));
const shownIn = ({ el }: WizardView) => el.querySelector('.veska-core-wizard-slide')!.textContent;
const textsOf = ({ el }: WizardView, selector: string) => [...el.querySelectorAll(selector)].map(({ textContent }) => textContent.trim());

test('a slide that is left at once starts nothing; the next starts its own tiles, in the regions of its layout', async () => {
  class Layout extends View {
    readonly regions = { trial_two_tile: new Region() };
    override template() {
      return this.place('tile', () => this.regions.trial_two_tile);
    }
  }
  const [left, stayed] = [vi.fn(), vi.fn()];
  const wizard = wizardOf({
    slides: [
      { name: 'First', tiles: ['trial_one_tile'], onRender: left },
      { name: 'Your Details', tiles: ['trial_two_tile'], layout: Layout, onRender: stayed },
    ],
  });
  // Comes within the first slide's 50 ms pause, so its timer is cleared before `trial_one_tile`
  // starts or `left` is called.
  wizard.trigger('trigger:next');
  await expect.poll(() => stayed.mock.calls.length && shownIn(wizard)).toContain('list');
  wizard.destroy();
  expect(left).not.toHaveBeenCalled();
  // Long runs of digits become T, so that the comparison does not rest on them. One start and one
  // stop are all that may have happened.
  expect(happened.map(line => line.replace(/\d{9,}/, 'T'))).toEqual(
    ['start', 'stop'].map(step => `${step} trial_two_tile_your_details-trial_two_tile-T-0`),
  );
});

test('hooks hold a person back, steps reach only as far as was visited, and the end is announced', () => {
  vi.useFakeTimers();
  // Refuses only the first leaving of B; later calls return undefined, which lets the move go on.
  const [finished, beforeDestroy] = [vi.fn(), vi.fn().mockReturnValueOnce(false)];
  const slides = [slide('A', { beforeNext: () => false }), slide('B', { beforeDestroy }), slide('C')];
  const wizard = wizardOf({ slides, finishView: () => new Says({ text: 'End' }) }).on('trigger:wizard:finished', finished);
  const after = (move: () => unknown) => (move(), shownIn(wizard));
  // A's hook refuses, then `true` passes it. Step 2 is closed while only A was visited, and
  // leaving B fails once in spite of `true`, since `beforeDestroy` is asked regardless. Once A and
  // B are both visited, the jump from A to step 2 works. The last press finds no slide and raises
  // the event.
  expect([
    after(() => wizard.onNextClicked()),
    after(() => wizard.trigger('trigger:next', true)),
    after(() => wizard.onSlideClicked(2)),
    after(() => wizard.trigger('trigger:previous', true)),
    after(() => wizard.onNextClicked()),
    after(() => wizard.onSlideClicked(0)),
    after(() => wizard.onSlideClicked(2)),
    after(() => wizard.onNextClicked()),
    after(() => wizard.onNextClicked()),
  ]).toEqual(['A', 'B', 'B', 'B', 'C', 'A', 'C', 'End', 'End']);
  expect(finished).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(250);
  // The finish view aims at 3 * 100 / 3 = 100, so 50% after 250 ms shows that the progression gets
  // there gradually.
  expect(textsOf(wizard, '.veska-core-wizard-progression')).toEqual(['50%']);
});

test("a slide's subset is listed under it, and the right-hand list marks what is done for the one it is at", () => {
  const named = (...names: string[]) =>
    listOf(
      'Core.Country',
      names.map((name, index) => ({ id: index + 1, name })),
    );
  // Index 1 is Ben, whose id is 2; the row with that id marks area 2, Sleep, as done.
  const completed = listOf('Core.Country', [{ id: 2, completedAreasOfCare: [2] }]);
  const onSubsetSlideClicked = vi.fn();
  const wizard = wizardOf({
    slides: [slide('Visits', { hasSubset: () => ({ collection: named('Ana', 'Ben'), index: 1, completed }), onSubsetSlideClicked })],
    secondarySlideListCollection: Object.assign(named('Meals', 'Sleep'), { title: 'Areas' }),
    secondarySlideListCollectionCompleted: completed,
  });
  expect(textsOf(wizard, '[aria-current=true], aside :is(h2, .current, .visited)')).toEqual(['Ben', 'Areas', 'Meals', 'Sleep']);
  wizard.el.querySelector<HTMLElement>('[data-sub-index="0"]')!.click();
  expect(onSubsetSlideClicked).toHaveBeenCalledWith(0, wizard);
  // `hasSubset` still answers index 1, so a list built anew would mark Ben again: the click has to
  // move the mark without a rebuild.
  expect(textsOf(wizard, '[aria-current=true]')).toEqual(['Ana']);
});

test('a button that a slide has disabled works again after the next move', () => {
  const wizard = wizardOf({ slides: [slide('A'), slide('B')] });
  // The element is held across the move, so the test also needs the wizard to reuse its button.
  const next = Object.assign(wizard.el.querySelector<HTMLButtonElement>('.veska-next-button')!, { disabled: true });
  wizard.trigger('trigger:next');
  expect(next.disabled).toBe(false);
});

test('its own routes are followed while it lives', () => {
  const open = vi.fn();
  const wizard = wizardOf({ slides: [slide('A')], initializeRouter: true, routes: { 'step/:name': 'open' }, routerController: { open } });
  for (const address of ['elsewhere', 'step/cart']) addressHistory.trigger('arrive', address);
  wizard.destroy();
  addressHistory.trigger('arrive', 'step/payment');
  expect(open.mock.calls).toEqual([['cart']]);
});
