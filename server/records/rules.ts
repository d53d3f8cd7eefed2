import type { Entity, EntityName } from '../../src/lib/entity';
import type { Row } from '../database';
import type { ServerFeature } from '../feature';
import type { Cell, Drawing, Markup } from '../pages';
import type { Sql } from '../sql';
import type { Caller } from './caller';

/** The settings of a tile and those of its copy, each with its parts and its placement. */
export interface Copied {
  entity: Entity;
  source: Row;
  copy: Row;
}

/** An SQL condition, or undefined for none. A string is used as it stands, so it must hold nothing of a request. */
export type Condition = Sql | string | undefined;
export type Fields = 'all' | readonly string[];

/** The source of a computed field: an SQL expression on the entity's table, or a field of the record that a relation points at. */
type Computed = string | ((caller: Caller) => Sql | string) | { of: string; field: string };

type Where = (value: string, caller: Caller) => Condition;
/** A filter of a list. It reveals the fields that it looks at, so without `reads` it matches only records that may be read whole. */
type Filter = Where | { reads: readonly string[]; where: Where };

/** One save, as the hooks see it. */
export interface Change {
  /** The values to store: the fields that were sent and that the caller may change. `beforeSave` may alter them. */
  values: Row;
  /** The stored record; nothing when it is new. */
  before?: Row;
  /** The whole body that was sent, unchecked. */
  sent: Row;
}

/** What the server does for an entity beyond its definition. Hooks run inside the transaction and refuse by throwing a `Problem`. */
export interface EntityRules {
  /** The sources of the fields that the definition marks as `computed`. */
  computed?: { [key: string]: Computed };
  /** Filters that are no field, by their name in the request without the entity's prefix. */
  filters?: { [name: string]: Filter };
  /** Names for `expand` that are no relation: each adds to the rows that are about to be answered. */
  expands?: { [name: string]: (rows: Row[], caller: Caller) => void };
  /** Further scopes that let people in, for a feature that builds on another one's records. */
  access?: Entity['access'];
  /** The field by which a list is sorted unless it asks for another; by default the display field. */
  sort?: string;
  /** Further indexes, each as the column list of CREATE INDEX. */
  indexes?: readonly string[];
  /**
   * The relations whose record takes this one along when it is deleted. Of the others, it cannot be deleted while this one points at it,
   * where the definition says `keeps`, the relation is required, or the record is a picture or file; else the reference is cleared.
   */
  goesWith?: readonly string[];
  /** Whether the record stays when the record that owns it, or lists it, is deleted or drops it. */
  outlivesOwner?: boolean;
  /** The owned relations whose records are read by their own rights, and not by everybody who may read this one. */
  guardedParts?: readonly string[];
  /** Hides the record's id in other records' lists from people who may not read it whole: being in a list can be a secret. */
  isPrivate?: boolean;
  /** For a record that stands on a member: it gives no rights, so it does not count among that person's roles. */
  isNoRole?: boolean;
  /** Returns the HTML that the server writes into a tile's element, from the tile's settings. */
  markup?(settings: Row, drawing: Drawing): string | Markup;
  /** Tiles: what its application is started with, in place of its plain settings. */
  startOptions?(settings: Row, caller: Caller): Row;
  /** Builders: their cells, line by line. A builder that names none has rows and columns wherever its tiles stand, as a page has. */
  cells?(settings: Row, caller: Caller): Cell[][];
  /** Tiles: adds to a row that is about to be copied the parts that lie deeper than its own relations. */
  beforeCopy?(row: Row, caller: Caller): void;
  /** Tiles: a copy has been saved, with copies of the tiles that stand in its source. */
  afterCopy?(id: number, inside: readonly Copied[], caller: Caller): void;
  /** Adds values to the rows of every response. Rows that may be read only in part lack their other fields. */
  answer?(rows: Row[], caller: Caller): void;
  /** Adds values to the response to a request that made a record. */
  answerMade?(row: Row, caller: Caller): void;
  beforeSave?(change: Change, caller: Caller): void;
  afterSave?(change: Change & { id: number }, caller: Caller): void;
  /** Returns whether the caller may delete a record although they may not change it. */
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
