import { config } from '../../lib/config';
import {
  briefly,
  listOf,
  quietly,
  recordOf,
  Refused,
  unlessClosed,
  vent,
  within,
  type AnyRecord,
  type Query,
  type RecordOf,
} from '../../lib/data';
import { compareIds, isOn, type Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { session } from '../../lib/session';
import { inAlphabet } from '../../lib/text';
import { afterLease } from '../values';
import { addClassToBody, getAndSetCurrentColourForCurrentProperty } from './colour';
import { shared, type RoleRecord, type SharedState } from './shared';

/** The app has nothing to show to a member who is neither a resident, nor of the firm's staff, nor a corporate manager. */
export class NoRole extends Refused {
  constructor() {
    super(403, { message: 'There is nothing in the app for this account.' });
  }
}

const hour = 3_600_000;

/** Waits for the others, too, where one of them fails: what has come is shown. */
async function all(asked: readonly Promise<unknown>[]) {
  await Promise.allSettled(asked);
  await Promise.all(asked);
}

/** First who the member is, then all else: a welfare question waits for the first alone. */
export async function globalFetch(state: SharedState) {
  const role = await fetchRole(state);
  if (state !== shared) return; // The second round would be asked in somebody else's name.
  if (!role && config.isApp) throw new NoRole();
  state.currentUser = role && sameAs(state.currentUser, role);
  vent.trigger('trigger:corvanta:person', state);
  state.memberPicture = within(5000, fetchMemberPicture(state.member));
  if (state.resident) return enoughOf(fetchStudentAll(state, state.resident), state);
  const lists = role ? [state.currentRegions, state.currentUniversities] : [state.currentRegions];
  await Promise.all([...lists.map(list => list.refresh({}, briefly())), role && fetchPlacesOf(role, state)]);
}

/** Nobody begins with more than five seconds of waiting for what they can go on without. It goes to its screens when it comes. */
export function enoughOf(coming: Promise<unknown>, state: SharedState) {
  if (state.filledAt) return coming;
  coming.catch(() => (state.filledAt = 1)); // Long ago: the next screen asks for its own again.
  return within(5000, coming);
}

export async function fetchLoggedOutStudentEvents(state = shared) {
  const events = state.currentEvents;
  const query = publishedEvents({}, { recent: 1 }, ['property_id', 'portfolios']);
  const isShown = (event: RecordOf<'Corvanta.Event'>) => isOn(event.get('is_published')) && !event.hasFinished(new Date(Date.now() - hour));
  await all([
    state.currentRegions.fetch({}, briefly()),
    fetchPortfoliosAndProperties(state, [], briefly()),
    events.fetch(query, briefly()).then(() => events.set(events.models.filter(isShown))),
  ]);
}

/** The events of the resident's property, and those elsewhere that they have booked: enough for coming back to the event board. */
export function fetchStudentEvents(state = shared) {
  const property_id = state.resident?.get('property_id');
  const query = publishedEvents({ property_id }, { recent: 1 }, ['attendance_status', 'property_id']);
  return state.currentEvents.fetch({ ...query, matchesNothing: !property_id }, briefly());
}

export const fetchStudentPosts = (state = shared) => state.currentPosts.fetch(residentPosts, briefly());

/** The resident's property with its links, logo and colour: enough for coming back to the home screen. */
export async function fetchStudentProperty(state = shared) {
  const { resident, currentProperty } = state;
  const id = resident?.get('property_id');
  try {
    if (!id) return;
    // Its name came with the resident, and nothing of a house that they have left may stand beside it.
    const named = resident!.related('property_id')?.attributes;
    if (!compareIds(currentProperty.id, id)) currentProperty.set({ ...currentProperty.entity.initial, ...named, id }, { fromServer: true });
    await currentProperty.fetch({ expand: ['links', 'logo'] }, briefly());
  } finally {
    const colour = getAndSetCurrentColourForCurrentProperty(state);
    if (state === shared) addClassToBody(colour);
  }
}

/** The picture is not worth a failure: without it the person's initials are shown. */
export async function fetchMemberPicture(member?: AnyRecord) {
  if (!member?.id) return;
  await member.fetch({ expand: ['image'] }, briefly()).then(
    () => member.attributes.image === undefined && member.set({ image: 0 }), // The server expects the field in every save.
    problem => getLogger('VESKA.Corvanta').warn('The picture did not come', problem),
  );
}

/**
 * A member with several roles has the first of these. In the app, which is made for residents, that is a resident as long as their lease
 * lasts: nowhere else do they answer welfare checks. A failed lookup is a failure, never the lack of a role.
 */
async function fetchRole(state: SharedState): Promise<RoleRecord | undefined> {
  const where = { member_id: session.member.id };
  if (!where.member_id) return;
  const asResident = recordOf('Corvanta.Student').fetch({ where, expand: ['member_id', 'property_id'] }, quietly);
  // A server may refuse to look for a manager among the residents.
  const inApp = config.isApp && asResident.then(found => !!found.id && !afterLease(found), unlessClosed);
  if (state.resident && (await inApp)) return asResident;
  const lookups = [
    recordOf('Corvanta.CorporateManager').fetch({ where, expand: ['member_id'] }, quietly),
    recordOf('Corvanta.PelbrookStaff').fetch({ where, expand: ['member_id'] }, quietly),
    asResident,
  ] as const;
  // Once a role is found, nobody waits for the others.
  void Promise.allSettled(lookups);
  if (await inApp) return asResident;
  for (const lookup of lookups) {
    const record = await lookup;
    if (record.id) return record;
  }
}

/** The known record, brought up to date, if it is the one that was found: screens that show it go on showing it. */
function sameAs(known: RoleRecord | undefined, found: RoleRecord) {
  if (known?.entity !== found.entity || !compareIds(known.id, found.id)) return found;
  (known as AnyRecord).merge(found, { fromServer: true });
  return known;
}

function fetchPlacesOf(role: RoleRecord, state: SharedState) {
  return role.entity.name === 'Corvanta.PelbrookStaff'
    ? fetchPelbrookStaffProperties(role.id!, state)
    : fetchPortfoliosAndProperties(state, ['logo']);
}

/** The properties that they look after and those of their portfolios, with the portfolios that all of these lie in. */
async function fetchPelbrookStaffProperties(id: Id, state: SharedState) {
  const propertiesBy = (where: Query<'Corvanta.Property'>['where'], ...more: 'portfolio_id'[]) =>
    listOf('Corvanta.Property').fetch({ where, expand: ['logo', ...more] }, quietly);
  const [own, portfolios] = await Promise.all([
    propertiesBy({ staffs: id }, 'portfolio_id'),
    listOf('Corvanta.Portfolio').fetch({ where: { pelbrook_staff_id: id } }, quietly),
  ]);
  const others = await Promise.all(portfolios.models.map(portfolio => propertiesBy({ portfolio_id: portfolio.id })));
  const around = own.models.flatMap(property => property.related('portfolio_id') ?? []);
  state.currentPortfolios.set(eachOnceByName([...around, ...portfolios]), { fromServer: true });
  state.currentProperties.set(eachOnceByName([own, ...others].flatMap(list => list.models)), { fromServer: true });
}

const eachOnceByName = (records: readonly AnyRecord[]) =>
  [...new Map(records.map(record => [record.id, record])).values()].sort((one, other) => inAlphabet(one.text('name'), other.text('name')));

/** Fetches every place that the server shows: for a corporate manager, and for a visitor, who sees no logos. */
const fetchPortfoliosAndProperties = (state: SharedState, expand: 'logo'[], options = quietly) =>
  Promise.all([state.currentPortfolios.fetch({}, options), state.currentProperties.fetch({ expand }, options)]);

async function fetchStudentAll(state: SharedState, resident: RecordOf<'Corvanta.Student'>) {
  const property_id = resident.get('property_id');
  const portfolio_id = resident.related('property_id')?.get('portfolio_id');
  // No screen of a resident shows these, and after a notice thousands of phones wake together.
  const others = state.currentPortfolios.get(portfolio_id) ? [] : [state.currentRegions, state.currentPortfolios, state.currentRoles];
  const finished = publishedEvents({ portfolio_id, shared_on_mobile_app: 1 }, { ended_last_60: 1 }, ['attendance_status']);
  await all([
    fetchStudentEvents(state),
    fetchStudentProperty(state),
    fetchStudentPosts(state),
    state.currentFinishedEvents.fetch({ ...finished, matchesNothing: !portfolio_id }, briefly()),
    state.alertMessages.fetch({ where: { property_id }, matchesNothing: !property_id }, briefly()),
    state.currentUniversities.fetch({}, briefly()),
    ...others.map(list => list.fetch({}, briefly())),
  ]).finally(() => {
    state.currentPortfolio = state.currentPortfolios.get(portfolio_id) ?? recordOf('Corvanta.Portfolio');
  });
}

const residentPosts: Query<'Corvanta.Post'> = {
  where: { is_published: 1 },
  expand: ['feature_image', 'event_id'],
  sort: 'modified',
  direction: 'DESC',
  params: { student_session_posts: 1, ended_last_30: 1 },
};

type Events = Required<Omit<Query<'Corvanta.Event'>, 'matchesNothing'>>;

const publishedEvents = (where: Events['where'], params: Events['params'], expand: Events['expand']): Events => ({
  where: { ...where, is_published: 1, is_library: 0 },
  expand: ['feature_image', 'has_images', 'has_images.image', ...expand],
  sort: 'start',
  direction: 'ASC',
  params: { ...params, past_publish_date: 1 },
});
