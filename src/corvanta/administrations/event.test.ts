import { expect, test } from 'vitest';
import { recordOf } from '../../lib/data';
import '../model';
import administration from './event';

test('an event joins the portfolios of the properties that an administrator picks for it', async () => {
  const [one, other] = [7, 8].map(portfolio_id => ({ id: portfolio_id, portfolio_id }));
  const event = recordOf('Corvanta.Event', { portfolios: [7], _property_id: one, _propertys: [one, other] });
  await administration.beforeSave(event);
  expect(event.get('portfolios')).toEqual([7, 8]);
});

test('an event that an administrator gives to another property leaves the former one, unless its list was changed too', async () => {
  const [former, other, third] = [1, 2, 3].map(id => ({ id, portfolio_id: id + 6 }));
  const stored = { property_id: 1, _property_id: former, propertys: [1], _propertys: [former], portfolios: [7] };
  const placesAfter = async (id: number, changes: object) => {
    const event = recordOf('Corvanta.Event').set({ id, ...stored }, { fromServer: true });
    administration.beforeForm(event);
    await administration.beforeSave(event.set({ _property_id: other, ...changes }));
    return [event.get('propertys'), event.get('portfolios')];
  };
  expect(await placesAfter(1, {})).toEqual([[2], [8]]);
  expect(await placesAfter(2, { _propertys: [former, third] })).toEqual([
    [1, 3],
    [7, 8, 9],
  ]);
});
