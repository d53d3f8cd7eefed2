// Whom an event or a post is for.
import { recordOf, type EntityList } from '../lib/data';
import { compareIds, type Id } from '../lib/entity';
import type { Property } from './places';
import { shared } from './state';

/** An event or a post. */
interface Aimed {
  get(key: 'propertys' | 'portfolios'): readonly Id[] | undefined;
  related(key: 'propertys'): EntityList<'Corvanta.Property'> | null;
}

/** The properties that it is for, also those that the person does not manage. */
export const targetsOf = (aimed: Aimed) =>
  (aimed.get('propertys') ?? []).map(
    id => shared.currentProperties.get(id) ?? aimed.related('propertys')?.get(id) ?? recordOf('Corvanta.Property', { id }),
  );

export function sharedBy(aimed: Pick<Aimed, 'get'>) {
  const count = aimed.get('propertys')?.length ?? 0;
  return count > 1 ? `shared by ${count} properties` : undefined;
}

/** For whoever looks at these places alone, and would change, move or delete it for others too. */
export function sharedBeyond(shown: readonly Property[], aimed: Pick<Aimed, 'get'>) {
  const isWider = aimed.get('propertys')?.some(id => !shown.some(property => compareIds(property.id, id)));
  return isWider ? sharedBy(aimed) : undefined;
}

/**
 * The portfolios that it is for when it is aimed at these properties, each once. A server may name a house that somebody else looks after
 * by its id only: then it keeps those that it has.
 */
export function portfoliosAround(properties: readonly Property[], aimed: Aimed) {
  const isToldOfAll = properties.every(({ attributes }) => attributes.portfolio_id !== undefined);
  const kept = isToldOfAll ? [] : (aimed.get('portfolios') ?? []);
  return [...new Set([...kept, ...properties.flatMap(property => property.get('portfolio_id') ?? [])])];
}
