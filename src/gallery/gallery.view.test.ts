/*
 * Opens each family's page in a browser, waits for its figures, and then checks that nothing was
 * logged as an error and that the document is no wider than the window.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import '../corvanta/model';
import '../entities';
import { families, FamilyPage } from './family-page';
import './gallery.css';
import { show } from './testing';

test.each(families)('the examples of %s draw without a fault, and fit a phone', async family => {
  const faults = vi.spyOn(console, 'error');
  onTestFinished(() => faults.mockRestore());
  const { el } = show(() => new FamilyPage({ family }));
  await expect.poll(() => el.querySelectorAll('figure').length).toBeGreaterThan(0);
  // Fonts that arrive late could still change the widths measured below.
  await document.fonts.ready;
  expect(faults.mock.calls).toEqual([]);
  expect(document.documentElement.scrollWidth).toBeLessThanOrEqual(window.innerWidth);
});
