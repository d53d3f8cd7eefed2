import { rmSync } from 'node:fs';
import { Site } from './site';

/** Seeds once for the whole run; every worker's server starts from a copy. */
export default async function seed() {
  const site = await Site.start({ DATA: Site.emptyFolder() });
  await site.stop({ keepsData: true });
  process.env.SEEDED_DATA = site.folder;
  return () => rmSync(site.folder, { recursive: true, force: true });
}
