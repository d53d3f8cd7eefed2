import { listOf, vent, type AnyRecord, type EntityList } from '../../lib/data';
import { isOn, type Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { alert, reportFailure } from '../../lib/views';
import type { Post } from '../records';
import { shared } from '../state';

declare module '../../lib/data/bus' {
  interface BusEvents {
    'trigger:postSuccessful': [post: Post];
  }
}

export interface PostFormOptions {
  originalModel: Post;
  /** The form runs in the corporate portal, where no property is in scope. */
  isCorporateMode?: boolean;
  isCorporateManager?: boolean;
  /** The portfolio or property in scope. */
  selectedId?: Id | null;
}

type Properties = EntityList<'Corvanta.Property'>;
type Residents = EntityList<'Corvanta.Student'>;

/** The firm's staff are named by the server. */
const creatorFields: { [role: string]: string } = {
  CorporateManager: 'corporate_manager_id',
  PropertyManager: 'property_manager_id',
  TeamMember: 'team_member_id',
};

/** Aims a post at the selected properties or residents, saves it and adds it to the shared lists. Answers whether it was saved. */
export async function createPost(options: PostFormOptions, selected: Properties | Residents) {
  const { originalModel: post, isCorporateManager, selectedId } = options;
  const { currentPosts, currentFilteredPosts } = shared;
  const isAimed = areResidents(selected) ? aimAtResidents(post, selected) : aimAtProperties(post, selected, options);
  if (!isAimed) return false;
  nameCreator(post);
  if (!(await save(post))) return false;

  (post as AnyRecord).set({ _type: 'Ad' }); // A mark for the lists, and no field.
  const isOutsideScope = isOn(post.get('is_library')) || (isCorporateManager && !Number(selectedId));
  if (!isOutsideScope) currentFilteredPosts.add(post);
  currentPosts.add(post);
  vent.trigger('trigger:postSuccessful', post);
  return true;
}

const areResidents = (targets: Properties | Residents): targets is Residents => targets.entity.name === 'Corvanta.Student';

/** It never falls back on the property: what is meant for a few would reach the whole house. */
function aimAtResidents(post: Post, residents: Residents) {
  if (!residents.length) return refuse('Please select a Resident for this Post.');
  post.set({ _students: listOf('Corvanta.Student', residents.models) });
  if (!isOn(post.get('is_scheduled'))) post.set({ is_published: 1 });
  return true;
}

function aimAtProperties(post: Post, selected: Properties, { isCorporateMode }: PostFormOptions) {
  if (!selected.length && isOn(post.get('is_library'))) return true;
  const { currentProperty, currentPortfolios } = shared;
  const inScope = currentProperty.id && !isCorporateMode ? [currentProperty] : [];
  const properties = selected.length ? selected.models : inScope;
  if (!properties.length) {
    refuse('Please select a Property for this Post.');
    return (['propertys', 'portfolios', 'students'] as const).some(key => post.get(key)?.length);
  }

  const portfolios = [...new Set(properties.flatMap(property => property.get('portfolio_id') ?? []))];
  post.set({ _propertys: listOf('Corvanta.Property', properties), portfolios });
  // The records stand only for all of the ids, never for some.
  const known = portfolios.flatMap(id => currentPortfolios.get(id) ?? []);
  if (known.length === portfolios.length) post.set({ _portfolios: listOf('Corvanta.Portfolio', known) });
  return true;
}

function refuse(message: string) {
  void alert(message);
  return false;
}

function nameCreator(post: AnyRecord) {
  const { currentUser, currentUserType = '' } = shared;
  const key = creatorFields[currentUserType];
  if (key) post.set({ [`_${key}`]: currentUser });
}

/** What is wrong with the post reaches its form through the record. */
async function save(post: Post) {
  const errors = post.validate();
  if (!errors) return post.save().then(() => true, reportFailure);
  getLogger('VESKA.Corvanta').error('Unable to save post model', errors);
}
