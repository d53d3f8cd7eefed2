/*
 * Ties questions into the server: page tiles bring their question's settings, and files in answers
 * are stored, guarded and cleaned up. The markdown_uploads table connects the file handling:
 * uploads and attached files get a row there, which the guard, the refusal to delete and the
 * clean-up consult.
 */
import { allEntities } from '../../../src/lib/entity';
import type { ServerFeature } from '../../feature';
import { tilePlacedAt } from '../../pages';
import type { Server } from '../../server';
import { attachedFileRules } from './attached';
import { answeredRules, guardUpload, markdownRules, removeUnnamedUpload, serveMarkdownUploads, uploadsTable } from './markdown';
import { addQuestions } from './placed';

export { placedIn, questionsByArea, questionsIn, withQuestions } from './placed';

export const questions: ServerFeature = {
  tables: uploadsTable,
  entities: {
    'Core.PageTile': { answer: addQuestions },
    'Core.MarkdownQuestionTile': markdownRules,
    'Core.SubmissionData': attachedFileRules,
    'Core.Image': answeredRules,
    'Core.File': answeredRules,
  },
  guardFile: guardUpload,
  everyMinute: removeUnnamedUpload,
  routes(server) {
    serveByPageTile(server);
    serveMarkdownUploads(server);
  },
};

/** A question's tile names its page tile where every other request names the record. */
function serveByPageTile(server: Server) {
  for (const { name, urls, question } of allEntities()) {
    // Where a question is read by its own id, no route is added, so that id is not mistaken for a
    // page tile's.
    if (!question || question.isReadByOwnId) continue;
    server.app.get(`${urls.front}/:id`, c => c.json(tilePlacedAt(server.callerOf(c), name, c.req.param('id'), 'all')));
  }
}
