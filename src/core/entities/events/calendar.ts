import { entity, flag, many, text, whileOffered } from '../../../lib/entity';

/** A named set of events. Everybody who is signed in sees a public one, and what stands on it. */
export const Calendar = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text(),
    foreign_type: text(),
    public: flag({ initial: 0 }),
    events: many('Core.Event', { required: whileOffered('Core') }),
  },
  access: { read: ['publicCalendar'] },
  local: { sequence: 30 },
  admin: { columns: ['name', 'public', 'events'], filters: ['events'] },
});
