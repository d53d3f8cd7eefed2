import { expect, test } from 'vitest';
import { recordOf } from '../../lib/data';
import '../model';
import administration from './event';

test('an event joins the portfolios of the properties that an administrator picks for it', () => {
  const [one, other] = [7, 8].map(portfolio_id => ({ id: portfolio_id, portfolio_id }));
  const event = recordOf('Corvanta.Event', { portfolios: [7], _property_id: one, _propertys: [one, other] });
  administration.beforeSave(event);
  expect(event.get('portfolios')).toEqual([7, 8]);
});
