/*
 * Shows long lists of people, both through a list type defined once with its columns and through a
 * SuperList set up on the spot. Rows open into a form for the person, and the status column turns
 * a text into a look and an optional sign. The states for empty, loading and failed come from
 * setting up the collection itself, so they need no request.
 */
import antenna from '@tabler/icons/outline/antenna-bars-off.svg?raw';
import clock from '@tabler/icons/outline/clock.svg?raw';
import heartbeat from '@tabler/icons/outline/heartbeat.svg?raw';
import users from '@tabler/icons/outline/users.svg?raw';
import { html } from 'lit-html';
import { Form } from '../../lib/controls';
import { listOf, Refused, type AnyRecord } from '../../lib/data';
import { avatar, EmptyView, icon, list, SuperList } from '../../lib/views';
import { group } from '../example';
import { people } from '../people';

/**
 * Maps a status text to its look and, where there is one, its icon. A status found in the records
 * needs a key here, since the lookup below takes the result apart without checking it.
 */
const statuses: { [name: string]: { look: string; sign?: string } } = {
  Ok: { look: 'fine' },
  Late: { look: 'warn', sign: clock },
  Unknown: { look: 'quiet', sign: antenna },
  'Welfare Alert': { look: 'urgent', sign: heartbeat },
};

/**
 * An empty status is treated as Unknown both in the lookup and in the text shown. Ok has no sign,
 * so the expression yields undefined there and lit renders nothing in its place.
 */
function status(person: AnyRecord) {
  const { look, sign } = statuses[person.text('status') || 'Unknown']!;
  return html`<span class="status" data-look=${look}>${sign && icon(sign)}${person.text('status') || 'Unknown'}</span>`;
}

const nameOf = (person: AnyRecord) => `${person.text('firstname')} ${person.text('lastname')}`;
/**
 * Saving is off, so submitting this form sends nothing by its own doing.
 */
const personForm = (model: AnyRecord) => new Form({ model, fields: ['firstname', 'lastname', 'email'], save: false });

export const Residents = list<AnyRecord>({
  columns: [
    'firstname',
    'lastname',
    { key: 'house', heading: 'Property' },
    'room',
    'email',
    { key: 'status', cell: status, tip: 'What the last check has found' },
  ],
  search: (person, query) => person.text('email').includes(query.toLowerCase()),
  searchPlaceholder: 'Search',
  autoClearSearch: true,
  defaultOrder: 'id',
  singleExtendOnly: true,
  // The row is closed once the form reports that it is done; without this the form would have no
  // link back to the row that holds it.
  extendedView: ({ model }, row) => personForm(model).whenDone(() => row.close()),
  emptyView: () => new EmptyView({ picture: users }),
});

export const longLists = group({
  title: 'Long lists',
  note: 'SuperList, list',
  isWide: true,
  examples: {
    'ten thousand records': () => new Residents({ collection: people(10_000) }),
    'groups and selection': () =>
      new SuperList<AnyRecord>({
        collection: people(12),
        title: true,
        columns: [person => html`<span class="veska-person">${avatar(nameOf(person))}${nameOf(person)}</span>`, 'room', status],
        sort: ['Name', 'Room', 'Status'],
        groupBy: 'house',
        multiEdit: true,
        search: 'lastname',
        searchPlaceholder: 'Last name',
        searchButton: true,
        switchFilter: 'active',
        switchToggle: false,
        // Unlike the extended row above, this form gets no whenDone handler here, so closing it is
        // left to the list.
        createView: ({ model }) => personForm(model),
      }),
    empty: () => new Residents({ collection: listOf('Core.Member') }),
    // The flag is set on the collection before the list view is built, so the view meets it at its
    // first rendering. Nothing clears it, and the example stays in this state.
    loading: () => new Residents({ collection: Object.assign(listOf('Core.Member'), { isLoading: true }) }),
    // The problem is a Refused with status 503, an empty body and a status text, set on the
    // collection in the same way as the loading flag.
    failed: () =>
      new Residents({ collection: Object.assign(listOf('Core.Member'), { problem: new Refused(503, {}, 'Service Unavailable') }) }),
  },
});
