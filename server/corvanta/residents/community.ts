import { randomBytes } from 'node:crypto';
import { Problem } from '../../problem';
import type { Server } from '../../server';

/** The code with which a resident enters the community site. No such site is behind this server, so nothing redeems it. */
export function serveCommunity(server: Server) {
  server.app.get('/custom/corvanta/higherlogic/mobileAuth', c => {
    const id = server.signedIn(c).resident?.property;
    const hasCommunity = id && server.records('Corvanta.Property').count({ id, show_community_button: 1 });
    if (!hasCommunity) throw new Problem(403, 'The community is for residents of the properties that take part in it.');
    c.header('Cache-Control', 'no-store');
    return c.json({ authCode: randomBytes(24).toString('base64url') });
  });
}
