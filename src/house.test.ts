import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';

// The linter sees only how an import is spelled, and "../entities" may be a feature's folder as well as the file of all features.
function importersOf(target: RegExp) {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).map(file => file.replaceAll('\\', '/'));
  const product = files.filter(file => file.endsWith('.ts') && !/\.test\.ts$|(^|\/)(testing|gallery)\//.test(file));
  const importsOf = (file: string) =>
    [...readFileSync(`src/${file}`, 'utf8').matchAll(/(?:from |import |import\()'(\.[^']*)'/g)].map(([, path]) =>
      posix.join(posix.dirname(file), path!),
    );
  return product.filter(file => importsOf(file).some(path => target.test(path))).sort();
}

test('no client code loads all definitions at once, which would tie Core to the product', () => {
  expect(importersOf(/^entities$/)).toEqual([]);
});

test('only its feature imports a model', () => {
  expect(importersOf(/^\w+\/model$/)).toEqual(['core/feature.ts', 'corvanta/feature.ts']);
});
