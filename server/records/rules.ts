import type { Entity, EntityName } from '../../src/lib/entity';
import type { Row } from '../database';
import type { ServerFeature } from '../feature';
import type { Sql } from '../sql';
import type { Caller } from './caller';

/** Nothing means: no condition. Text is SQL as it stands, so it must hold nothing of a request. */
export type Condition = Sql | string | undefined;
export type Fields = 'all' | readonly string[];

/** An expression on the entity's table, or a field of the record that a relation to one points at. */
export type Computed = string | ((caller: Caller) => Sql | string) | { of: string; field: string };

type Where = (value: string, caller: Caller) => Condition;
/** A filter tells about the fields that it looks at. Unless it names them, it matches only records that may be read whole. */
export type Filter = Where | { reads: readonly string[]; where: Where };

export interface Change {
  /** What is going to be stored: the fields that were sent and are the caller's to change. `beforeSave` may alter it. */
  values: Row;
  /** The stored record; nothing when it is new. */
  before?: Row;
  /** All that came, unchecked. */
  sent: Row;
}

/** What the server does for an entity beyond its definition. Hooks run inside the transaction and refuse by throwing a `Problem`. */
export interface EntityRules {
  computed?: { [key: string]: Computed };
  /** By the name in the request, without the entity's prefix. */
  filters?: { [name: string]: Filter };
  /** Names for `expand` that are no relation: each adds to the rows that are about to be answered. */
  expands?: { [name: string]: (rows: Row[], caller: Caller) => void };
  /** More scopes that let people in: for a feature that stands on another one's records. */
  access?: Entity['access'];
  /** What stands between the brackets of CREATE INDEX. */
  indexes?: readonly string[];
  /** Relations to one: when that record is deleted, so is this. Other references to a deleted record are cleared. */
  goesWith?: readonly string[];
  /** Stays when the record that owns it is deleted or lets go of it. */
  outlivesOwner?: boolean;
  /** Where it stands tells about it, so the lists of other records name it only to those who may read it whole. */
  isPrivate?: boolean;
  /** Tiles: what the server writes into the tile's element. */
  markup?(settings: Row): string;
  /** Adds to every answer. Rows that may be read only in part lack the other fields. */
  answer?(rows: Row[], caller: Caller): void;
  /** Adds to the answer to a request that made a record. */
  answerMade?(row: Row, caller: Caller): void;
  beforeSave?(change: Change, caller: Caller): void;
  afterSave?(change: Change & { id: number }, caller: Caller): void;
  /** Lets somebody delete a record that is not theirs to change. */
  mayDelete?(row: Row, caller: Caller): boolean;
  beforeDelete?(row: Row, caller: Caller): void;
  afterDelete?(row: Row, caller: Caller): void;
}

export type RulesByEntity = { [Name in EntityName]?: EntityRules };

/** What all features say about one entity. */
export class Rules {
  readonly computed: NonNullable<EntityRules['computed']>;
  readonly filters: NonNullable<EntityRules['filters']>;
  readonly expands: NonNullable<EntityRules['expands']>;
  readonly outlivesOwner: boolean;
  readonly isPrivate: boolean;
  private readonly said: EntityRules[];

  constructor(entity: Entity, features: readonly ServerFeature[]) {
    this.said = features
      .flatMap(({ everyEntity, entities }) => [everyEntity?.(entity), entities?.[entity.name]].flat())
      .filter(rules => !!rules);
    this.computed = this.merged('computed');
    this.filters = this.merged('filters');
    this.expands = this.merged('expands');
    this.outlivesOwner = this.all('outlivesOwner').length > 0;
    this.isPrivate = this.all('isPrivate').length > 0;
  }

  all<Key extends keyof EntityRules>(key: Key) {
    return this.said.map(rules => rules[key]).filter((rule): rule is NonNullable<typeof rule> => Boolean(rule));
  }

  /** Without a prototype: names from requests are looked up here. */
  private merged(key: 'computed' | 'filters' | 'expands') {
    return Object.assign(Object.create(null), ...this.all(key));
  }
}
