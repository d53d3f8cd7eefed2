/*
 * Checks where `aimAt` says an event belongs, for three roles, and what `unsavedCopyOf` leaves
 * behind. Both are tested on records built here, and nothing is saved.
 */
import { expect, test } from 'vitest';
import '../../../entities';
import { madeOnce, recordOf } from '../../../lib/data';
import { initialiseGlobals } from '../../state';
import { aimAt, unsavedCopyOf } from './saving';

const houses = [1, 2].map(id => ({ id, portfolio_id: 7 }));

test.each([
  ['a corporate manager', 'Corvanta.CorporateManager', 7],
  ['the staff of the portfolio', 'Corvanta.PelbrookStaff', 7],
  ['the staff of some properties', 'Corvanta.PropertyManager', null],
] as const)('an event of %s at all houses that they are shown', (_, role, portfolio_id) => {
  const shared = initialiseGlobals();
  shared.currentUser = recordOf(role, { id: 3 });
  // User 3 is named as staff of portfolio 7, but its property manager is user 4. That is why the
  // third role gets no `portfolio_id`, although all houses shown are chosen.
  shared.currentPortfolios.reset([{ id: 7, pelbrook_staff_id: 3, property_manager_id: 4 }]);
  shared.currentProperties.reset(houses);
  const event = aimAt(recordOf('Corvanta.Event'), shared.currentProperties.models);
  expect(event.attributes).toMatchObject({ portfolio_id, portfolios: [7], property_id: null });
  // The same event is aimed again on purpose: a `portfolio_id` of 7 from the step before has to be
  // cleared.
  expect(aimAt(event, shared.currentProperties.models.slice(1)).attributes).toMatchObject({ portfolio_id: null, property_id: 2 });
  // A house without a portfolio must also empty the list that still holds 7.
  const alone = recordOf('Corvanta.Property', { id: 3, portfolio_id: null });
  expect(aimAt(event, [alone]).attributes).toMatchObject({ portfolios: [], property_id: 3 });
});

test('a copy of a shared event is like it, but tells nothing of how that one went, and has a name of its own for the server', () => {
  const event = madeOnce(
    recordOf('Corvanta.Event', { id: 1, name: 'Tea', is_published: 1, post_summary: 'Forty mugs.', shared_on_website: 1 }),
  );
  const copy = unsavedCopyOf(event).toJSON();
  expect(copy).toMatchObject({ name: 'Tea', is_published: 0, post_summary: null, shared_on_website: 0, cid: expect.any(String) });
  expect(copy.cid).not.toBe(event.toJSON().cid);
});
