import { action, listOf, once, type EntityList } from '../lib/data';
import { isOn, type Id, type Row } from '../lib/entity';
import type { Post } from './records';
import { creatorKeys } from './shared-fields';
import { shared, type SharedState } from './state';

const withTargets = ['feature_image', 'propertys', 'portfolios'] as const;
const libraries = new WeakMap<SharedState, () => Promise<EntityList<'Corvanta.Event'>>>();

/** Fills `currentEvents` with those between the two days, and with the library. Without a property: of all that the person sees. */
export async function fetchPropertyEvents(property_id: Id | null | undefined, calendarStart: string, calendarEnd: string) {
  const { currentEvents } = shared;
  const expand = [...withTargets, 'has_images', 'has_images.image'] as const;
  const [library] = await Promise.all([
    libraryEvents(),
    currentEvents.fetch({ where: { property_id }, expand, params: { calendarStart, calendarEnd } }),
  ]);
  currentEvents.add(library.models);
}

/** Fills `currentPosts`, the library among them. Side by side, so that the posts of the place that was asked for last win. */
export async function fetchPropertyPosts(property_id?: Id | null) {
  const { currentPosts } = shared;
  const expand = [...withTargets, ...creatorKeys];
  const isInLibrary = (post: Post) => isOn(post.get('is_library'));
  const library = listOf('Corvanta.Post', currentPosts.models.filter(isInLibrary)); // What is known of it stays until it has come again.
  const join = () => currentPosts.set([...currentPosts.models.filter(post => !isInLibrary(post)), ...library.models]);
  await Promise.all([
    library.fetch({ where: { is_library: 1 }, expand }).then(join),
    currentPosts.fetch({ where: { propertys: property_id }, expand }).then(join),
  ]);
}

const universitiesOf = action<{ id: Id }, Row[]>({ method: 'GET', path: '/custom/corvanta/corvantastudent/universitiesByProperty/:id' });

export async function universitiesByProperty(id: Id) {
  const universities = (shared.specificUniversities = listOf('Corvanta.University'));
  return universities.reset(await universitiesOf({ id }), { fromServer: true });
}

/** The templates of the event library, asked for once. */
export function libraryEvents(state = shared) {
  const query = { where: { is_library: 1 }, expand: ['feature_image', 'has_images', 'has_images.image'] } as const;
  if (!libraries.has(state))
    libraries.set(
      state,
      once(() => listOf('Corvanta.Event').fetch(query)),
    );
  return libraries.get(state)!();
}
