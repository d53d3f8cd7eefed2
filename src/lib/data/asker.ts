import type { Entity, Row } from '../entity';
import { Emitter } from './events';
import { searchOf, type AnyQuery, type Parameters } from './query';
import type { RequestOptions } from './transport';

/** What callers from outside say of a request. Each callback gets the record or list, the answer or the problem, and these options. */
export interface Manner extends Pick<RequestOptions, 'suppressSpinner' | 'suppressStatus'> {
  /** The `params` of a query, under the name that callers from outside know. */
  data?: Parameters;
  /** Whether a list raises "reset" once it holds the answer. */
  reset?: boolean;
  success?(asker: any, answer: any, manner: Manner): void; // Those who give one know what they have asked for.
  error?(asker: any, problem: any, manner: Manner): void;
}

/** What callers from outside may say of a record or a list when they make it. */
export interface MakingOptions {
  /** Whether `destruct` leaves it as it is, since several share it. */
  preventDestroy?: boolean;
  /** Whether "trigger:xhr:abort:all", and "trigger:xhr:abort:" with its `storeName`, cut off what it is reading. */
  allowAbortXhr?: boolean;
}

const queryKeys = ['where', 'expand', 'sort', 'direction', 'params', 'matchesNothing'] satisfies (keyof AnyQuery)[] as string[];

/** The query among what was given. Without one, the same is asked for again. */
export function queryIn(given?: (AnyQuery & Manner) | null): AnyQuery | undefined {
  const { data, ...own } = given ?? {};
  const query = Object.entries(data ? { ...own, params: data } : own).filter(([key]) => queryKeys.includes(key));
  return query.length ? Object.fromEntries(query) : undefined;
}

/**
 * What a record is to set, and how. Callers from outside may also name one value, as in `set('name', 'Lift')`, say null for nothing, or
 * give a save its callbacks alone.
 */
export type ValuesGiven<Options> =
  | [values?: Row | null, options?: Options | null]
  | [key: string, value: unknown, options?: Options | null];

export function valuesIn<Options>(given: ValuesGiven<Options>): [values: Row, options: Partial<Options>] {
  const [first, second, third] = given as [any, any, any?]; // Only the caller's types know which of the forms it is.
  if (typeof first === 'string') return [{ [first]: second }, third ?? {}];
  if (typeof (first?.success ?? first?.error) === 'function') return [{}, first];
  return [first ?? {}, second ?? {}];
}

/** A record or a list: each asks for records of one entity, and stores them. */
export class Asker extends Emitter {
  declare readonly entity: Entity; // On the prototype of each entity's class.
  /** True: its requests go to the server, false: to the device, wherever such records usually live. */
  declare remote?: boolean;
  /** Cuts off the read that is about to begin. Only code outside does so, and brings it along. */
  declare readonly signal?: AbortSignal;
  declare options?: MakingOptions;
  declare protected parameters?: Parameters;

  /** Goes with every request, by the server's names: `{ CorvantaProperty_portfolio_id: 1, expand: 'links|logo' }`. For callers from outside. */
  get queryParams(): { [name: string]: Parameters[string] } {
    return (this.parameters ??= {});
  }
  set queryParams(parameters) {
    this.parameters = parameters;
  }

  /** The query string of one of its requests. */
  searchFor(query?: AnyQuery, options?: { keepsEmpty: boolean }) {
    return searchOf(this.entity, { ...query, params: { ...this.parameters, ...query?.params } }, options);
  }

  /** Resolves with this record or list once a request has ended, and has told the callbacks how. */
  protected async telling(manner: Manner | undefined, answering: Promise<unknown>): Promise<this> {
    const answer = await answering.catch(problem => {
      manner?.error?.(this, problem, manner);
      throw problem;
    });
    manner?.success?.(this, answer, manner);
    return this;
  }
}
