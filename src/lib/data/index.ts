export { baseOf, behave, models } from './classes';
export { vent } from './bus';
export { Emitter } from './events';
export { AnyList, AnyPagedList } from './list';
export { AnyRecord } from './record';
export { once } from './once';
export { connect, Refused, send } from './transport';
export type * from './types';
export { isOn, isSame, sameId } from './values';
