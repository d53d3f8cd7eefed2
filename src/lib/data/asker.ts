import type { Entity, Row } from '../entity';
import { Emitter } from './events';
import { searchOf, type AnyQuery, type Parameters } from './query';
import type { RequestOptions } from './transport';

/** What callers from outside say of a request. Each callback gets the record or list, the answer or the problem, and these options. */
export interface Manner extends Pick<RequestOptions, 'suppressSpinner' | 'suppressStatus'> {
  success?(asker: any, answer: any, manner: Manner): void; // Those who give one know what they have asked for.
  error?(asker: any, problem: any, manner: Manner): void;
}

const queryKeys = ['where', 'expand', 'sort', 'direction', 'params', 'matchesNothing'] satisfies (keyof AnyQuery)[] as string[];

/** The query among what was given. Without one, the same is asked for again. */
export function queryIn(given: AnyQuery & Manner = {}): AnyQuery | undefined {
  const query = Object.entries(given).filter(([key]) => queryKeys.includes(key));
  return query.length ? Object.fromEntries(query) : undefined;
}

/** What a record is to set: its values or, for callers from outside, one with its key before it, as in `set('name', 'Lift')`. */
export type ValuesGiven<Options> = [values?: Row, options?: Options] | [key: string, value: unknown, options?: Options];

export function valuesIn<Options>(given: ValuesGiven<Options>): [values?: Row, options?: Options] {
  const [key, value, options] = given;
  return typeof key === 'string' ? [{ [key]: value }, options] : (given as [Row?, Options?]);
}

/** A record or a list: each asks for records of one entity, and stores them. */
export class Asker extends Emitter {
  declare readonly entity: Entity; // On the prototype of each entity's class.
  /** True: its requests go to the server, false: to the device, wherever such records usually live. */
  declare remote?: boolean;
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
