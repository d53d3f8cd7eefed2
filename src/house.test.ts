/*
 * Guards rules of the whole code base that no single module can check. Some tests read the sources
 * under src as text, so they depend on how imports and calls are spelled; others go through the
 * registered entities, which the import of "./entities" must have defined first. Most gather the
 * offenders and expect an empty list, so a failure names them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import * as first from './corvanta/entities';
import * as late from './corvanta/entities/late';
import './entities';
import { allEntities, type Entity } from './lib/entity';

// The linter sees only how an import is spelled, and "../entities" may be a feature's folder as well as the file of all features.
function importersOf(target: RegExp) {
  // Paths come with the system's own separator; the patterns here expect "/".
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).map(file => file.replaceAll('\\', '/'));
  // Tests, testing helpers and the gallery may import what client code may not.
  const product = files.filter(file => file.endsWith('.ts') && !/\.test\.ts$|(^|\/)(testing|gallery)\//.test(file));
  // Finds static and dynamic imports alike, if relative and in single quotes. Each is resolved
  // against its file's folder: "./model" in core/feature.ts becomes "core/model".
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

test('what a record of the first script holds comes with it: saving a resident waits for no further script', () => {
  // A record counts as part of the first script when its entity is exported by corvanta/entities.
  const records = allEntities().filter(({ featureName, entityName }) => featureName === 'Corvanta' && entityName in first);
  const held = records.flatMap(({ relations }) => relations.map(({ field }) => field.to));
  expect(held.filter(name => name.replace('Corvanta.', '') in late)).toEqual([]);
});

test('whoever names a late record of the product brings its definition', () => {
  // Matches calls whose name ends in "Of" and whose first argument is a late entity, such as
  // recordOf or listOf. Names passed in other ways go unnoticed.
  const named = new RegExp(`Of\\('Corvanta\\.(${Object.keys(late).join('|')})'`);
  const files = readdirSync('src/corvanta', { recursive: true, encoding: 'utf8' }).filter(file => /(?<!test)\.ts$/.test(file));
  const sources = files.map(file => readFileSync(`src/corvanta/${file}`, 'utf8'));
  expect(sources.filter(source => named.test(source) && !source.includes("/late-definitions'"))).toEqual([]);
});

test('what devices fetch is for everybody or their own: else they hear of all that changes, and who may see none cannot sync', () => {
  const fetched = allEntities().filter(({ local, access }) => local?.offline && !access?.read?.includes('published'));
  // Both are needed: a field that names the owner, and a read rule that admits them.
  const isTheirs = ({ fields, access }: Entity) => 'user_id' in fields && access?.read?.includes('self');
  expect(fetched.filter(entity => !isTheirs(entity)).map(({ name }) => name)).toEqual([]);
});

test('no sheet asks what any element stands beside: with each row that comes or goes, the browser would style the whole page anew', () => {
  const sheets = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(file => file.endsWith('.css'));
  // Finds "* + *" and "* ~ *", also where the second part is nested in the braces of the first.
  const anyBesideAny = /\* (\{[^}]*)?[+~] \*/;
  expect(sheets.filter(file => anyBesideAny.test(readFileSync(`src/${file}`, 'utf8')))).toEqual([]);
});
