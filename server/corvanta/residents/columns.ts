import { dayFirst, type FieldsOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { Columns } from '../../http/csv';

/** What an import file holds, by the field of the resident or their member that it fills. The export begins with the same, and can be read in again. */
export const headings = {
  firstname: 'First name',
  lastname: 'Last name',
  email: 'Email',
  phone: 'Phone',
  property_id: 'Property',
  room_number: 'Room',
  university_id: 'University',
  dob: 'Date of birth',
  lease_start: 'Lease start',
  lease_end: 'Lease end',
} as const satisfies { [K in keyof FieldsOf<'Corvanta.Student'> | 'firstname' | 'lastname' | 'email' | 'phone']?: string };
export type Key = keyof typeof headings;

export const shownDate = (stored: string | null | undefined) => dayFirst(stored ?? '');

/** The columns of such a file, for a resident with their member, property and university. */
export const fileColumns = {
  [headings.firstname]: (row: Row) => row._member_id?.firstname,
  [headings.lastname]: (row: Row) => row._member_id?.lastname,
  [headings.email]: (row: Row) => row._member_id?.email,
  [headings.phone]: (row: Row) => row._member_id?.phone,
  [headings.property_id]: (row: Row) => row._property_id?.name,
  [headings.room_number]: (row: Row) => row.room_number,
  [headings.university_id]: (row: Row) => row._university_id?.name,
  [headings.dob]: (row: Row) => shownDate(row.dob),
  [headings.lease_start]: (row: Row) => shownDate(row.lease_start),
  [headings.lease_end]: (row: Row) => shownDate(row.lease_end),
} satisfies { [Heading in (typeof headings)[Key]]: Columns[string] };
