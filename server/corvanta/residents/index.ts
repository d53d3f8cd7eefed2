import type { Server } from '../../server';
import { serveExports } from './exports';
import { serveImport } from './import';
import { serveInvitations } from './invitations';
import { serveRegistrations } from './registrations';

export { alertAboutPoorAnswer, alertAboutStatus } from './alerts';

/** What staff do with residents beyond changing their records. */
export function serveResidents(server: Server) {
  serveRegistrations(server);
  serveInvitations(server);
  serveImport(server);
  serveExports(server);
}
