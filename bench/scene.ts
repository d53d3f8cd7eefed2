import { resolve } from 'node:path';
import type { Page } from '@playwright/test';
import { build } from 'vite';

/** Builds a file of `scenes/` as the product is built, and opens it on an empty page. Answers a way to run what it exports there. */
export async function openScene<Scene>(page: Page, name: string) {
  const outDir = resolve(`.cache/scenes/${name}`);
  await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    worker: { format: 'es' },
    build: {
      outDir,
      emptyOutDir: true,
      cssCodeSplit: false,
      rolldownOptions: {
        input: `bench/scenes/${name}.ts`,
        preserveEntrySignatures: 'allow-extension',
        output: { entryFileNames: 'scene.js', assetFileNames: '[name][extname]' },
      },
    },
  });
  await page.route('http://localhost/**', route => {
    const { pathname } = new URL(route.request().url());
    const empty = { contentType: 'text/html', body: '<!doctype html><link rel="stylesheet" href="/style.css"><body>' };
    return route.fulfill(pathname === '/' ? empty : { path: outDir + pathname });
  });
  await page.goto('http://localhost/');
  return (measurement: keyof Scene & string) => page.evaluate<number>(`import('/scene.js').then(scene => scene.${measurement}())`);
}
