import { exportedRows, submissionsAbout } from '../../core/documents';
import { areaEditorPage } from '../../core/pages/page-editor';
import { contentOf } from '../../core/pages/scopes';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';

/** Whoever may read a check-in form may read its questions. */
export const checkInQuestions = contentOf(
  caller =>
    caller.person && sql`SELECT content_area_id FROM ${tableOf('Corvanta.CheckInForm')} WHERE ${caller.reads('Corvanta.CheckInForm')}`,
);

/** Nobody signs in a resident whom they may not see. */
export const signInRules = submissionsAbout('Corvanta.Student', () => sql`SELECT content_area_id FROM ${tableOf('Corvanta.CheckInForm')}`);

/** A check-in form's questions are the tiles of its content area. */
export function serveCheckInForms(server: Server) {
  server.app.get('/admin/corvanta/corvantacheckinform/edit_check_in_form_content/:id', c => {
    const form = server.records('Corvanta.CheckInForm').get(c.req.param('id'));
    const owner = { entity: 'Corvanta.CheckInForm', id: form.id } as const;
    const settings = `/admin/corvanta_check_in_form#edit/${form.id}`;
    return areaEditorPage(server, c, { title: form.check_in_form_name, area: form.content_area_id, settings, owner });
  });

  server.app.get('/feature/corvanta/corvantacheckinform/exportToCsv', async c => {
    const caller = server.callerOf(c);
    const { content_area_id } = caller.records('Corvanta.CheckInForm').get(c.req.query('id'));
    return c.json(await exportedRows(caller, [content_area_id], c.req.queries('submissionsId[]') ?? []));
  });
}
