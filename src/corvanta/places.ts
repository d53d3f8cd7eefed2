import type { RecordOf } from '../lib/data';
import { compareIds } from '../lib/entity';
import { shared } from './state';

export type Portfolio = RecordOf<'Corvanta.Portfolio'>;
export type Property = RecordOf<'Corvanta.Property'>;

/** What a portfolio without a name is called: it only holds a property that belongs to no real one. */
export const noPortfolioText = 'No portfolio';

export const realPortfoliosOnly = (portfolio: Portfolio) => !!portfolio.get('name');

/** Whether the property belongs to no real portfolio, only to a nameless one that stands for it. */
export function nonPortfolioProperty(property: Property) {
  const portfolio = shared.currentPortfolios.get(property.get('portfolio_id'));
  return !!portfolio && !realPortfoliosOnly(portfolio);
}

export const propertiesOf = (portfolio: Portfolio) =>
  shared.currentProperties.models.filter(property => compareIds(property.get('portfolio_id'), portfolio.id));

export const addressFromProperty = (property: Property) =>
  (['address', 'suburb', 'state', 'postcode'] as const)
    .map(key => property.get(key))
    .filter(Boolean)
    .join(', ');
