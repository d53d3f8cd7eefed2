import { readdirSync } from 'node:fs';
import type { Page } from '@playwright/test';
import axe from 'axe-core';
import type { Screen } from './accessibility/screen';
import { desktop, expect, phone, test } from './fixtures';

/** Every file in `accessibility/screens/` is a table of one subject's screens. */
const tables = new URL('accessibility/screens/', import.meta.url);

test.use({ contextOptions: { reducedMotion: 'reduce' } });

for (const file of readdirSync(tables)) {
  const screens: readonly Screen[] = (await import(new URL(file, tables).href)).default;

  for (const screen of screens) {
    test.describe(file.replace('.ts', ''), () => {
      test.use('app' in screen || screen.onPhone ? phone : desktop);

      test(screen.name, async ({ app, portal, site }) => {
        const email = screen.as && `${screen.as}@example.com`;
        const page = await ('app' in screen ? app(email, screen.app) : portal(email, screen.portal));
        await screen.open?.(page, site);
        await expect(page.getByText(screen.shows).filter({ visible: true }).first()).toBeVisible();
        await comeToRest(page);
        expect(await violationsOn(page)).toEqual([]);
      });
    });
  }
}

/** Text that is still fading in has too little contrast. What ignores the wish for less motion is brought to its end. */
async function comeToRest(page: Page) {
  // Editors and pictures come late; a screen that keeps a connection open never falls idle.
  await Promise.race([page.waitForLoadState('networkidle').catch(() => {}), page.waitForTimeout(2000)]);
  await page.evaluate(() => {
    for (const animation of document.getAnimations()) {
      if (animation.effect?.getComputedTiming().endTime !== Infinity) animation.finish();
    }
  });
}

/** One line for each element that breaks a rule of WCAG 2.1 AA. */
async function violationsOn(page: Page) {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run({
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
      resultTypes: ['violations'],
      iframes: false,
    }),
  );
  return violations.flatMap(({ id, nodes }) => nodes.map(node => `${id}: ${node.html.slice(0, 200)} ${node.failureSummary}`));
}
