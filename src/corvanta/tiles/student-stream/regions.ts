/*
 * Decides what belongs to a region by way of the portfolios: an event brings its related ones, a
 * property names one that is looked up in the shared list.
 */
import { config } from '../../../lib/config';
import { compareIds, type Id } from '../../../lib/entity';
import type { Event } from '../../records';
import { shared } from '../../state';

/**
 * With this value isOfferedIn lets an event through even if it has no portfolios.
 */
export const allLocations = 0;

export const isOfferedIn = (region: Id, event: Event) =>
  region === allLocations || !!event.related('portfolios')?.models.some(portfolio => compareIds(portfolio.get('region_id'), region));

/** A property lies where its portfolio does. */
export const propertiesIn = (region: Id) =>
  shared.currentProperties.models.filter(
    property =>
      compareIds(shared.currentPortfolios.get(property.get('portfolio_id'))?.get('region_id'), region) &&
      !config.excludedPropertyNames.includes(property.get('name') ?? ''),
  );
