import { fetchChoices } from '../controls';
import type { AnyRecord, Emitter } from '../data';
import { entityOf, type Entity, type Relation } from '../entity';
import { features } from '../shell';
import { camelCase } from '../text';
import { reportFailure, type AnyView } from '../views';
import type { FormKind } from './extension';
import { eventsOf } from './texts';

/** What a form is given that a feature offers in place of a generated one. It raises that one's submit and cancel events. */
export interface OwnFormOptions {
  /** The bus of the administration. */
  vent: Emitter;
  model: AnyRecord;
  /** The prefix of its fields' ids. */
  layoutId: string;
  label: string;
}

interface Steps {
  save(): Promise<unknown>;
  cancel(): void;
}

declare module '../shell/features' {
  interface FeatureDefinition {
    /** Forms that a CRUD tile or the page editor may name in place of the generated ones, by their paths. */
    forms?: { readonly [path: string]: () => Promise<new (options: any) => AnyView> }; // Whoever names one knows what it is a form for.
  }
}

/** The form that a feature offers under this path. Without one the generated form serves. */
export async function ownFormAt(path: unknown, kind: FormKind, options: OwnFormOptions, { save, cancel }: Steps) {
  if (typeof path !== 'string') return;
  const Form = await features.find(({ forms = {} }) => Object.hasOwn(forms, path))?.forms![path]!();
  if (!Form) return;
  const { entity } = options.model;
  const { ofForm } = eventsOf(entity);
  return new Form({ ...options, ...choicesFor(entity) })
    .on(ofForm(kind, 'Submit'), () => save().catch(reportFailure))
    .on(ofForm(kind, 'Cancel'), cancel);
}

/** All records that each relation offers, still arriving. */
function choicesFor(entity: Entity) {
  const relations = entity.relations.filter(({ key }) => key !== 'page_tile_id');
  const kinds = new Set(relations.map(({ field }) => field.to));
  const lists = new Map([...kinds].map(name => [name, fetchChoices(name)]));
  return Object.fromEntries(relations.map(relation => [listNameOf(relation), lists.get(relation.field.to)]));
}

/** Named after the relation, as `parentCollection` for "parent_id"; where that has no such ending, after the kind of record. */
function listNameOf({ key, field }: Relation) {
  const part = /(.+)(_id|s)$/.exec(key)?.[1] ?? entityOf(field.to).snakeName;
  return `${camelCase(part)}Collection`;
}
