/*
 * Joins the rules and routes for documents, submissions and their slides into one server feature,
 * and passes on helpers for use elsewhere. For the published scope, a document is tested by its
 * own columns, while other entities go to `contentOf` with the content areas of published
 * documents. The first route only changes a request's parameters and hands it on.
 */
import { entityOf } from '../../../src/lib/entity';
import type { ServerFeature } from '../../feature';
import type { Caller } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';
import { contentOf } from '../pages/scopes';
import { serveExport } from './export';
import { plainHtmlRules } from './plain-html';
import { servePdfs } from './pdf';
import { publishedRules } from './published';
import { answerScoreRules, scoreRules } from './scores';
import { senderRules } from './senders';
import { documentRules, logicRules, slideRules } from './slides';
import { serveVersions, versionRules } from './versions';

export { refuseWhileAnswered, submissionsAbout } from './about';
export { exportedRows } from './export';
export { answersOf } from './plain-html';
export { seedDocument, withOptions, type SeededSlide } from './seed';

/**
 * Shared by the scope of `Core.Document` and the subquery for its contents, so that a document and
 * its slides open and close together.
 */
const isPublished = sql`published = 1 AND is_active = 1`;

/** Whoever is signed in may read the published documents, and the slides and questions of their published versions. */
const publishedAreas = ({ person }: Caller) => person && sql`SELECT content_area_id FROM ${tableOf('Core.Document')} WHERE ${isPublished}`;

export const documents: ServerFeature = {
  publicScopes: {
    // When nobody is signed in, the falsy person comes back in place of an SQL condition.
    published: (entity, caller) =>
      entity.name === 'Core.Document' ? caller.person && isPublished : contentOf(publishedAreas)(entity, caller),
  },
  everyEntity: publishedRules,
  entities: {
    'Core.Action': { goesWith: ['logic_id'] },
    'Core.Document': { ...documentRules, ...versionRules },
    'Core.Logic': logicRules,
    'Core.SlideBuilderTile': slideRules,
    'Core.Submission': { ...plainHtmlRules, ...senderRules, ...scoreRules },
    'Core.SubmissionData': answerScoreRules,
  },
  routes(server) {
    listWithoutVersions(server);
    serveVersions(server);
    serveExport(server);
    servePdfs(server);
  },
};

/** Versions stand in the table of documents, and are listed only when those of a document are asked for. */
function listWithoutVersions(server: Server) {
  server.app.on('GET', Object.values(entityOf('Core.Document').urls), (c, next) => {
    const { parameters } = server.callerOf(c);
    // An absent or empty value becomes `ISNULL`. This must happen before `next()`, since later
    // handlers read the changed parameters.
    if (!parameters.get('CoreDocument_instance_id')) parameters.set('CoreDocument_instance_id', 'ISNULL');
    return next();
  });
}
