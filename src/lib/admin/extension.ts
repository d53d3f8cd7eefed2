import type { FormField } from '../controls';
import type { AnyPagedList, AnyRecord } from '../data';
import type { Entity } from '../entity';
import { features } from '../shell';
import type { AnyView } from '../views';
import type { Administration } from './administration';

export type FormKind = 'create' | 'promote' | 'edit';

/** A link or a button in each row of a list. */
export interface RowCommand<R extends AnyRecord = AnyRecord> {
  label: string;
  title?: string;
  sign?: string;
  className?: string;
  /** Without it, every row has the command. */
  when?(record: R): unknown;
  href?(record: R, admin: Administration): string;
  /** The window in which the link opens. */
  target?: string;
  run?(record: R, admin: Administration): unknown;
}

/** What one administration does beyond what its definition says. */
export interface AdminExtension<R extends AnyRecord = AnyRecord> {
  /** Once, before the first screen: the place to listen on `admin.tile`. */
  start?(admin: Administration): void;
  /** Laid over the settings that follow from the definition, by key. */
  fields?(record: R, kind: FormKind): { readonly [key: string]: FormField };
  /** Beside Create. `admin.tickedIds()` gives the chosen rows. */
  commands?: readonly { label: string; title?: string; run(admin: Administration): unknown }[];
  /** Between Edit and Delete. */
  rowCommands?: readonly RowCommand<R>[];
  /** A view in place of the generated table. Commands, pager and the loading, empty and failed states stay. */
  customCollectionView?: new (options: { admin: Administration; collection: AnyPagedList }) => AnyView;
  /** Without it, every row has Delete. */
  mayDelete?(record: R): unknown;
  routes?: { readonly [pattern: string]: (admin: Administration, parts: { [name: string]: string }) => AnyView | Promise<AnyView | void> };
  /** Asked for with the record to edit, beside the relations that its form shows. */
  expand?: readonly string[];
  /** The record is there, and its form comes next. */
  beforeForm?(record: R, kind: FormKind): unknown;
  /** Save was pressed, and what was entered is judged next. `stored` is the record without it. */
  beforeCheck?(draft: R, stored: R): unknown;
  beforeSave?(draft: R): unknown;
  /** May refuse, or ask for what a server might no longer know once the records have gone. What it returns is called then, and reports its own failures. */
  beforeDelete?(records: readonly R[]): Promise<(() => unknown) | void>;
  /** Belongs to the save: whoever leaves waits for what it returns. The record is stored, so it reports its own failures. */
  afterSave?(record: R, kind: FormKind): unknown;
}

declare module '../shell/features' {
  interface FeatureDefinition {
    /** By the entity's own name: `{ Student: () => import('./student') }`. */
    administrations?(): Promise<{ readonly [entityName: string]: () => Promise<{ default: AdminExtension<any> }> }>; // Each knows its own record.
  }
}

/** The one that the definition names, or else the feature. */
export async function extensionOf<Extension = AdminExtension>({ admin, featureName, entityName }: Entity) {
  const feature = features.find(({ name }) => name === featureName);
  const load = (admin && admin.extension) || (await feature?.administrations?.())?.[entityName];
  return ((await load?.()) as { default: Extension } | undefined)?.default ?? ({} as Extension);
}
