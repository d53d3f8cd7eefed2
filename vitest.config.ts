import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { launchOptions } from './tools/chromium.mjs';

export default defineConfig({
  cacheDir: '.cache/vitest',
  test: {
    // The journeys run at the same time. These limits are there to end a test that hangs, not to judge its speed.
    maxWorkers: '50%',
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 15_000 } },
    browser: { connectTimeout: 120_000 }, // Also counts the bundling of the packages, which a busy machine takes long for.
    projects: [
      { extends: true, test: { name: 'logic', include: ['{src,server,tools}/**/*.test.ts'], exclude: ['**/*.view.test.ts'] } },
      {
        extends: true,
        // A package that is found late reloads the page in the middle of a test, so all sources are searched first.
        optimizeDeps: {
          force: true,
          entries: ['src/**/*.ts', '!src/**/*.test.ts', '!src/**/testing/**'],
          exclude: ['@sqlite.org/sqlite-wasm'],
        },
        test: {
          name: 'views',
          include: ['src/**/*.view.test.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: launchOptions() }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
    ],
  },
});
