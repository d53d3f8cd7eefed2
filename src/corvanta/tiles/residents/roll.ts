import { briefly, draft, once, pagedListOf, quietly, type Query } from '../../../lib/data';
import { date, flag, number, text, type Id } from '../../../lib/entity';
import { allPromise } from '../../state';
import { residentStatusEnum } from '../../values';
import type { Resident } from './given';

export type ListType = 'residents' | 'registration' | 'sign in' | 'signed in';
type Wanted = Query<'Corvanta.Student'>;

const filterFields = {
  property_id: number(),
  university_id: number(),
  lease_start: date(),
  lease_end: date(),
  over_18: flag(),
  under_18: flag(),
};
const usualOrder = { sort: 'Member.lastname', direction: 'ASC' } as const;
const searchField = () => draft('ResidentsSearch', { fields: { query: text() } });

/** The residents that the tile lists, and what they were asked for by. It outlives the tile's screens. */
export class Roll {
  readonly residents = pagedListOf('Corvanta.Student', { mode: 'infinite', pageSize: 25 });
  /** Filter and status narrow only the list that shows them: hidden, they would keep somebody off the sign-in list. */
  readonly filter = draft('ResidentsFilter', { fields: filterFields });
  status?: string;
  /** Fetches the shared universities, properties and guardians afresh, once for each tile. No screen needs that today. */
  readonly loadResidentData = once(async () => {
    const { currentUniversities, currentProperties, currentGuardians } = await allPromise();
    await Promise.all([currentUniversities, currentProperties, currentGuardians].map(list => list.fetch(undefined, quietly)));
  });

  /** Where the list stands, for whoever comes back to it from a resident's page. */
  readonly scrolled = { top: 0 };
  /** Why the list is older than it should be. Another try behind a server that hangs takes half of each minute, and is no answer yet. */
  problem?: unknown;

  private propertyIds?: readonly Id[];
  private type: ListType = 'residents';
  /** What stands in the search field of each list. */
  private readonly searches = new Map<ListType, ReturnType<typeof searchField>>();
  /** Once the filter is used, its property stands in place of those of the address, and none stands for all. */
  private isFiltered = false;
  private answered?: object;
  /** Residents added here less those deleted, since the server last counted. */
  private uncounted = 0;

  /** `lookedAfter` gives the ids of all the person's properties. */
  constructor(private readonly lookedAfter: () => readonly Id[]) {
    this.residents.on('destroy', () => this.uncounted--);
    this.residents.on('sync', synced => synced === this.residents && this.noteAnswer());
    // Under a status or a search that they were not asked for, the former rows would pass for its answer.
    this.residents.on('error', (failed, problem) => {
      if (failed !== this.residents) return;
      this.problem = problem;
      if (!this.isAnswered) this.residents.keepOnlyPinned();
    });
  }

  /** The rows are those of what is chosen now. */
  get isAnswered() {
    return this.answered === this.residents.query;
  }
  get total() {
    return this.residents.state.totalRecords + this.uncounted;
  }
  /** More are listed than the address names. */
  get isWidened() {
    return this.isFiltered && !!this.propertyIds && !this.filter.get('property_id');
  }

  get filtersInUse() {
    const { property_id, ...others } = this.chosen();
    return [property_id !== this.soleProperty && property_id, ...Object.values(others)].filter(Boolean).length;
  }

  private get soleProperty() {
    return this.propertyIds?.length === 1 ? Number(this.propertyIds[0]) : undefined;
  }

  get loadText() {
    const { residents, total } = this;
    if (!residents.hasNextPage()) return `Showing ${total}/${total} residents. No more residents to load.`;
    const loaded = residents.state.currentPage * residents.state.pageSize + this.uncounted;
    return `Showing ${loaded}/${total} residents. Scroll to load more residents.`;
  }

  /** Lists the residents of these properties, or of all that the person looks after. Without a type it lists none, as for guardians. */
  open(propertyIds: readonly Id[] | undefined, type: ListType | undefined) {
    if (String(propertyIds) !== String(this.propertyIds)) this.searches.clear();
    this.propertyIds = propertyIds;
    return this.changeTab(type);
  }

  /** A list begins within the address. Whoever comes back to the same one finds it searched and in the order that they chose. */
  changeTab(type: ListType | undefined) {
    if (!type) return;
    const order = this.answered && type === this.type ? this.asked : usualOrder;
    this.type = type;
    this.isFiltered = false;
    // Where both ages were ticked, the other one left alone would hide the minors.
    const over_18 = this.filter.get('under_18') ? null : this.filter.get('over_18');
    this.filter.set({ property_id: this.soleProperty ?? null, under_18: null, over_18 });
    const query = this.query(order);
    if (this.isAnswered && JSON.stringify(query) === JSON.stringify(this.residents.query)) return this.catchUp();
    this.residents.reset();
    this.scrolled.top = 0;
    return this.residents.fetch(query, briefly());
  }

  /** Holds the text of a list's search field. Whatever is asked next takes it along, sent or not. */
  searchOf(type: ListType) {
    if (!this.searches.has(type)) this.searches.set(type, searchField());
    return this.searches.get(type)!;
  }

  searchFor(query: string) {
    this.searchOf(this.type).set({ query });
    return this.refresh();
  }

  /** Any other text stands for all of them. */
  showStatus(status: string) {
    this.status = Object.values<string>(residentStatusEnum).includes(status) ? status : undefined;
    return this.refresh();
  }

  applyFilter() {
    this.isFiltered = true;
    return this.refresh();
  }

  clearFilter() {
    this.filter.clear();
    return this.applyFilter();
  }

  /** Fetches the next page. After a failure also those before it: they may be what could not be read. */
  loadMore() {
    return this.residents.problem ? this.catchUp(1) : this.residents.getNextPage(briefly());
  }

  /** Reads again what is listed, and as many pages more, or what could not be read at all. */
  catchUp(more = 0) {
    const { residents } = this;
    if (this.isAnswered && !residents.isLoading) return residents.getPagesUpTo(residents.state.currentPage + more, briefly());
    return residents.problem && this.refresh();
  }

  refresh() {
    return this.residents.fetch(this.query(this.asked), briefly());
  }

  /** First in the list, whatever its order: staff want to see that it has worked. */
  add(resident: Resident) {
    this.uncounted++;
    this.residents.add(resident, { at: 0 });
  }

  private get asked() {
    return this.residents.query as Wanted; // Only queries of residents are put there.
  }

  private noteAnswer() {
    this.answered = this.residents.query;
    this.problem = undefined;
    this.uncounted = 0;
    // An open row stays when its resident no longer has the status that is listed. They may be calling for help.
    for (const resident of this.residents.leftOut) resident.fetch({ expand: ['member_id'] }, briefly()).catch(() => {});
  }

  private query({ sort, direction }: Wanted): Wanted {
    const { type, propertyIds } = this;
    const { property_id, university_id, ...params } = type === 'residents' ? this.chosen() : {};
    const named = this.isFiltered ? property_id && [property_id] : propertyIds;
    const properties = named || this.lookedAfter();
    return {
      where: { property_id: properties, university_id },
      matchesNothing: !properties.length,
      params: {
        general_search: this.searchOf(type).text('query').trim(),
        ...params,
        ...(type === 'residents' && { curfew_status: this.status }),
        ...(type === 'sign in' && { under_18: true }),
        ...(type === 'signed in' && { signed_in_today: true }),
      },
      expand: ['member_id', 'guardians'],
      sort,
      direction,
    };
  }

  private chosen(): { [key: string]: Id | undefined } {
    const keys = Object.keys(filterFields) as (keyof typeof filterFields)[]; // `Object.keys` forgets them.
    const chosen = Object.fromEntries(keys.map(key => [key, this.filter.get(key) || undefined]));
    // Both together are everybody, also those without a date of birth.
    return chosen.over_18 && chosen.under_18 ? { ...chosen, over_18: undefined, under_18: undefined } : chosen;
  }
}
