import { defineConfig } from '@playwright/test';
import journeys from '../playwright.config';

/** One measurement at a time, so that none slows another. They print numbers and never fail on them. */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: '*.bench.ts',
  outputDir: '../.cache/bench',
  fullyParallel: false,
  workers: 1,
  timeout: 300_000,
  reporter: 'list',
});
