import type { Form, FormField } from '../../controls';
import type { AnyRecord } from '../../data';
import type { Entity } from '../../entity';
import { features } from '../../shell';

type Fields = { readonly [key: string]: FormField };

/** What the administration of one kind of tile does beyond what its definition says. */
export interface TileAdminExtension<R extends AnyRecord = AnyRecord> {
  /** Lays out the first tab by hand. `fields` are the settings that follow from the definition. */
  details?(form: Form<R>, fields: Fields): unknown;
  /** Runs when a new tile or a copy has been saved, in place of putting it on the page. */
  afterCreate?(record: R): void;
}

declare module '../../shell/features' {
  interface FeatureDefinition {
    /** By the tile's own name: `{ ImageTile: () => import('./tiles/image/administration') }`. */
    tileAdministrations?: { readonly [entityName: string]: () => Promise<{ default: TileAdminExtension<any> }> }; // Each knows its own record.
  }
}

export async function tileExtensionOf({ featureName, entityName }: Entity): Promise<TileAdminExtension> {
  const load = features.find(({ name }) => name === featureName)?.tileAdministrations?.[entityName];
  return (await load?.())?.default ?? {};
}
