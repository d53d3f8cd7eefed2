/*
 * Checks a whole wizard in the page: the order of its parts under different options, and its
 * progress from the first leaf to the finish. Both tests build the wizard with the same helper and
 * read the result from the drawn elements.
 */
import { expect, test } from 'vitest';
import { show } from '../../gallery/testing';
import { Says } from '../shell/testing/tiles';
import { Wizard, type SuperWizardOptions } from '.';

function wizardOf(options: Partial<SuperWizardOptions>) {
  const leaf = (title: string) => ({ title, view: () => new Says({ text: title }) });
  // The leaves A, B and C lie at different depths. C has no view, so the wizard shows its notice
  // there.
  const wizard = new Wizard({ slides: [{ _children: [{ _children: [leaf('A')] }, leaf('B')] }, { title: 'C' }], ...options });
  show(() => wizard.view);
  return wizard;
}

const parts = ['progress', 'buttons', 'slides'].map(name => `.veska-superwizard-${name}`).join();
/**
 * The query answers in document order, whatever the order of the selectors. Of
 * "veska-superwizard-progress" the last piece, "progress", is kept.
 */
const partsOf = ({ view }: Wizard) => [...view.el.querySelectorAll(parts)].map(({ className }) => className.split('-').at(-1)).join(' ');

test.each<[Partial<SuperWizardOptions>, string]>([
  [{ progressPosition: undefined }, 'progress slides buttons'],
  [{ progressPosition: 'top', buttonPosition: 'above_progress' }, 'buttons progress slides'],
  [{ progressPosition: 'right', buttonPosition: 'below_progress' }, 'slides progress buttons'],
  [{ progressPosition: 'bottom', buttonPosition: 'above_slides' }, 'buttons slides progress'],
  [{ showProgress: false, buttonPosition: 'above_progress' }, 'slides'],
])('with %o the parts stand as: %s', (options, order) => {
  expect(partsOf(wizardOf(options))).toBe(order);
});

test.each([
  ['Percentage', ['0%', '33%', '67%', '100%'], 'progress slides'],
  ['Count', ['1 of 3', '2 of 3', '3 of 3', '3 of 3'], 'progress slides'],
  ['List', ['', '', '', ''], 'slides'],
] as const)('progress as %s, through every leaf to the finish', async (progressType, progress, left) => {
  const wizard = wizardOf({ progressType, finishView: () => new Says({ text: 'End' }) });
  const textOf = (selector: string) => wizard.view.el.querySelector(selector)?.textContent.trim() ?? '';
  // Each round looks first and then steps. The step of the fourth round comes after the finish,
  // and must change nothing.
  for (const [index, slide] of ['A', 'B', 'This step cannot be shown.', 'End'].entries()) {
    expect(textOf('.veska-superwizard-slides')).toContain(slide);
    expect(textOf('.veska-superwizard-progress p')).toBe(progress[index]);
    await wizard.gotoNextSlide();
  }
  // "List" has no bar, so nothing of its progress is left at the finish.
  expect(partsOf(wizard)).toBe(left);
});
