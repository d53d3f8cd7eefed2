/*
 * Checks which properties and which events belong to a region. The first test fills the shared
 * lists, from which propertiesIn reads; the second gives isOfferedIn an event that carries its
 * portfolios itself.
 */
import { expect, test } from 'vitest';
import { configure } from '../../../lib/config';
import { recordOf } from '../../../lib/data';
import { initialiseGlobals } from '../../state';
import { allLocations, isOfferedIn, propertiesIn } from './regions';

test('a region lists the properties of its portfolios, except those that the firm does not run', () => {
  configure({ excludedPropertyNames: ['Sold House'] });
  const { currentPortfolios, currentProperties } = initialiseGlobals();
  currentPortfolios.reset([
    { id: 1, region_id: 5 },
    { id: 2, region_id: 6 },
    { id: 3, region_id: null },
  ]);
  // Region 5 has portfolio 1 alone. "Sold House" is excluded, but "sold house" stays, as the names
  // are compared with their case. Portfolio 3 has no region, and portfolio 9 is not in the list.
  const portfolios = { Wattle: 1, 'Sold House': 1, 'sold house': 1, Elsewhere: 2, Nowhere: 3, Unknown: 9 };
  currentProperties.reset(Object.entries(portfolios).map(([name, portfolio_id], position) => ({ id: position + 1, name, portfolio_id })));
  expect(propertiesIn(5).map(property => property.displayText)).toEqual(['Wattle', 'sold house']);
});

test.each([
  [5, [6, 5], true],
  [5, [6], false],
  [5, undefined, false],
  [allLocations, undefined, true],
])('region %i, an event of portfolios in %j: %s', (region, regions, isOffered) => {
  const _portfolios = regions?.map(region_id => ({ id: region_id, region_id }));
  expect(isOfferedIn(region, recordOf('Corvanta.Event', { id: 1, _portfolios }))).toBe(isOffered);
});
