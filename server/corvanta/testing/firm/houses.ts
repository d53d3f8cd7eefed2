// Houses, and what holds for those who live there.
import { expect } from 'vitest';
import { timestampOf } from '../../../../src/lib/entity';
import { addressOf } from '../small-firm';
import { bookedFor } from './events';
import { monitor } from './welfare';
import { office, type Firm } from '.';

/**
 * Adds a house only while there are four or fewer: with four known it makes a fifth, with five it
 * returns before anything is sent. The curfew is drawn as null or 22:00, so houses with and
 * without one can both come up.
 */
export async function open(firm: Firm) {
  if (firm.houses.length > 4) return;
  const curfew_start = firm.pick([null, '22:00']);
  const values = { name: firm.word(), portfolio_id: firm.pick(firm.portfolios).id, curfew_start, archived: 0 };
  const { id } = await firm.ask(office, 'POST', addressOf('Property'), values);
  firm.houses.push({ id, ...values });
}

/** It stays while anybody lives there, or while bookings are counted there. */
export async function remove(firm: Firm) {
  const house = firm.house();
  // The first figure of `bookedFor` is the number of places held. A booking from a house that does
  // not share the event counts for the lowest id among those that do: with `propertys` [3, 5], a
  // guest from house 8 keeps house 3 in place.
  const isNeeded = firm.livingAt([house.id]).length > 0 || firm.events.some(event => bookedFor(event, house.id)[0]);
  const { status } = await firm.send(office, 'DELETE', addressOf('Property', house.id));
  expect(status).toBe(isNeeded ? 409 : 200);
  if (isNeeded) return;

  firm.houses.splice(firm.houses.indexOf(house), 1);
  const others = (ids: number[]) => ids.filter(id => id !== house.id);
  for (const event of firm.events) {
    // This has to come before the id is taken out on the next line. An event held only in house 7
    // reads '7' and is unpublished if it has not ended, while [7, 9] reads '7,9' and stays as it
    // is.
    if (String(event.propertys) === String(house.id) && event.end > timestampOf()) event.is_published = 0;
    event.propertys = others(event.propertys);
  }
  for (const { PelbrookStaff } of firm.having('PelbrookStaff')) PelbrookStaff!.manage_propertys = others(PelbrookStaff!.manage_propertys);
}

export async function openPortfolio(firm: Firm) {
  const values = { name: firm.word(), pelbrook_staff_id: null };
  const { id } = await firm.ask(office, 'POST', addressOf('Portfolio'), values);
  firm.portfolios.push({ id, ...values });
}
/** It stays while houses belong to it. */
export async function removePortfolio(firm: Firm) {
  const portfolio = firm.pick(firm.portfolios);
  // One house is enough to keep the portfolio, and then the server has to answer 409 and the list
  // here stays unchanged.
  const isNeeded = firm.houses.some(({ portfolio_id }) => portfolio_id === portfolio.id);
  const { status } = await firm.send(office, 'DELETE', addressOf('Portfolio', portfolio.id));
  expect(status).toBe(isNeeded ? 409 : 200);
  if (!isNeeded) firm.portfolios.splice(firm.portfolios.indexOf(portfolio), 1);
}

/** The office's switch reaches everybody who lives there. */
export async function setCurfew(firm: Firm, curfew_start: string | null) {
  const house = firm.house();
  await firm.save('Property', house, { curfew_start });
  // The house is saved first, then the record of each resident is read and sent back by `monitor`.
  // A null curfew becomes false, which turns their monitoring off.
  await monitor(firm, firm.livingAt([house.id]), !!curfew_start);
}

/** Staff are asked whether the curfew of the new house is to apply. */
export async function move(firm: Firm) {
  const [person, house] = [firm.resident(), firm.house()];
  await firm.save('Student', person.Student!, { property_id: house.id });
  // The draw stands for the answer of the staff. Without a curfew in the new house, or with a draw
  // of 0, the resident keeps the monitoring they had before.
  if (house.curfew_start && firm.below(2)) await monitor(firm, [person], true);
}

/** To everybody in some houses, or to one resident. */
export async function write(firm: Firm) {
  // One of the two lists is empty in either case, and both are kept with the notice, so that its
  // readers can be worked out later.
  const aimed = firm.below(2) ? { propertys: firm.someHouses(), students: [] } : { propertys: [], students: [firm.resident().Student!.id] };
  const feature_image = firm.server.records('Core.Image').first()!.id;
  const notice = { title: firm.word(), type: 'notice', is_published: 1, feature_image, ...aimed };
  const { id } = await firm.ask(office, 'POST', addressOf('Post'), notice);
  firm.notices.push({ id, ...aimed });
}
