import { idsTiedTo, pointsAt, type EntityRules, type Scope } from '../../records';
import { sql, tableOf } from '../../sql';

/** The public calendars, their events, and what belongs to those. */
export const publicCalendar: Scope = (_, entity) => {
  if (entity.name === 'Core.Calendar') return sql`public = 1`;
  const isOnOne = pointsAt('Core.Event', 'calendars', sql`(SELECT id FROM ${tableOf('Core.Calendar')} WHERE public = 1)`);
  return entity.name === 'Core.Event' ? isOnOne : sql`event_id IN (SELECT id FROM ${tableOf('Core.Event')} WHERE ${isOnOne})`;
};

/** An event that is saved on a calendar joins it, and stays on its others. */
export const joinCalendar: EntityRules['beforeSave'] = ({ values, before, sent }, caller) => {
  if (!sent.calendar_id) return;
  const stored = () => (before ? idsTiedTo(caller, 'Core.Event', 'calendars', before.id) : []);
  values.calendars = [...(values.calendars ?? stored()), Number(sent.calendar_id)];
};
