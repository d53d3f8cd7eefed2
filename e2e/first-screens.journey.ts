/*
 * Opens each entry of `firstScreens` in a test of its own and fails once the compressed scripts
 * fetched before it is drawn reach 90 KB.
 */
import { firstScreens, scriptBefore } from './first-screens';
import { expect, test } from './fixtures';

for (const [name, side, email, route, shown, hosted] of firstScreens) {
  test.describe(() => {
    test.use({ hosted });

    test(`a first screen costs less than 90 KB of script: ${name}`, async ({ page, portal, app }) => {
      const { size } = await scriptBefore(page, shown, () => ({ portal, app })[side](email, route));
      expect(size).toBeLessThan(90);
    });
  });
}
