import { config } from '../config';
import { blank, isMissing, isOutOfDate, vent, type AnyQuery, type AnyRecord, type QueryParams } from '../data';
import { filterEntityOf, filterNameOf, isEmpty, isSame, type AdminDefinition, type Entity, type Id, type Row } from '../entity';
import { isOnline, setUpgrade, type TileApplication } from '../shell';
import { alert, confirm, hideMessage, reportFailure, showMessage } from '../views';
import { claimsIn, passMarks, refuseClaimed } from './claims';
import { columnsOf, fetchNamesFor, fullNameOf } from './columns';
import { refuseDeletion, refuseLockOut } from './deletion';
import type { AdminExtension, FormKind } from './extension';
import { relationsOn } from './form-layout';
import { namesOf } from './naming';
import { eventsOf, textsOf } from './texts';

/** How an administration stands among the screens of a host. */
export interface Hosting {
  /** The route of its list, and the beginning of its other routes. */
  root: string;
  /** What all listed records have, and new ones start with. */
  values?: Row;
  /** Whether what would lead to the list leads back to the host. */
  skipsList?(): boolean;
}

/** One entity's administration while it runs: what its screens share, and what their buttons do. */
export class Administration {
  readonly settings: AdminDefinition;
  readonly texts;
  readonly events;
  readonly columns;
  readonly list;
  readonly filter;
  readonly ticked = new WeakSet<AnyRecord>();

  constructor(
    readonly entity: Entity,
    readonly tile: TileApplication,
    readonly extension: AdminExtension,
    readonly hosting?: Hosting,
  ) {
    this.settings = entity.admin || {};
    this.texts = textsOf(entity);
    this.events = eventsOf(entity);
    this.columns = columnsOf(entity);
    this.list = blank.pagedList(entity);
    this.filter = blank.filter(entity);
  }

  get hasList() {
    return this.settings.list !== false;
  }
  /** Without a list, records are found below the search form. */
  get listRoute() {
    return this.hasList ? '' : 'search';
  }
  get hasFilters() {
    return Object.keys(filterEntityOf(this.entity).fields).length > 0;
  }
  /** Without filters, the search screen only lists what there is. */
  get searchTitle() {
    return this.hasFilters ? this.texts.search : this.texts.plural;
  }
  get isFiltered() {
    return Object.keys(this.filterValues).length > 0;
  }
  get canChange() {
    return !config.isApp || isOnline();
  }
  get hasTicks() {
    return this.hasList && this.canChange && (this.offers('delete') || !!this.extension.commands);
  }

  /** The relations that its form shows or that its records are searched by. Hosts name what they need themselves. */
  get relations(): readonly string[] {
    if (this.hosting) return [];
    const shown = relationsOn(this.entity);
    const { filters } = this.settings;
    const isSearchedBy = (key: string) => filters?.includes(key) ?? filterNameOf(this.entity, key) in this.filter.entity.fields;
    return this.entity.relations.flatMap(({ key }) => (shown.includes(key) || isSearchedBy(key) ? key : []));
  }

  /** What its records are fetched with. */
  get expands() {
    return this.settings.expand ?? this.relations;
  }

  /** One of its routes, as its tile knows it. */
  routeOf(route: string) {
    return routeUnder(this.hosting, route);
  }
  href(route: string) {
    return this.tile.href(this.routeOf(route));
  }
  isAt(route: string) {
    return this.tile.route === this.routeOf(route);
  }

  offers(operation: NonNullable<AdminDefinition['only']>[number]) {
    if (operation === 'delete' && this.entity.lastStays === true && !this.isFiltered && this.list.state.totalRecords <= 1) return false;
    return this.settings.only?.includes(operation) ?? true;
  }

  /** Other tiles of the page can steer it through these events, as its own screens do. */
  start() {
    const { entity, tile, events } = this;
    tile.on(events.showList, (filter: AnyRecord = this.filter) => {
      if (filter !== this.filter) this.filter.clear().set(filter.attributes); // Other tiles bring one of their own.
      this.showList();
    });
    tile.on(events.search, () => this.go('search'));
    tile.on(events.create, () => this.go('create'));
    tile.on(events.promote, () => this.go('promote'));
    if (this.settings.ordering) tile.on(events.order, () => this.go('order'));
    tile.on(events.showEdit, (id: Id) => this.go(`edit/${id}`));
    tile.on(events.delete, (record: AnyRecord, withLogin?: boolean) => this.delete(record, withLogin).catch(reportFailure));
    tile.on(events.deleteMultiple, (ids: Id[], withLogins?: boolean) => this.deleteMultiple(ids, withLogins).catch(reportFailure));
    tile.listenTo(vent, events.deleted, () => this.isAt(this.listRoute) && this.showList());
    // The list is read from the device while there is no connection, and from the server again after that.
    if (config.isApp && this.entity.local) tile.listenTo(vent, 'trigger:app:onlineChanged', () => this.reloadInView());
    void fetchNamesFor(entity).then(() => this.list.trigger('update', this.list));
    this.extension.start?.(this);
  }

  stop() {
    this.list.destruct();
  }

  go(route: string) {
    hideMessage();
    this.tile.navigate(this.routeOf(route));
  }

  /** Back to the host's own screen. */
  leave() {
    this.tile.navigate('');
  }

  /** The message bar is left alone: it says how the step before has ended. */
  showList() {
    if (this.hosting?.skipsList?.()) this.leave();
    else if (this.isAt(this.listRoute)) void this.load();
    else this.tile.navigate(this.routeOf(this.listRoute));
  }

  /** The list again, after work that was begun at this route. Whoever has gone on to another record meanwhile stays there. */
  returnFrom(route: string) {
    if (this.tile.route === route) this.showList();
    else this.reloadInView();
  }

  /** Another search starts at the first page; the same one keeps its page. The list shows its own failure. */
  load() {
    const { list, filterValues: params } = this;
    const isSameSearch = list.query.expand && isSame(list.query.params, params);
    // The server's own lists are asked for with a "|" in front, which the empty name puts there.
    const expand = [...new Set([...(this.hosting ? [] : ['']), ...this.expands, ...this.columns.flatMap(column => column.expand ?? [])])];
    const query = isSameSearch ? undefined : { ...list.query, where: this.hosting?.values, params, expand };
    return list.refresh(query, this.entity.local && !this.canChange ? { from: 'device' } : {});
  }

  sortBy(key?: string, direction?: AnyQuery['direction']) {
    return Promise.allSettled([this.list.sortBy(key, direction)]);
  }

  resetFilter() {
    this.tile.trigger(this.events.showList, this.filter.clear());
  }

  async save(draft: AnyRecord, kind: FormKind) {
    await this.extension.beforeSave?.(draft);
    refuseLockOut(draft);
    const claims = claimsIn(draft);
    await refuseClaimed(draft);
    // The members to choose from came with the form. What this one has changed since would be undone.
    if (kind === 'promote') await (draft.related('member_id') as AnyRecord).fetch();
    try {
      await draft.save({}, { expand: kind === 'edit' ? this.settings.expand : undefined });
    } catch (problem) {
      if (isOutOfDate(problem)) setUpgrade();
      throw problem;
    }
    await passMarks(draft, claims);
    showMessage('success', this.texts.saved);
    await this.extension.afterSave?.(draft, kind);
    // Whoever went back while it was being saved sees the list from before.
    this.reloadInView();
  }

  afterSave(record: AnyRecord, kind: FormKind) {
    const { editCancel, staysAfterEdit = editCancel === false } = this.settings;
    const staysOnRecord = record.id && (!this.hasList || (kind === 'edit' && staysAfterEdit));
    if (config.isApp && !this.hosting) vent.trigger('trigger:app:back');
    else if (staysOnRecord) this.tile.navigate(this.routeOf(`edit/${record.id}`), { replace: true });
    else this.showList();
  }

  /** The ids ticked in this list. When there are none, the person is told so. */
  async tickedIds() {
    const ids = this.tickedRecords.map(record => record.id!);
    if (!ids.length) await alert(this.texts.noneTicked);
    return ids;
  }

  private get tickedRecords() {
    return this.list.models.filter(record => this.ticked.has(record));
  }

  async askToDelete(record: AnyRecord) {
    const { deleteOne, deleteOneLogin } = this.texts;
    const name = namesOf(this.list.models, this.entity).get(record)?.name ?? fullNameOf(record);
    if (await this.ask(`${deleteOne}\n${name}`)) await this.delete(record, this.entity.isMemberBacked && (await this.ask(deleteOneLogin)));
  }

  async askToDeleteTicked() {
    const { deleteSeveral, deleteSeveralLogins } = this.texts;
    const ids = await this.tickedIds();
    const names = namesOf(this.list.models, this.entity);
    const question = [deleteSeveral, ...this.tickedRecords.map(record => names.get(record)!.name)].join('\n');
    if (!ids.length || !(await this.ask(question))) return;
    // The server is told yes or no only about records that have logins.
    await this.deleteMultiple(ids, this.entity.isMemberBacked ? await this.ask(deleteSeveralLogins) : undefined);
  }

  protected async delete(record: AnyRecord, withLogin?: boolean) {
    const { route } = this.tile;
    const afterwards = await this.beforeDelete([record]);
    await record.destroy({ deleteUser: withLogin });
    showMessage('success', this.texts.deletedOne);
    vent.trigger(this.events.deleted);
    if (this.tile.route === route) this.afterDelete();
    await afterwards?.();
  }

  private async beforeDelete(records: readonly AnyRecord[]) {
    hideMessage();
    await refuseDeletion(this.entity, records);
    return this.extension.beforeDelete?.(records);
  }

  /** A list in view has heard of the deletion already. */
  protected afterDelete() {
    if (!this.isAt(this.listRoute)) this.showList();
  }

  private async deleteMultiple(ids: readonly Id[], withLogins?: boolean) {
    const { route } = this.tile;
    const afterwards = await this.beforeDelete(ids.map(id => this.list.get(id) ?? blank.record(this.entity, { id })));
    await this.list.deleteMultiple(ids, withLogins).catch(problem => {
      if (isMissing(problem)) this.returnFrom(route); // What a colleague has deleted would have every later try refused as well.
      throw problem;
    });
    showMessage('success', this.texts.deletedSeveral);
    this.returnFrom(route);
    await afterwards?.();
  }

  private reloadInView() {
    if (this.isAt(this.listRoute)) void this.load();
  }

  private ask(question: string) {
    return confirm(question, { title: this.texts.deleteTitle, warning: true });
  }

  get filterValues(): QueryParams {
    const values = this.filter.toJSON();
    const keys = Object.keys(this.filter.entity.fields).filter(key => !isEmpty(values[key]));
    return Object.fromEntries(keys.map(key => [key, values[key]]));
  }
}

export const routeUnder = (hosting: Hosting | undefined, route: string) => [hosting?.root, route].filter(Boolean).join('/');
