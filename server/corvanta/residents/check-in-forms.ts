import { areaEditorPage } from '../../core/pages/page-editor';
import type { Server } from '../../server';

/** A check-in form's questions are the tiles of its content area. */
export function serveCheckInForms(server: Server) {
  server.app.get('/admin/corvanta/corvantacheckinform/edit_check_in_form_content/:id', c => {
    const form = server.records('Corvanta.CheckInForm').get(c.req.param('id'));
    return areaEditorPage(server, c, { title: form.check_in_form_name, area: form.content_area_id });
  });
}
