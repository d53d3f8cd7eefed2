import { nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { listOf, recordOf, type RecordOf } from '../../../lib/data';
import { isOn, type Id } from '../../../lib/entity';
import type { TileApplication } from '../../../lib/shell';
import { wayBack, type AnyView } from '../../../lib/views';
import { device } from '../../../platform/device';
import type { Property } from '../../places';
import { residentStatusEnum } from '../../values';

export type Resident = RecordOf<'Corvanta.Student'>;
export type Guardian = RecordOf<'Corvanta.Guardian'>;

/** A new resident with their member. */
export const newResident = () => recordOf('Corvanta.Student', { _member_id: recordOf('Core.Member', { active: 1 }) });

/** The alerts that a resident has had, the latest first. */
export const auditLogOf = (student_id: Id) =>
  listOf('Corvanta.AuditLog').fetch({
    where: { student_id },
    params: { status: residentStatusEnum.OK }, // Which the server takes for "all others".
    sort: 'created',
    direction: 'DESC',
  });

/** Whether residents are added to a property here. Those of the others come from the housing system alone. */
export const takesNewResidents = (property: Property) => !isOn(property.get('sync_with_starrez'));

/** Leads back from a screen about one resident. In the app the title bar has one already. */
export const backButton = (leave: () => unknown) => (config.isApp ? nothing : wayBack(leave));

/** Whoever takes out their phone because of an alert must not read that the resident is fine, as they were hours ago. */
export function onReturn(screen: AnyView, readAgain: () => unknown) {
  for (const event of ['resume', 'online'] as const) screen.signal.addEventListener('abort', device.on(event, readAgain));
}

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
export interface RowFormOptions<R> extends Place {
  model: R;
  /** The form that residents under 18 sign in with. */
  formId: Id | null;
  close(): void;
}

/** A form above the list. */
export interface AddFormOptions<R> extends Place {
  /** Puts the saved record into the list. */
  added(record: R): void;
  close(): void;
}

export interface DetailsOptions extends Place {
  model: Resident;
}
