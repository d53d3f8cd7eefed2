/*
 * Sets up the browser journeys: files named `*.journey.ts` under `e2e` run in parallel once the
 * seed has been made, and their output and JSON report go to `.cache`.
 */
import { fileURLToPath } from 'node:url';
import { defineConfig } from '@playwright/test';
import { launchOptions } from './tools/chromium.mjs';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.journey.ts',
  outputDir: '.cache/journeys',
  globalSetup: fileURLToPath(new URL('e2e/seed.ts', import.meta.url)),
  fullyParallel: true,
  forbidOnly: true,
  timeout: 180_000,
  expect: { timeout: 15_000 },
  reporter: [['list'], ['json', { outputFile: '.cache/reports/journeys.json' }]],
  use: { launchOptions: launchOptions(), screenshot: 'only-on-failure' },
});
