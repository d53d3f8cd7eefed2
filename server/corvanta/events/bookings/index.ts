/*
 * Registers the routes by which residents wait for, leave and pay for events, and by which a
 * caller removes a resident. The rules themselves lie in Attendance, purchase and removeResident.
 * A resident's own changes run in a database transaction with Attendance built inside it, so the
 * booking that is checked is the one that is changed.
 */
import { bodyOf } from '../../../http/requests';
import { Problem } from '../../../problem';
import type { Server } from '../../../server';
import { signedInResident } from '../../person';
import { Attendance } from './attendance';
import { clientToken, losesAnswer } from './cards';
import { purchase } from './purchase';
import { removeResident } from './removal';

export { cardTables } from './cards';

const root = '/custom/corvanta/corvantaevent';

export function serveBookings(server: Server) {
  const { app, database } = server;

  // Each name is both a route segment and the Attendance method to call, so renaming the method
  // changes the URL.
  for (const change of ['joinWaitlist', 'leaveWaitlist', 'leaveEvent'] as const) {
    app.post(`${root}/${change}/:id`, c => {
      const resident = signedInResident(server, c);
      database.transaction(() => new Attendance(server, resident, c.req.param('id'))[change]());
      return c.json({ success: true });
    });
  }

  app.post(`${root}/removeResidentFromEvent`, async c => {
    removeResident(server.callerOf(c), await bodyOf(c));
    return c.json({ success: true });
  });

  app.get(`${root}/braintreeGetToken`, c => {
    signedInResident(server, c);
    return c.json({ token: clientToken() });
  });

  app.post(`${root}/submitPayment`, async c => {
    const resident = signedInResident(server, c);
    const sent = await bodyOf(c);
    try {
      // Nothing is awaited between counting the places and taking them, so the last one is sold once.
      const transaction = database.transaction(() => purchase(server, new Attendance(server, resident, sent.event_id), sent));
      return losesAnswer(sent['payload[nonce]']) ? c.body(null, 504) : c.json({ success: true, transaction });
    } catch (problem) {
      // The app takes an error status for a lost connection, and would not show the reason.
      if (problem instanceof Problem) return c.json({ success: false, message: problem.message });
      throw problem;
    }
  });
}
