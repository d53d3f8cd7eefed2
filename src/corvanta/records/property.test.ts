import { expect, test, vi } from 'vitest';
import { connect, recordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { alert } from '../../lib/views';
import '.';

vi.mock('../../lib/views', async original => ({ ...(await original()), alert: vi.fn() }));

test('where the server sees to nothing else, the client brings the team along and drops the nameless portfolio', async () => {
  const houses = [1, 2].map(id => ({ id, name: `House ${id}`, portfolio_id: 5 }));
  const team = [
    { id: 3, member_name: 'Ida', portfolio_id: 5, propertys: [1], _propertys: [houses[0]] },
    { id: 4, member_name: 'Hal', portfolio_id: 5, propertys: [1, 2], _propertys: houses },
  ];
  const rows: { [kind: string]: Row[] } = { property: houses, teammember: team, portfolio: [{ id: 5, name: null, has_propertys: [] }] };
  const written: string[] = [];
  connect({
    send(address, { method, body }) {
      const [, kind, id] = /corvanta\/corvanta(\w+)\/api\/?(\d*)/.exec(address)!;
      const sent = body ? JSON.parse(String(body)) : undefined;
      if (method !== 'GET') written.push(`${method} ${kind} ${id} ${sent?.portfolio_id ?? ''}`.trim());
      const found = id ? { ...rows[kind!]!.find(row => row.id === Number(id)), ...sent } : rows[kind!];
      return Response.json(found);
    },
  });
  const house = await recordOf('Corvanta.Property', { id: 1 }).fetch();
  await house.save({ portfolio_id: 6 });
  expect(written).toEqual(['PUT property 1 6', 'PUT teammember 3 6', 'DELETE portfolio 5']);
  expect(vi.mocked(alert).mock.lastCall![0]).toMatch(/another property there:\nHal$/);

  written.length = 0;
  await house.save({ portfolio_id: null });
  expect(written).toEqual(['PUT property 1']);
});
