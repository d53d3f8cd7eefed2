/*
 * Joins announcements, the notification log and the welfare checks into one feature, and hands
 * announceScheduled to the server as its everyMinute task, which sends out what has become due.
 */
import type { ServerFeature } from '../../feature';
import { announcementTables, announceScheduled } from './announcements';
import { serveLog } from './log';
import { serveWelfareChecks, welfareForm } from './welfare';

export { announce, countAsAnnounced } from './announcements';
export { markReceived } from './log';

export const notifications: ServerFeature = {
  tables: announcementTables,
  routes(server) {
    serveLog(server);
    serveWelfareChecks(server);
  },
  outboxControls: welfareForm,
  everyMinute: announceScheduled,
};
