import { entity, flag, longText, many, text, validators } from '../../../lib/entity';

/** An operation that the server has been asked to run. The client neither makes nor runs one. For administrators only. */
export const Task = entity({
  display: 'method',
  fields: {
    scheduled: flag({ initial: 0 }),
    plugin: text({ required: true }),
    entity: text({ required: true }),
    method: text({ required: true }),
    result: longText(),
    status: text({ initial: 'new', controlOptions: { readonly: true } }),
    /** A text of JSON. Some servers answer it as the value itself. */
    data: longText({ rules: [validators.jsonText] }),
    // Not required: the server makes tasks without any, and those could never be saved.
    schedules: many('Core.Schedule', { owned: true }),
  },
  admin: {
    only: ['edit', 'delete'],
    columns: ['plugin', 'entity', 'method', 'status', 'schedules'],
    filters: ['schedules'],
    toldApartBy: ['entity'],
  },
});
