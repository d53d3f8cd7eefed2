import { config } from '../../lib/config';
import { recordOf, Refused, type AnyRecord, type Query, type RecordOf } from '../../lib/data';
import { compareIds, isOn, momentOf } from '../../lib/entity';
import { session } from '../../lib/session';
import { getAndSetCurrentColourForCurrentProperty } from './colour';
import { shared, type RoleRecord, type SharedState } from './shared';

/** The app has nothing to show to a member who is neither resident nor staff. */
export class NoRole extends Refused {
  constructor() {
    super(403, { message: 'This account belongs to no resident and no member of staff.' });
  }
}

/** Screens show the shape of what comes, and a refresh must not cover what is there. */
const quietly = { suppressSpinner: true };
const hour = 3_600_000;

/** Two rounds of requests: who the member is, then all that hangs on the answer. */
export async function globalFetch(state: SharedState) {
  const [role] = await Promise.all([fetchRole(), state.currentRegions.fetch({}, quietly)]);
  if (state !== shared) return; // The second round would be asked in somebody else's name.
  if (!role && config.isApp) throw new NoRole();
  state.currentUser = role && sameAs(state.currentUser, role);
  if (state.resident) await fetchStudentAll(state, state.resident);
  else if (role) await Promise.all([fetchPortfoliosAndProperties(state), state.currentUniversities.fetch({}, quietly)]);
}

export async function fetchLoggedOutStudentEvents(state = shared) {
  const events = state.currentEvents;
  const query = publishedEvents({}, { recent: 1 }, ['property_id', 'portfolios']);
  await Promise.all([state.currentRegions.fetch({}, quietly), fetchPortfoliosAndProperties(state), events.fetch(query, quietly)]);
  events.set(events.models.filter(event => isOn(event.get('is_published')) && Number(momentOf(event.get('end'))) + hour >= Date.now()));
}

/** The events of the resident's property: enough for coming back to the event board. */
export function fetchStudentEvents(state = shared) {
  const where = { property_id: state.resident?.get('property_id') ?? 0 };
  return state.currentEvents.fetch(publishedEvents(where, { recent: 1 }, ['attendance_status']), quietly);
}

export const fetchStudentPosts = (state = shared) => state.currentPosts.fetch(residentPosts, quietly);

/** The resident's property with its links, logo and colour: enough for coming back to the home screen. */
export async function fetchStudentProperty(state = shared) {
  const id = state.resident?.get('property_id');
  if (id) await state.currentProperty.set({ id }).fetch({ expand: ['links', 'logo'] }, quietly);
  getAndSetCurrentColourForCurrentProperty(state);
}

/** A member with several roles has the first of these. A failed lookup is a failure, never the lack of a role. */
async function fetchRole(): Promise<RoleRecord | undefined> {
  const where = { member_id: session.member.id ?? 0 };
  const found = await Promise.all([
    recordOf('Corvanta.CorporateManager').fetch({ where, expand: ['member_id.image'] }, quietly),
    recordOf('Corvanta.PelbrookStaff').fetch({ where, expand: ['member_id.image'] }, quietly),
    recordOf('Corvanta.Student').fetch({ where, expand: ['member_id.image', 'property_id'] }, quietly),
  ]);
  return found.find(record => record.id);
}

/** Screens that show the known record go on showing it. */
function sameAs(known: RoleRecord | undefined, found: RoleRecord) {
  if (known?.entity !== found.entity || !compareIds(known.id, found.id)) return found;
  (known as AnyRecord).merge(found, { fromServer: true });
  return known;
}

/** The server answers with those that the person may see. */
const fetchPortfoliosAndProperties = (state: SharedState) =>
  Promise.all([state.currentPortfolios.fetch({}, quietly), state.currentProperties.fetch({ expand: ['logo'] }, quietly)]);

async function fetchStudentAll(state: SharedState, resident: RecordOf<'Corvanta.Student'>) {
  // 0 finds nothing, where an empty filter would find everything.
  const property_id = resident.get('property_id') ?? 0;
  const portfolio_id = resident.related('property_id')?.get('portfolio_id') ?? 0;
  const finished = publishedEvents({ portfolio_id, shared_on_mobile_app: 1 }, { ended_last_60: 1 }, ['attendance_status']);
  await Promise.all([
    fetchStudentEvents(state),
    fetchStudentProperty(state),
    fetchStudentPosts(state),
    state.currentFinishedEvents.fetch(finished, quietly),
    state.alertMessages.fetch({ where: { property_id } }, quietly),
    state.currentPortfolios.fetch({}, quietly),
    state.currentRoles.fetch({}, quietly),
    state.currentUniversities.fetch({}, quietly),
  ]);
  state.currentPortfolio = state.currentPortfolios.get(portfolio_id) ?? recordOf('Corvanta.Portfolio');
}

const residentPosts: Query<'Corvanta.Post'> = {
  where: { is_published: 1 },
  expand: ['feature_image', 'event_id'],
  sort: 'modified',
  direction: 'DESC',
  params: { student_session_posts: 1, ended_last_30: 1 },
};

type Events = Required<Query<'Corvanta.Event'>>;

const publishedEvents = (where: Events['where'], params: Events['params'], expand: Events['expand']): Events => ({
  where: { ...where, is_published: 1, is_library: 0 },
  expand: ['feature_image', 'has_images', 'has_images.image', ...expand],
  sort: 'start',
  direction: 'ASC',
  params: { ...params, past_publish_date: 1 },
});
