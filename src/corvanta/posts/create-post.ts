import { listOf, vent, type AnyRecord, type EntityList } from '../../lib/data';
import { isOn, type Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { alert, reportFailure } from '../../lib/views';
import type { Post } from '../records';
import { creatorKeyOf, creatorKeys } from '../shared-fields';
import { shared } from '../state';
import { portfoliosAround } from '../targets';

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
  isPortfolio?: boolean;
  /** The portfolio or property in scope. */
  selectedId?: Id | null;
  /** Is handed the outcome, which whoever raised the event on a bus would not learn otherwise. */
  follow?(isSaved: Promise<boolean>): void;
}

type Properties = EntityList<'Corvanta.Property'>;
type Residents = EntityList<'Corvanta.Student'>;

/** Aims a post at the selected properties or residents, saves it and adds it to the shared lists. Answers whether it was saved. */
export function createPost(options: PostFormOptions, selected: Properties | Residents) {
  const isSaved = aimAndSave(options, selected);
  options.follow?.(isSaved);
  return isSaved;
}

export function enterInLists(post: Post, { isCorporateManager, selectedId }: Partial<PostFormOptions>) {
  const isOutsideScope = isOn(post.get('is_library')) || (isCorporateManager && !Number(selectedId));
  if (!isOutsideScope) shared.currentFilteredPosts.add(post);
  shared.currentPosts.add(post);
}

async function aimAndSave(options: PostFormOptions, selected: Properties | Residents) {
  const { originalModel: post } = options;
  const recipient = shared;
  const isAimed = areResidents(selected) ? aimAtResidents(post, selected) : aimAtProperties(post, selected, options);
  if (!isAimed) return false;
  if (post.isNew()) nameCreator(post);
  if (!(await save(post))) return false;

  (post as AnyRecord).set({ _type: 'Ad' }); // A mark for the lists, and no field.
  if (recipient === shared) enterInLists(post, options);
  vent.trigger('trigger:postSuccessful', post);
  return true;
}

const areResidents = (targets: Properties | Residents): targets is Residents => targets.entity.name === 'Corvanta.Student';

/** Aims a post at residents, and never at their property instead: what is meant for a few would reach the whole house. */
function aimAtResidents(post: Post, residents: Residents) {
  if (!residents.length) return refuse('Please select a Resident for this Post.');
  post.set({ _students: listOf('Corvanta.Student', residents.models) });
  if (!isOn(post.get('is_scheduled'))) post.set({ is_published: 1 });
  return true;
}

function aimAtProperties(post: Post, selected: Properties, { isCorporateMode, isPortfolio }: PostFormOptions) {
  // A stored post without a property is a message to residents, and stays theirs.
  const needsNone = isOn(post.get('is_library')) || (!post.isNew() && !post.get('propertys')?.length);
  if (!selected.length && needsNone) return true;
  const { currentProperty, currentPortfolios } = shared;
  const inScope = currentProperty.id && !isCorporateMode && !isPortfolio ? [currentProperty] : [];
  const properties = selected.length ? selected.models : inScope;
  if (!properties.length) return refuse('Please select a Property for this Post.');

  const portfolios = portfoliosAround(properties, post);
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

/** The firm's own staff are named by the server. */
function nameCreator(post: AnyRecord) {
  const key = creatorKeyOf(shared.currentUser);
  if (key && key !== 'pelbrook_staff_id') post.set({ [`_${key}`]: shared.currentUser });
}

/** Saves the post, and returns true once that is done. What is wrong with it reaches its form through the record. */
async function save(post: Post) {
  const errors = post.validate();
  if (!errors) return post.save({}, { expand: ['feature_image', ...creatorKeys] }).then(() => true, reportFailure);
  getLogger('VESKA.Corvanta').error('Unable to save post model', errors);
}
