export { action } from './action';
export { valuesIn } from './asker';
export type { SetOptions } from './attributes';
export { vent } from './bus';
export { baseOf, behave, blank, draft, listOf, models, pagedListOf, recordAt, recordOf } from './classes';
export { Emitter } from './events';
export { AnyList } from './list';
export { once } from './once';
export { AnyPagedList, type PagingOptions } from './paged-list';
export { madeOnce, nameAnsweredParts } from './part-names';
export { briefly, patient, quietly, scattered, within } from './patience';
export { urgently } from './urgent';
export { parseQueryParams, searchOf, type AnyQuery, type Parameters as QueryParams } from './query';
export { AnyRecord, loadWriting } from './record';
export {
  Aborted,
  foundIn,
  isClosed,
  isMissing,
  isOutOfDate,
  isRefusal,
  isUnanswered,
  missing,
  NotReached,
  Refused,
  unlessClosed,
  unlessMissing,
  unlessRefused,
  unreadable,
  withoutRecord,
} from './refused';
export {
  areTablesOpen,
  forgetOnDevice,
  isKeptOnDevice,
  keepRecordsOn,
  localStore,
  noteWrite,
  rootOf,
  rowsIn,
  type LocalStore,
  type ReadOptions,
} from './resource';
export { connect, respond, send, serverAddress, type Activity, type RequestOptions } from './transport';
export { beforeAnyChange, Queue } from './turns';
export type * from './types';
export type { SaveOptions } from './writing';
