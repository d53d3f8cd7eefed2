import type { Server } from '../../server';
import { serveLog } from './log';
import { serveWelfareChecks } from './welfare';

export { announce, announceScheduled, announcementTables, countAsAnnounced } from './announcements';
export { markReceived } from './log';
export { welfareForm } from './welfare';

export function serveNotifications(server: Server) {
  serveLog(server);
  serveWelfareChecks(server);
}
