import type { Entity } from '../entity';
import { Emitter } from './events';
import type { AnyQuery, Parameters } from './query';

/** Each is called once, with the record or list, the answer or the problem, and the options themselves. */
export interface Callbacks {
  success?(asked: any, answer: any, options: object): void; // Those who give one know what they have asked for.
  error?(asked: any, problem: any, options: object): void;
}

/** What records and lists have for hosting pages and the operator's features. Code here gives a query and awaits the promise. */
export class Published extends Emitter {
  declare readonly entity: Entity; // On the prototype of each entity's class.
  declare protected parameters?: Parameters;

  /** Goes with every request, by the server's names: `{ CorvantaProperty_portfolio_id: 1, expand: 'links|logo' }`. */
  get queryParams(): { [name: string]: Parameters[string] } {
    return (this.parameters ??= {});
  }
  set queryParams(parameters) {
    this.parameters = parameters;
  }

  get entityName() {
    return this.entity.entityName;
  }
  get featureName() {
    return this.entity.featureName;
  }
  get displayName() {
    return this.entity.label;
  }
  get storeName() {
    return `VESKA.${this.entity.modelName}`;
  }

  protected withParameters<Query extends Pick<AnyQuery, 'params'>>(query?: Query) {
    return this.parameters ? { ...query, params: { ...this.parameters, ...query?.params } } : query;
  }

  /** Resolves with this record or list once the request is done, and calls whoever does not wait for that. */
  protected async calling(given: Callbacks | undefined, answering: Promise<unknown>): Promise<this> {
    const answer = await answering.catch(problem => {
      given?.error?.(this, problem, given);
      throw problem;
    });
    given?.success?.(this, answer, given);
    return this;
  }
}

/** What to ask for; nothing where only callbacks were given, and the same is asked for again. */
export function withoutCallbacks(given?: AnyQuery & Callbacks): AnyQuery | undefined {
  const { success, error, ...query } = given ?? {};
  return success || error ? (Object.keys(query).length ? query : undefined) : given;
}
