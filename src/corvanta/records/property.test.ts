import { expect, test, vi } from 'vitest';
import { connect, recordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { alert } from '../../lib/views';
import '.';

vi.mock('../../lib/views', async original => ({ ...(await original()), alert: vi.fn() }));

test('a property that moves brings its team along, drops its nameless portfolio, and says who is still alerted', async () => {
  const houses = [1, 2].map(id => ({ id, name: `House ${id}`, portfolio_id: 5 }));
  const team = [
    { id: 3, member_name: 'Ida', portfolio_id: 5, propertys: [1], _propertys: [houses[0]] },
    { id: 4, member_name: 'Hal', portfolio_id: 5, propertys: [1, 2], _propertys: houses },
  ];
  const rows: { [kind: string]: Row[] } = {
    property: houses,
    teammember: team,
    portfolio: [{ id: 5, name: null, has_propertys: [] }],
    alertconfig: [{ id: 6, property_id: 1, welfare_alert_phone: '+61400000001' }],
  };
  // Holds the writes in order, each with the portfolio it sent. A null portfolio leaves only a
  // trailing blank, which is trimmed, so it reads "PUT property 1".
  const written: string[] = [];
  connect({
    send(address, { method, body }) {
      const [, kind, id] = /corvanta\/corvanta(\w+)\/api\/?(\d*)/.exec(address)!;
      const sent = body ? JSON.parse(String(body)) : undefined;
      if (method !== 'GET') written.push(`${method} ${kind} ${id} ${sent?.portfolio_id ?? ''}`.trim());
      // With an id the stored row comes back with the sent values over it; without one the whole
      // list does, whatever was asked. The rows themselves never change.
      const found = id ? { ...rows[kind!]!.find(row => row.id === Number(id)), ...sent } : rows[kind!];
      return Response.json(found);
    },
  });
  const house = await recordOf('Corvanta.Property', { id: 1 }).fetch();
  await house.save({ portfolio_id: 6 });
  // Ida works only in house 1 and moves to 6. Hal also has house 2, so he is not written and is
  // named in the alert instead.
  expect(written).toEqual(['PUT property 1 6', 'PUT teammember 3 6', 'DELETE portfolio 5']);
  expect(vi.mocked(alert).mock.lastCall![0]).toMatch(/another property there:\nHal$/);
  expect(vi.mocked(alert).mock.lastCall![0]).toMatch(/residents of House 1 still go .*:\nAlert Configuration\n/);

  written.length = 0;
  await house.save({ portfolio_id: null });
  expect(written).toEqual(['PUT property 1']);
});

test('no rule of opting out outlives its switch, nor comes without it', async () => {
  const stored = { id: 1, name: 'House', location_tracking: 1, allow_optout: 1, opt_out_in: 'opt-in' };
  // The stored rule is "opt-in", so null can come back only if the save itself sent it.
  connect({ send: (_, { body }) => Response.json({ ...stored, ...(body ? JSON.parse(String(body)) : {}) }) });
  const unread = () => recordOf('Corvanta.Property', { id: 1 });
  const ruleAfter = async (values: Row, house = unread()) => (await house.save(values)).get('opt_out_in');

  expect(await ruleAfter({ allow_optout: 0 }, await unread().fetch())).toBeNull();
  expect(await ruleAfter({ location_tracking: 0 }, await unread().fetch())).toBeNull();
  expect(await ruleAfter({ name: 'New', opt_out_in: 'opt-in' }, recordOf('Corvanta.Property'))).toBeNull();
  expect(await ruleAfter({ name: 'Other' }, await unread().fetch())).toBe('opt-in');
  // This record was never fetched, so its switch is unknown, which does not count as off, and the
  // rule goes through.
  expect(await ruleAfter({ opt_out_in: 'opt-in' })).toBe('opt-in');
});
