import type { RecordOf } from '../../../lib/data';
import { isOn, type Id } from '../../../lib/entity';
import type { TileApplication } from '../../../lib/shell';
import type { Property } from '../../places';
import { shared } from '../../state';

export type Resident = RecordOf<'Corvanta.Student'>;
export type Guardian = RecordOf<'Corvanta.Guardian'>;

export const propertyOf = (resident: Resident) => shared.currentProperties.get(resident.get('property_id'));

/** Whether residents are added to a property here. Those of the others come from the housing system alone. */
export const takesNewResidents = (property: Property) => !isOn(property.get('sync_with_starrez'));

/** What every view of the tile is given. */
export interface Place {
  /** The channel on which screens say what a person has chosen. */
  tile: TileApplication;
  /** The property that the address names; none in a portfolio. */
  property?: Property;
  /** All whose residents are listed. */
  properties: readonly Property[];
}

/** A form under a row. The row follows its record by itself. */
export interface RowFormOptions extends Place {
  model: Resident;
  /** The form that residents under 18 sign in with. */
  formId: Id | null;
  close(): void;
}

/** A form above the list. */
export interface AddFormOptions extends Place {
  /** Puts the saved resident into the list. */
  added(resident: Resident): void;
  close(): void;
}

export interface DetailsOptions extends Place {
  model: Resident;
}
