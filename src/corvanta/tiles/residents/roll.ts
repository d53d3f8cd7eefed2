import { draft, pagedListOf, type Query } from '../../../lib/data';
import { date, flag, number, type Id } from '../../../lib/entity';
import { residentStatusEnum } from '../../values';
import type { Resident } from './given';

export type ListType = 'residents' | 'registration' | 'sign in' | 'signed in';
type Wanted = Query<'Corvanta.Student'>;

const filterFields = {
  property_id: number(), university_id: number(), lease_start: date(), lease_end: date(), over_18: flag(), under_18: flag(),
};
const usualOrder = { sort: 'Member.lastname', direction: 'ASC' } as const;
/** The list shows that it is waiting, and stays usable meanwhile. */
const quietly = { suppressSpinner: true };
/** An empty filter would let everybody through. */
const nowhere = [0];

/** The residents that the tile lists, and what they were asked for by. It outlives the tile's screens. */
export class Roll {
  readonly residents = pagedListOf('Corvanta.Student', { mode: 'infinite', pageSize: 25 });
  /** Filter and status narrow only the list that shows them: hidden, they would keep somebody off the sign-in list. */
  readonly filter = draft('ResidentsFilter', { fields: filterFields });
  status?: string;

  private propertyIds?: readonly Id[];
  private type: ListType = 'residents';
  private search = '';
  private answered?: object;
  /** Residents added here less those deleted, since the server last counted. */
  private uncounted = 0;

  constructor() {
    this.residents.on('destroy', () => this.uncounted--);
    this.residents.on('sync', synced => synced === this.residents && this.noteAnswer());
    // Under a status or a search that they were not asked for, the former rows would pass for its answer.
    this.residents.on('error', () => this.isAnswered || this.residents.keepOnlyPinned());
  }

  /** The rows are those of what is chosen now. */
  get isAnswered() { return this.answered === this.residents.query; }
  get total() { return this.residents.state.totalRecords + this.uncounted; }
  get filtersInUse() { return Object.keys(filterFields).filter(key => this.filter.attributes[key]).length; }

  get loadText() {
    const { residents, total } = this;
    if (!residents.hasNextPage()) return `Showing ${total}/${total} residents. No more residents to load.`;
    const loaded = residents.state.currentPage * residents.state.pageSize + this.uncounted;
    return `Showing ${loaded}/${total} residents. Scroll to load more residents.`;
  }

  /** Without ids, all properties that the person looks after. Without a type nothing is listed, as on the Guardians tab. */
  open(propertyIds: readonly Id[] | undefined, type: ListType | undefined) {
    if (this.answered && String(propertyIds) !== String(this.propertyIds)) this.filter.unset('property_id');
    this.propertyIds = propertyIds;
    return this.changeTab(type);
  }

  async changeTab(type: ListType | undefined) {
    if (!type) return;
    this.type = type;
    this.search = '';
    const query = this.query(usualOrder);
    if (JSON.stringify(query) !== JSON.stringify(this.residents.query)) this.residents.reset();
    await this.residents.fetch(query, quietly);
  }

  searchFor(text: string) {
    this.search = text;
    return this.refresh();
  }

  /** Any other text stands for all of them. */
  showStatus(status: string) {
    this.status = Object.values<string>(residentStatusEnum).includes(status) ? status : undefined;
    return this.refresh();
  }

  clearFilter() {
    this.filter.clear();
    return this.refresh();
  }

  refresh() { return this.residents.fetch(this.query(this.residents.query as Wanted), quietly); } // Only queries of residents are put there.

  /** Also the way on after a failure, whichever page it was that failed. */
  loadMore() { return this.isAnswered ? this.residents.getNextPage(quietly) : !this.residents.isLoading && this.refresh(); }

  /** First in the list, whatever its order: staff want to see that it has worked. */
  add(resident: Resident) {
    this.uncounted++;
    this.residents.add(resident, { at: 0 });
  }

  private noteAnswer() {
    this.answered = this.residents.query;
    this.uncounted = 0;
  }

  private query({ sort, direction }: Wanted): Wanted {
    const { type, propertyIds } = this;
    const narrowed = type === 'residents' ? this.narrowing() : {};
    const { property_id = propertyIds?.length === 0 ? nowhere : propertyIds, university_id, ...params } = narrowed;
    return {
      where: { property_id, university_id },
      params: {
        general_search: this.search,
        ...params,
        ...type === 'sign in' && { under_18: true },
        ...type === 'signed in' && { signed_in_today: true },
      },
      expand: ['member_id', 'guardians'],
      sort,
      direction,
    };
  }

  private narrowing(): { [key: string]: Id | undefined } {
    const keys = Object.keys(filterFields) as (keyof typeof filterFields)[]; // `Object.keys` forgets them.
    return { ...Object.fromEntries(keys.map(key => [key, this.filter.get(key) || undefined])), curfew_status: this.status };
  }
}
