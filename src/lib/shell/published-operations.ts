// What hosting pages and the operator's other features call on records and lists, beside what stands in the classes themselves.
import {
  AnyList,
  AnyPagedList,
  AnyRecord,
  blank,
  localStore,
  parseQueryParams,
  Refused,
  vent,
  type QueryParams,
  type SaveOptions,
} from '../data';
import { Asker, type Manner } from '../data/asker';
import { classOf } from '../data/classes';
import { isSame, type Entity, type Row } from '../entity';

/** What records and lists, and their classes, say of their kind. */
const kind: { [name: string]: (entity: Entity) => unknown } = {
  entityName: ({ entityName }) => entityName,
  featureName: ({ featureName }) => featureName,
  displayName: ({ label }) => label,
  storeName: ({ modelName }) => `VESKA.${modelName}`,
  displayAttribute: ({ display }) => display,
  defaultOrder: ({ display }) => display,
  defaultOrderDirection: () => 1,
  apiRoot: ({ featureName, entityName }) => `/Plugin/${featureName}/${entityName}/${entityName}`,
  frontendUrlRoot: ({ urls }) => urls.front,
  backendUrlRoot: ({ urls }) => urls.admin,
  frontendUrl: ({ urls }) => urls.list ?? urls.front,
  backendUrl: ({ urls }) => urls.list ?? urls.admin,
  primaryKey: () => 'id',
  defaults: ({ initial }) => ({ ...initial }),
};

/** Whether a record has all these values. */
const having = (values: Row) => (record: AnyRecord) => Object.entries(values).every(([key, value]) => isSame(record.get(key), value));

/** What each record or list has read last, or is reading. */
const reads = new WeakMap<Asker, AbortController>();

const ofBoth = {
  /** Cuts off what it is reading: whoever waits for that is refused. A save goes on, since it may have arrived. */
  abortXhr(this: Asker) {
    reads.get(this)?.abort();
  },
  parseQueryParams(this: Asker, params?: QueryParams | null) {
    return parseQueryParams(params ?? this.queryParams);
  },
};

const ofRecords = {
  clone(this: AnyRecord) {
    return Object.assign(this.copy(), { queryParams: {} });
  },
};

const ofLists = {
  /** Adds a record at the end. */
  append(this: AnyList, record: Row | AnyRecord) {
    return this.add(record);
  },
  /** Lets go of the list. Nothing is deleted. */
  destroy(this: AnyList) {
    this.destruct();
  },
  /** Deletes all its records, where they are stored too. */
  async deleteAll(this: AnyList) {
    await this.deleteMultiple(this.models.flatMap(record => record.id || []));
    this.reset();
  },
  /** Tells how many records on the device match. Without a table there it calls nobody. */
  async countLocal(this: AnyList, callback: (count: number) => void) {
    const search = this.searchFor({ ...this.query, params: { ...this.query.params, action: 'count' } });
    const device = this.entity.local && (await localStore());
    if (device) callback(await device.read<number>(this.entity, '', search));
  },
  /** Another list of the same records. */
  clone(this: AnyList) {
    return this.copy({ withRecords: false });
  },
  /** Saves a new record, which joins the list at once or, with `wait`, when it is stored. */
  create(this: AnyList, given: Row | AnyRecord, options?: SaveOptions & Manner & { wait?: boolean }) {
    const record = given instanceof AnyRecord ? given : blank.record(this.entity, given);
    if (options?.wait) record.once('sync', () => this.add(record));
    else this.add(record);
    void record.save({}, options);
    return record;
  },
  each(this: AnyList, callback: (record: AnyRecord, position: number) => void, context?: unknown) {
    this.models.forEach(callback, context);
    return this;
  },
  pluck(this: AnyList, key: string) {
    return this.models.map(record => record.get(key));
  },
  where(this: AnyList, values: Row) {
    return this.models.filter(having(values));
  },
  findWhere(this: AnyList, values: Row) {
    return this.models.find(having(values));
  },
  last(this: AnyList) {
    return this.at(-1);
  },
  size(this: AnyList) {
    return this.length;
  },
  toArray(this: AnyList) {
    return [...this.models];
  },
};

const ofPagedLists = {
  hasPreviousPage(this: AnyPagedList) {
    return this.state.currentPage > this.state.firstPage;
  },
  /** Orders what is asked for next: -1 is ascending, 1 descending. Without a key, the order is the server's own. */
  setSorting(this: AnyPagedList, key?: string | null, order = -1) {
    const direction = order > 0 ? 'DESC' : 'ASC';
    this.query = { ...this.query, sort: key || undefined, direction: key ? direction : undefined };
    return this;
  },
  getFirstPage(this: AnyPagedList, options?: Manner) {
    return this.fetch({ where: {}, ...this.query, ...options }); // A query, also the same one, starts at the first page.
  },
};

Object.assign(Asker.prototype, ofBoth);
Object.defineProperty(Asker.prototype, 'signal', { get: beginRead });
Object.assign(AnyRecord.prototype, ofRecords);
Object.assign(AnyList.prototype, ofLists);
Object.assign(AnyPagedList.prototype, ofPagedLists);
Object.defineProperty(Refused.prototype, 'responseJSON', { get: answerOf });
for (const [name, read] of Object.entries(kind)) {
  follow(Asker.prototype, name, read);
  follow(Asker, name, read);
}
for (const owner of [AnyList.prototype, AnyList]) follow(owner, 'model', ({ name }) => classOf(name, 'Record'));

function beginRead(this: Asker) {
  const own = new AbortController();
  if (this.options?.allowAbortXhr && !reads.has(this))
    this.listenTo(vent, `trigger:xhr:abort:all trigger:xhr:abort:${kind.storeName!(this.entity)}`, ofBoth.abortXhr);
  reads.set(this, own);
  return own.signal;
}

/** What an `error` callback reads: a list of texts for each field, and nothing where the answer was no JSON. */
function answerOf(this: Refused) {
  const { answer, errors } = this;
  if (!Object.keys(answer).length) return undefined;
  return { ...answer, errors: answer.errors && Object.fromEntries(Object.entries(errors).map(([key, text]) => [key, [text]])) };
}

/** Adds a property that follows from the kind of record. One record, list or class may be given its own, a list also when it is made. */
function follow(owner: object, name: string, read: (entity: Entity) => unknown) {
  Object.defineProperty(owner, name, {
    get(this: Asker | typeof Asker) {
      const { entity, options } = typeof this === 'function' ? this.prototype : this;
      return (options as Row | undefined)?.[name] ?? read(entity);
    },
    set(this: object, value: unknown) {
      Object.defineProperty(this, name, { value, writable: true });
    },
  });
}
