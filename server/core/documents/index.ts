import type { ServerFeature } from '../../feature';
import type { Caller } from '../../records';
import { sql, tableOf } from '../../sql';
import { contentOf } from '../pages/scopes';
import { plainHtmlRules } from './answers';
import { documentRules, slideRules } from './slides';

export { answersOf } from './answers';
export { seedDocument, withOptions, type SeededSlide } from './seed';

const isPublished = sql`published = 1 AND is_active = 1`;

/** Whoever is signed in may read the published documents, and the slides and questions of their published versions. */
const publishedAreas = ({ person }: Caller) => person && sql`SELECT content_area_id FROM ${tableOf('Core.Document')} WHERE ${isPublished}`;

export const documents: ServerFeature = {
  publicScopes: {
    published: (entity, caller) => (entity.name === 'Core.Document' ? caller.person && isPublished : contentOf(publishedAreas)(entity, caller)),
  },
  entities: { 'Core.Document': documentRules, 'Core.SlideBuilderTile': slideRules, 'Core.Submission': plainHtmlRules },
};
