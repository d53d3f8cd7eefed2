import missing from '@tabler/icons/outline/map-question.svg?raw';
import { html } from 'lit-html';
import { config } from '../lib/config';
import { recordOf } from '../lib/data';
import { leavePage, type Given } from '../lib/shell';
import { EmptyView, type AnyView } from '../lib/views';
import { addressOf, navigateTo, portfolioMenuPath } from './navigation';
import type { Property } from './places';
import { allPromise, narrowToPortfolio, shared } from './state';

/** The places that a staff page is about: all of the person's, one portfolio or one property. */
export interface Scope {
  isCorporateMode: boolean;
  isCorporateManager: boolean;
  isPortfolio: boolean;
  /** The id of the portfolio or the property. */
  selectedId: number | null;
  scopedProperties: readonly Property[];
}

type Page = (scope: Scope, given: Given) => AnyView | Promise<AnyView>;

/** The routes of a staff page that has a scope. Its tile needs `allPromise`. */
export function scopeRoutes(page: Page) {
  const show = (scopeOf: (id: number) => Scope | undefined) => async (given: Given & { id?: string }) => {
    await placesOfPerson();
    const scope = scopeOf(parseInt(given.id ?? ''));
    return scope ? page(scope, given) : unknownPlace();
  };
  return {
    '': redirectToMenu,
    corporate: show(corporateScope),
    ':userType/portfolio/:id': show(portfolioScope),
    ':userType/property/:id': show(propertyScope),
  };
}

/** Sees to it that the places are known. An administrator has no role with which they would have come. */
export async function placesOfPerson() {
  const { currentUser, currentPortfolios, currentProperties, currentUniversities } = await allPromise();
  if (currentUser || currentProperties.length) return;
  await Promise.all([currentPortfolios.fetch(), currentProperties.fetch(), currentUniversities.refresh()]);
}

export const redirectToMenu = ({ tile }: Given) => redirect(tile, portfolioMenuPath);

/** A route that stands for a section of the portal, for the portfolio or the property that it names. */
export function leadTo(section: string, kind: 'Portfolio' | 'Property') {
  return async ({ tile, id }: Given & { id: string }) => {
    await allPromise();
    redirect(tile, addressOf(section, recordOf(`Corvanta.${kind}`, { id: parseInt(id) || 0 })));
  };
}

/** Goes on to another address. Back skips the one that only leads there. The app opens the portal beside it, and stays where it was. */
function redirect(tile: Given['tile'], path: string) {
  if (tile.isPreview) return;
  if (!config.isApp) return location.replace(path);
  navigateTo(path);
  leavePage();
}

export function corporateScope(): Scope {
  const scopedProperties = shared.currentProperties.models;
  return { isCorporateMode: true, isCorporateManager: true, isPortfolio: false, selectedId: null, scopedProperties };
}

function portfolioScope(id: number) {
  narrowToPortfolio(id);
  if (shared.currentPortfolio.isNew()) return;
  return { ...placeScope(id, shared.currentFilteredProperties.models), isPortfolio: true };
}

function propertyScope(id: number) {
  const property = shared.currentProperties.get(id);
  if (!property) return;
  shared.currentProperty = property;
  shared.currentPortfolio = shared.currentPortfolios.get(property.get('portfolio_id')) ?? recordOf('Corvanta.Portfolio');
  return placeScope(id, [property]);
}

function placeScope(selectedId: number, scopedProperties: readonly Property[]): Scope {
  const isCorporateManager = shared.currentUserType === 'CorporateManager';
  return { isCorporateMode: false, isCorporateManager, isPortfolio: false, selectedId, scopedProperties };
}

export const unknownPlace = () =>
  new EmptyView({
    text: 'This is not one of your portfolios or properties.',
    picture: missing,
    actions: html`<button type="button" class="button secondary" @click=${() => navigateTo(portfolioMenuPath)}>Choose another</button>`,
  });
