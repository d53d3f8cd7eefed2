/*
 * Tests what happens to the records around a property when it is saved, moved or deleted, and to
 * the figures reported about it. Each test builds its own small firm, in which near and far are
 * two sets of records in different portfolios, and adds the cases it needs. Changes go through
 * requests or directly through the server's records, and the results are read back from lists,
 * stored rows or the exported report. Within a test the order of steps matters, as later
 * expectations build on earlier saves.
 */
import { expect, test } from 'vitest';
import { Model } from '../../../src/corvanta/model';
import { features } from '../../features';
import { createServer } from '../../server';
import { always } from '../../sql';
import { noteBookings } from '../events/reports';
import { at, day } from '../seed/clock';
import { firmForTest } from '../testing/small-firm';

test('an outline is saved inside its sub region and comes back with the property, its corners in their order', async () => {
  const { near, list, stored } = firmForTest('corporate');
  // The latitude is the same throughout, so the longitudes alone show the order of the corners.
  const corners = (...longitudes: number[]) => longitudes.map(longitude => ({ longitude, latitude: -33 }));
  const outline = async () => {
    const [property] = await list('Property', `id=${near.Property}&expand=sub_regions|polygon`);
    // The sub region that was saved last is the one looked at.
    return property!._sub_regions.at(-1)._polygon_id._coordinates;
  };
  const garden = new Model.SubRegion({
    name: 'Garden',
    property_id: near.Property,
    _polygon_id: { name: 'Garden', _coordinates: corners(3, 1, 2) },
  });
  await garden.save();
  expect(await outline()).toMatchObject(corners(3, 1, 2));

  const coordinates = garden.related('polygon_id')!.related('coordinates')!;
  // From 3, 1, 2 the corner at index 2 goes, which leaves 3, 1. Then 9 is put in at index 1, which
  // gives 3, 9, 1. A corner added in the middle must not end up last after saving.
  coordinates.remove(coordinates.at(2)!).add(corners(9), { at: 1 });
  await garden.save();
  expect(await outline()).toMatchObject(corners(3, 9, 1));

  const polygon = Number(garden.get('polygon_id'));
  // The link runs both ways: the sub region holds the polygon's id, and the polygon that of its
  // sub region. Deleting the sub region then takes the polygon with it.
  expect(stored('Polygon', polygon).sub_region_id).toBe(garden.id);
  await garden.destroy();
  expect(() => stored('Polygon', polygon)).toThrow('not there');
});

test('the statistics of a property count its own residents, and events that have taken place', async () => {
  const { near, far, add, member, list, site } = firmForTest('staff');
  const resident = (name: string, values: object) =>
    add('Student', { property_id: near.Property, member_id: member(name, 'Cohen'), ...values });
  // Ava is about sixteen, 6000 days old, and her lease ends today. The last day still counts as in
  // contract, so she is in contract_active and not in contract_ended.
  const ava = resident('Ava', { dob: day(-6000), lease_start: day(-9), lease_end: day(0), university_id: near.University });
  resident('Leo', { lease_start: day(-300), lease_end: day(-1), university_id: near.University });
  const event = (days: number, ticket_price: number) =>
    add('Event', { start: at(days), end: at(days + 1), ticket_price, is_published: 1, propertys: [near.Property, far.Property] });
  const [dinner, swim] = [event(-20, 1.1), event(-3, 0)];
  // Three tickets at 1.1 make 3.3 of revenue after rounding. The dinner was 20 days ago, so it
  // counts for the month but not for the week.
  add('StudentEvent', { event_id: dinner, student_id: ava, status: 'PAID', quantity: 3 });
  // This resident lives at the other property, which shares the dinner, so the ticket must not
  // raise the near property's attendance above 3.
  add('StudentEvent', { event_id: dinner, student_id: far.Student, status: 'PAID' });
  add('StudentEvent', { event_id: swim, student_id: ava, status: 'REMOVED' });
  noteBookings(site.server.database, always);
  // Written 40 days ago but scheduled for 4 days ago, the alert belongs to the past week.
  const reminder = { type: 'alert', is_published: 1, is_scheduled: 1, created: at(-40), schedule_date: at(-4) };
  add('Post', { ...reminder, propertys: [near.Property] });

  const [property] = await list('Property', 'expand=property_stats|staffs|universitys|ignore_attendance');
  expect(property!._property_stats).toMatchObject({
    resident_counts: { total: 3, active: 3, under_18: 1, contract_active: 1, contract_active_but_inactive: 0, contract_ended: 1 },
    free: { event_count: { week: 1, all: 1 }, attendance_count: { all: 0 } },
    paid: { event_count: { week: 0, month: 1 }, attendance_count: { month: 3 } },
    revenue: { week: 0, month: 3.3 },
    posts: { notice: { week: 1 }, ad: { all: 0 }, alert: { week: 1 } },
  });
  // Ava, Leo and the seeded resident are at this university. Leo's lease ended yesterday, so 3
  // less 1 gives an attendance of 2.
  const { body } = await site.request('GET', `/custom/corvanta/corvantastudent/universitiesByProperty/${near.Property}`);
  expect(body).toMatchObject([{ name: 'Near University', attendance: 2 }]);
});

test('attendance and income of past events stay true when residents move or are deleted, and when the price changes', async () => {
  const { near, far, add, save, list, as, site } = firmForTest('corporate');
  const annex = add('Property', { name: 'Annex', portfolio_id: near.Portfolio });
  // The annex shares the ball but has no residents, so it must end with no income although the
  // event was offered there.
  const places = { Dinner: [near.Property], Ball: [near.Property, annex, far.Property] };
  const events = Object.entries(places).map(([name, propertys]) =>
    add('Event', { name, start: at(1), ticket_price: 15, max_tickets: 2, is_published: 1, propertys }),
  );
  const buy = async (email: string, event_id: number) => {
    // Buying leaves this resident signed in, which is why the manager has to sign in again before
    // the events are changed.
    site.as(email);
    const order = { event_id, 'order[ticket_count]': 2, 'order[total]': 30, 'payload[nonce]': `stand-in-accepted-${email}${event_id}` };
    expect((await site.request('POST', '/custom/corvanta/corvantaevent/submitPayment', order)).body).toMatchObject({ success: true });
  };
  for (const event of events) await buy('mia@example.org', event);
  await buy('noah@example.org', events[1]!);
  add('StudentEvent', { event_id: events[0], student_id: far.Student, status: 'GOING', quantity: null }); // By hand, before it had a price.
  site.server.records('Corvanta.StudentEvent').save({ event_id: events[0], student_id: far.Student, status: 'PAID' }); // By hand, for cash.

  as('corporate');
  // The events were still to come when the tickets were sold. Now they are moved into the past and
  // made dearer, and neither may change what was paid.
  for (const id of events) expect((await save('Event', { id, start: at(-2), end: at(-1), ticket_price: 20 })).status).toBe(200);
  // Each paid booking keeps the 15 of its sale, though the price is 20 by now. The one made
  // without payment has no price.
  expect((await list('StudentEvent', `event_id=${events[0]}`)).map(({ ticket_price }) => ticket_price)).toEqual([15, null, 15]);
  // The move comes after the sales, so the near property has to keep the income from a resident
  // who has since left it.
  expect((await save('Student', { id: near.Student, property_id: far.Property })).status).toBe(200);
  site.server.records('Corvanta.Student').remove([near.Student, far.Student]);

  const properties = await list('Property', 'expand=property_stats&sort=id');
  // The near property has 45 from the dinner, which is 2 tickets and 1 more at 15, and 30 from the
  // ball. Its attendance is 4 and 2, as the unpaid booking without a quantity counts as one
  // person. The far property has the other 30 of the ball, and the annex nothing.
  expect(properties.map(({ _property_stats: { revenue, paid } }) => [revenue.all, paid.attendance_count.all])).toEqual([
    [75, 6],
    [30, 2],
    [0, 0],
  ]);
  const report = `/custom/corvanta/corvantaproperty/export_property_data?startDate=${day(-2)}&endDate=${day(-2)}`;
  const { body } = await site.request('GET', report);
  for (const line of ['Near House,Dinner,.*,3,4,0,45', 'Near House,Ball,.*,1,2,0,30', 'Far House,Ball,.*,1,2,0,30'])
    expect(body).toMatch(new RegExp(`${line}\\r`));
  const kept = site.server.records('Corvanta.StudentEvent').list({ event_id: events });
  // The bookings outlive the residents, for the sake of the reports, but the name and the
  // transaction are gone from them.
  expect(kept.map(booking => [booking.member_name, booking.transaction_id])).toEqual(kept.map(() => [null, null]));
});

test('income from tickets that an older version has sold stays true after an update, when the price changes', async () => {
  const { near, add, save, list, site } = firmForTest('corporate');
  const event = add('Event', { start: at(-2), end: at(-1), ticket_price: 15, is_published: 1, propertys: [near.Property] });
  add('StudentEvent', { event_id: event, student_id: near.Student, status: 'PAID' });
  // A second server starts on the same database while the price is still 15. The price changes
  // only afterwards, and the income must stay at 15.
  createServer({ features, database: site.server.database });
  await save('Event', { id: event, ticket_price: 20 });
  const [property] = await list('Property', `id=${near.Property}&expand=property_stats`);
  expect(property!._property_stats.revenue.all).toBe(15);
});

test('a property takes its posts and events to another portfolio, and its team is found there', async () => {
  const { near, far, add, member, save, list, stored, site } = firmForTest('corporate');
  const annex = add('Property', { name: 'Annex', portfolio_id: near.Portfolio });
  const busy = add('TeamMember', { member_id: member('Bo', 'Busy'), portfolio_id: near.Portfolio, propertys: [near.Property, annex] });
  const invited = add('Portfolio', { name: 'Invited' });
  // Invited is a portfolio in which the party has no property, so it shows that portfolios chosen
  // by hand survive both moves.
  const party = add('Event', {
    name: 'Party',
    portfolio_id: near.Portfolio,
    portfolios: [near.Portfolio, invited],
    propertys: [near.Property, annex],
  });
  const placesOf = (name: string, id: number) => stored(name, id, 'portfolios').portfolios.toSorted();

  expect((await save('Property', { id: near.Property, portfolio_id: far.Portfolio })).status).toBe(200);
  // Busy still belongs to the near portfolio, and is found because one of their properties is now
  // in the far one.
  expect((await list('TeamMember', `portfolio_id=${far.Portfolio}`)).map(({ id }) => id)).toContain(busy);
  expect([placesOf('Event', near.Event), placesOf('Post', near.Post)]).toEqual([[far.Portfolio], [far.Portfolio]]);
  // The annex is still in the near portfolio, so the party keeps that one beside the new one, and
  // goes on belonging to it.
  expect([placesOf('Event', party), stored('Event', party).portfolio_id]).toEqual([
    [near.Portfolio, far.Portfolio, invited],
    near.Portfolio,
  ]);

  await save('Property', { id: annex, portfolio_id: far.Portfolio });
  // With the annex gone too, no property of the party is left in the near portfolio. It drops out
  // of the list, and the party now belongs to the far one.
  expect([placesOf('Event', party), stored('Event', party).portfolio_id]).toEqual([[far.Portfolio, invited], far.Portfolio]);
  site.server.records('Corvanta.Portfolio').remove([near.Portfolio]); // Whoever still belongs to it can be changed all the same.
  const removeAnnex = () => site.server.records('Corvanta.Property').remove([annex]);
  // Leaves Busy with the annex alone, which is what blocks its deletion. The save after the
  // refusal gives them a second property again, and the way is free.
  await save('TeamMember', { id: busy, propertys: [annex] });
  expect(removeAnnex).toThrow('Annex cannot be deleted while people work only there, such as Bo Busy.');
  await save('TeamMember', { id: busy, propertys: [annex, near.Property] });
  const opening = { start: at(2), end: at(3), is_published: 1 };
  const [own, shared] = [[annex], [annex, near.Property]].map(propertys => add('Event', { ...opening, propertys }));
  removeAnnex();
  // The event held only at the annex is withdrawn, while the shared one stays published for the
  // other property.
  expect([own, shared].map(event => stored('Event', event!).is_published)).toEqual([0, 1]);
});

test.each(['is taken off', 'loses'])(
  'whoever %s their last house in a portfolio is left to those who look after their other one',
  async how => {
    const { near, far, add, member, save, stored, site, as } = firmForTest('corporate');
    const closing = add('Property', { name: 'Closing House', portfolio_id: near.Portfolio });
    const member_id = member('Bo', 'Busy');
    const busy = add('TeamMember', { member_id, portfolio_id: near.Portfolio, propertys: [closing, far.Property] });
    // Two ways lead to the same result: deleting a property settles its portfolio's team, and
    // saving somebody's list of properties settles that one person.
    if (how === 'loses') site.server.records('Corvanta.Property').remove([closing]);
    else await save('TeamMember', { id: busy, propertys: [far.Property] });
    expect(stored('TeamMember', busy).portfolio_id).toBe(far.Portfolio);
    as('staff');
    // The near portfolio's staff could have changed Bo before, but Bo now belongs to the far one.
    expect((await save('TeamMember', { id: busy, roletitle: 'Guest' })).status).toBe(403);
  },
);

test('a property stays while reports need what residents have booked there, and says so before its team is taken apart', async () => {
  const { near, add, member, save, site } = firmForTest('corporate');
  const closed = add('Property', { name: 'Closed House', portfolio_id: near.Portfolio });
  const adviser = add('TeamMember', { member_id: member('Bo', 'Busy'), portfolio_id: near.Portfolio, propertys: [closed] });
  const remove = () => site.server.records('Corvanta.Property').remove([closed]);
  // The resident lives in the closed house while the bookings are noted, so these count for that
  // house even after the move back.
  await save('Student', { id: near.Student, property_id: closed });
  const places = { Ball: [closed], Picnic: [near.Property, closed] };
  const bookings = Object.entries(places).map(([name, propertys], index) => {
    const event_id = add('Event', { name, start: at(index - 9), end: at(index - 8), is_published: 1, propertys });
    return add('StudentEvent', { event_id, student_id: near.Student, status: 'PAID' });
  });
  noteBookings(site.server.database, always);
  // While a resident still lives there, the check returns early and leaves the refusal to the
  // residents' own rule. Moving them out lets the later checks be reached.
  await save('Student', { id: near.Student, property_id: near.Property });
  // The refusal names the last event with bookings, so Picnic comes before Ball. Taking bookings
  // from the end of the list cancels the one just named.
  for (const name of ['Picnic', 'Ball']) {
    expect(remove).toThrow(`of its events, such as ${name}. Please archive it instead.`);
    site.server.records('Corvanta.StudentEvent').save({ status: 'REMOVED' }, bookings.pop());
  }
  // With no bookings left, the next check speaks up. Had it come first, somebody would have
  // emptied the team and then still been refused.
  expect(remove).toThrow('while people work only there, such as Bo Busy.');
  await save('TeamMember', { id: adviser, propertys: [near.Property] });
  expect(remove).not.toThrow();
});

// The two cases are the two places where a property can lead to a page. The second address ends in
// a fragment, and still has to count as a link to that page.
test.each([
  ['Link', { link_name: 'Somebody to talk to', link_url: '/contact' }],
  ['AlertSettings', { cyclical_welfare_poor_confirm_link: '/contact#adviser' }],
] as const)('a page stays while a property leads its residents there by its %s', async (kind, values) => {
  const { near, add, site } = firmForTest('administrator');
  const address = `/admin/core/corepage/api/${site.server.records('Core.Page').first({ slug: 'contact' })!.id}`;
  const id = add(kind, { property_id: near.Property, ...values });
  // The three ways to close a page run one after another. A refused one leaves the page as it was,
  // so the next meets the same open page.
  const close = async () => [
    await site.request('PUT', address, { security_scheme: 'staff' }),
    await site.request('PUT', address, { is_active: 0 }),
    await site.request('DELETE', address),
  ];
  const reason = 'Properties lead their residents to Contact, such as Near House. Please change that link in their settings first.';
  expect((await close()).map(({ body }) => body.message)).toEqual([reason, reason, reason]);
  // A page for members is still open to residents, so this change passes while the link is in
  // place.
  expect((await site.request('PUT', address, { security_scheme: 'members' })).status).toBe(200);
  site.server.records(`Corvanta.${kind}`).remove([id]);
  expect((await close()).map(({ status }) => status)).toEqual([200, 200, 200]);
});
