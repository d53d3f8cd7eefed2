import { getLogger } from '../log';
import type { Feature, UpgradeStep } from '../shell';
import { layoutOf, localEntities } from './layouts';
import type { Tables } from './remote';

export type Schema = Pick<Feature, 'name' | 'modelVersion' | 'upgradeScripts'>;

/** Brings the tables to what this app's definitions and features say. */
export async function updateSchema(tables: Tables, features: readonly Schema[]) {
  const versionOf = (name: string) => features.find(feature => feature.name === name)?.modelVersion ?? 1;
  await tables.prepare(localEntities().map(entity => layoutOf(entity, versionOf(entity.featureName))));
  for (const feature of features) await upgrade(tables, feature);
}

/** A version counts only with all of its steps. One that fails leaves no trace, and is tried again at the next start. */
async function upgrade(tables: Tables, { name, modelVersion = 1, upgradeScripts }: Schema) {
  const mark = `model_version ${name}`;
  const stored = Number(await tables.recall(mark));
  if (!stored) return tables.remember(mark, modelVersion); // New tables are made in their newest form.
  for (let version = stored + 1; version <= modelVersion; version++) {
    getLogger('VESKA.Database').info(`Schema needs to be updated: ${name} ${version}`);
    await tables.runSql('BEGIN IMMEDIATE');
    try {
      await run(tables, upgradeScripts?.[version] ?? []);
      await tables.remember(mark, version);
      await tables.runSql('COMMIT');
    } finally {
      await tables.rollBack();
    }
  }
}

async function run(tables: Tables, steps: readonly UpgradeStep[]) {
  for (const step of steps) {
    if (typeof step === 'function') await run(tables, (await step(tables.runSql)) ?? []);
    else if (step) await tables.runSql(step).catch(unlessDone);
  }
}

function unlessDone(problem: Error) {
  if (!/already exists|duplicate column/.test(problem.message)) throw problem;
}
