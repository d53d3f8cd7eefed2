/*
 * Fills the shared lists with places of the same name and checks what `displayText` adds to tell
 * them apart, also where an event names its property.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../lib/data';
import { initialiseGlobals } from '../state/shared';
import '.';

test('houses and universities that share a name are told apart by where they lie', () => {
  const { currentPortfolios, currentProperties, currentRegions, currentUniversities } = initialiseGlobals();
  // The third portfolio has no name, so its "Block 1" has nothing to add and stays bare, although
  // two others share that name.
  currentPortfolios.set([{ id: 1, name: 'Harbour' }, { id: 2, name: 'Riverside' }, { id: 3 }]);
  currentProperties.set([
    { id: 1, name: 'Block 1', portfolio_id: 1 },
    { id: 2, name: 'Block 2', portfolio_id: 1 },
    { id: 3, name: 'Block 1', portfolio_id: 2 },
    { id: 4, name: 'Block 1', portfolio_id: 3 },
  ]);
  currentRegions.set([{ id: 1, name: 'Kingsmere' }]);
  currentUniversities.set([
    { id: 1, name: 'Kestrel College', region_id: 1 },
    { id: 2, name: 'Kestrel College' },
  ]);
  expect(currentProperties.models.map(house => house.displayText)).toEqual([
    'Block 1 (Harbour)',
    'Block 2',
    'Block 1 (Riverside)',
    'Block 1',
  ]);
  expect(recordOf('Corvanta.Event', { property_id: 3 }).ownerIn()).toBe('Property Block 1 (Riverside)');
  // The second college has no region, so only the first gets a suffix.
  expect(currentUniversities.models.map(university => university.displayText)).toEqual(['Kestrel College (Kingsmere)', 'Kestrel College']);
});
