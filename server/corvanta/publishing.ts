import { entityOf, type EntityName } from '../../src/lib/entity';
import type { Row } from '../database';
import { Problem } from '../problem';
import { idsTiedTo, insertPair, keepReserved, pairsOf, rightsTo, storedRow, type Caller, type Change } from '../records';
import { sql, tableOf } from '../sql';

const creators = ['property_manager_id', 'corporate_manager_id', 'pelbrook_staff_id', 'team_member_id'];

/** The right to change an event or a post hangs on its creator, so that is whoever is signed in, and stays so. */
export function stampCreator(change: Change, caller: Caller) {
  keepReserved(creators, change, caller);
  if (change.before || caller.mayDoAnything) return;
  const { corporateManager, staff } = caller.person!;
  Object.assign(change.values, corporateManager ? { corporate_manager_id: corporateManager } : { pelbrook_staff_id: staff });
}

/**
 * Residents get what is aimed at their property or at them, and nothing else. What names only a portfolio or an event is therefore aimed
 * at its properties once, now. Worked out at each reading, a private notice would reach them all when its one resident is deleted.
 */
export function aimAtProperties(name: 'Corvanta.Event' | 'Corvanta.Post', { id, values, before }: Change & { id: number }, caller: Caller) {
  const entity = entityOf(name);
  const row = storedRow(caller.database, entity, id)!;
  const isRetargeted = !before || values.portfolios || ['property_id', 'portfolio_id'].some(key => row[key] !== before[key]);
  if (row.is_library || !isRetargeted) return;

  const aimed = idsTiedTo(caller, name, 'propertys', id);
  const hasTargets = aimed.length || (name === 'Corvanta.Post' && idsTiedTo(caller, name, 'students', id).length);
  const wanted = row.property_id ? [row.property_id] : hasTargets ? [] : impliedProperties(caller, name, row);
  // Whoever organises an event reminds all whom it invites, also where head office has added them.
  const isOrganiser = row.event_id && rightsTo(caller, 'Corvanta.Event', row.event_id);
  const allowed = isOrganiser ? wanted : wanted.filter(property => isOwnProperty(caller, property));
  for (const property of allowed) if (!aimed.includes(property)) insertPair(caller.database, pairsOf(entity, 'propertys'), id, property);
}

/** Staff add only properties that they look after. Who also lives with the firm is shown that house too, and could write to all of it. */
export function respectOthersProperties(name: EntityName, { values, before }: Change, caller: Caller) {
  const aimed = before ? idsTiedTo(caller, name, 'propertys', before.id) : [];
  const isOthers = (id: number) => !isOwnProperty(caller, id);
  const added = values.propertys?.filter((id: number) => !aimed.includes(id)) ?? [];
  if (added.some(isOthers)) throw new Problem(403, 'You can only choose properties that you look after.');
  // Its author is not shown them, and would claim the event for their last one.
  if (aimed.some(isOthers)) delete values.property_id;
}

const isOwnProperty = ({ mayDoAnything, person }: Caller, id: number) => mayDoAnything || person!.properties.includes(id);

function impliedProperties(caller: Caller, name: EntityName, { id, portfolio_id, event_id }: Row) {
  if (event_id) return idsTiedTo(caller, 'Corvanta.Event', 'propertys', event_id);
  const portfolios = [...idsTiedTo(caller, name, 'portfolios', id), portfolio_id];
  return caller.database.column(sql`SELECT id FROM ${tableOf('Corvanta.Property')} WHERE portfolio_id IN ${portfolios}`);
}
