/*
 * Seeds sample tasks and shell tasks. The feature adds no routes and no rules of its own.
 */
import type { ServerFeature } from '../../feature';

/**
 * Spread into a schedule, this sets five day flags at once; sat and sun are left out.
 */
const weekdays = { mon: 1, tue: 1, wed: 1, thu: 1, fri: 1 };

const asked = [
  {
    plugin: 'Core',
    entity: 'Member',
    method: 'exportNew',
    scheduled: 1,
    data: '{"format": "csv"}',
    _schedules: [
      { label: 'Weekday mornings', ...weekdays, time: '07:30', emails: 'office@example.com' },
      { label: 'Weekly summary', sun: 1, time: '18:00', emails: 'office@example.com, admin@example.com' },
    ],
  },
  { plugin: 'Core', entity: 'Image', method: 'makeThumbnails', status: 'done', result: '42 thumbnails made.' },
];

const shells = [
  { shellname: 'SendReminders', description: 'Sends the reminders that are due', interval: 5, day: 0, active: 1 },
  { shellname: 'RemoveOldUploads', description: 'Removes uploads that nothing uses', interval: 1440, day: 7 },
];

/** This server only keeps tasks: it never runs what one names. */
export const tasks: ServerFeature = {
  // The Core plugin record must exist by now, as the shell tasks store its id. The tasks in asked
  // name their plugin in words and need no lookup.
  seed(seed) {
    const plugin_id = seed.server.records('Core.Plugin').first({ name: 'Core' })!.id;
    for (const task of asked) seed.save('Core.Task', task);
    for (const shell of shells) seed.insert('Core.ShellTask', { ...shell, plugin_id });
  },
};
