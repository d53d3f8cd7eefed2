import { recordOf } from '../../lib/data';
import { compareIds, type Id } from '../../lib/entity';
import { shared } from './shared';

/** Puts one portfolio in scope. One that is not the person's leaves none in scope. */
export function narrowToPortfolio(id: Id) {
  const { currentPortfolios, currentProperties, currentEvents } = shared;
  const portfolio = currentPortfolios.get(id);
  const belongs = (record: { get(key: 'portfolio_id'): Id | null }) => !!portfolio && compareIds(record.get('portfolio_id'), id);
  shared.currentPortfolio = portfolio ?? recordOf('Corvanta.Portfolio');
  shared.currentFilteredProperties.reset(currentProperties.models.filter(belongs));
  shared.currentFilteredEvents.reset(currentEvents.models.filter(event => portfolio && event.isOfferedIn(id)));
}
