import { allEntities } from '../../../src/lib/entity';
import type { ServerFeature } from '../../feature';
import { Problem } from '../../problem';
import type { Server } from '../../server';
import { markdownRules, serveMarkdownUploads, uploadsTable } from './markdown';
import { addQuestions } from './placed';

export { kindOf, placedIn, questionsIn, withQuestions } from './placed';

export const questions: ServerFeature = {
  tables: uploadsTable,
  entities: { 'Core.PageTile': { answer: addQuestions }, 'Core.MarkdownQuestionTile': markdownRules },
  routes(server) {
    serveByPageTile(server);
    serveMarkdownUploads(server);
  },
};

/** A question's tile names its page tile where every other request names the record. */
function serveByPageTile(server: Server) {
  for (const { name, urls, question } of allEntities()) {
    if (!question || question.isReadByOwnId) continue;
    server.app.get(`${urls.front}/:id`, c => {
      const found = server
        .callerOf(c)
        .records(name)
        .first({ page_tile_id: Number(c.req.param('id')) || undefined, expand: 'all' });
      if (!found) throw new Problem(404, 'This question is not there.');
      return c.json(found);
    });
  }
}
