import type { Form, FormField } from '../../controls';
import type { AnyRecord } from '../../data';
import type { Row } from '../../entity';
import type { TileAdminOptions } from './administration';

type Fields = { readonly [key: string]: FormField };

/** What the administration of one kind of tile does beyond what its definition says. */
export interface TileAdminExtension<R extends AnyRecord = AnyRecord> {
  /** Lays out the first tab by hand. `fields` are the settings that follow from the definition. */
  details?(form: Form<R>, fields: Fields): unknown;
  /** Whether the settings form has Cancel beside Save. */
  hasCancel?: boolean;
  /** The relations that a tile is fetched with to be edited or copied, in place of those that follow from its form. */
  expand?: readonly string[];
  /** Values of a new tile that follow from the start options. */
  initial?(options: TileAdminOptions): Row;
  /** Laid over the settings that follow from the definition, by key. The form waits for them. */
  fields?(record: R): Promise<Fields>;
  /** Runs when a new tile or a copy has been saved, in place of putting it on the page, unless it answers false. */
  afterCreate?(record: R): void | false;
  afterEdit?(record: R): void;
  /** Whether an edit ends by saving the record that the questions belong to, as the edit of a question does. */
  savesOwner?: boolean;
}
