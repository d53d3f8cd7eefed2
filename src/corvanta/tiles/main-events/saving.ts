import { listOf, madeOnce, type SaveOptions } from '../../../lib/data';
import { compareIds, type Id } from '../../../lib/entity';
import { shownFromNow } from '../../events/dates';
import type { Property } from '../../places';
import type { Event } from '../../records';
import { creatorKeyOf, creatorKeys } from '../../shared-fields';
import { shared } from '../../state';
import { portfoliosAround } from '../../targets';
import { libraryEvents } from '../../staff-lists';

/** Stores what was changed in a working copy. What another tab or a colleague has changed meanwhile is kept. */
export function saveEvent(draft: Event, options?: SaveOptions) {
  const expand = ['feature_image', 'propertys', 'portfolios', 'has_images', 'has_images.image'];
  // What is sent says whether it is published: a colleague may have done that since.
  return draft.save({}, { expand, amend: body => ({ ...body, ...shownFromNow(draft.another(body)) }), ...options });
}

/** Stores a new event or template in the name of whoever is signed in. */
export function createEvent(draft: Event) {
  const own = creatorKeyOf(shared.currentUser);
  // A copy comes with the creator of its original.
  return saveEvent(draft.set(Object.fromEntries(creatorKeys.map(key => [key, key === own ? shared.currentUser!.id : null]))));
}

export const enterInLibrary = async (template: Event) => (await libraryEvents()).add(template);

/** The lists say where an event is offered. It belongs to the one property, or to the portfolio whose properties are all among them. */
export function aimAt(event: Event, properties: readonly Property[]) {
  const portfolios = portfoliosAround(properties, event);
  const isForAll = properties.length > 1 && portfolios.length === 1 && areWhole(portfolios[0]!, properties);
  return event.set({
    _propertys: listOf('Corvanta.Property', properties),
    portfolios,
    property_id: properties.length === 1 ? properties[0]!.id : null,
    portfolio_id: isForAll ? portfolios[0] : null,
  });
}

/** Whether these are all properties of a portfolio. Who looks after some of them only is not shown the others, and cannot know. */
function areWhole(portfolio: Id, properties: readonly Property[]) {
  const { currentUser, currentUserType, currentPortfolios, currentProperties } = shared;
  const seesAll = !currentUser || currentUserType === 'CorporateManager';
  const { pelbrook_staff_id, property_manager_id } = currentPortfolios.get(portfolio)?.attributes ?? {};
  const keeper = { PelbrookStaff: pelbrook_staff_id, PropertyManager: property_manager_id }[currentUserType as string];
  if (!seesAll && !compareIds(keeper, currentUser.id)) return false;
  const isAmong = (house: Property) => properties.some(({ id }) => compareIds(id, house.id));
  return currentProperties.models.every(house => !compareIds(house.get('portfolio_id'), portfolio) || isAmong(house));
}

/** How an event went, and where that was shared. On a copy, residents would read it as soon as the new event is over. */
const report = [
  'post_summary',
  'shared_on_website',
  'shared_on_mobile_app',
  'shared_on_facebook',
  'is_posted_facebook',
  'facebook_post_id',
];

/** An event like this one that is neither stored nor published: residents would all be told at once. Bookings, posts, photos and report stay with the original. */
export function unsavedCopyOf(event: Event) {
  const { propertys, portfolios } = event.attributes;
  const { fields } = event.entity;
  const plain = Object.keys(fields).filter(key => !fields[key]!.computed && fields[key]!.kind !== 'many' && !report.includes(key));
  const values = Object.fromEntries(plain.map(key => [key, event.get(key as 'name')]));
  const picture = event.related('feature_image') ?? undefined;
  return madeOnce(event.another({ ...values, is_published: 0, propertys, portfolios, _feature_image: picture }));
}
