import { domainToASCII } from 'node:url';
import { optsOut, statusAfter } from '../../../src/corvanta/values';
import { check, dayOf, entityOf, momentOf, searchable } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import { asRecord, type Caller } from '../../records';
import { employeeOf } from '../person';
import { headings, type Key } from './columns';
import type { Cells } from './import-file';

const dates = ['dob', 'lease_start', 'lease_end'] as const;
// Without a lease nobody could be activated or invited again, and without an age nobody knows who has to sign in.
export const required: readonly Key[] = ['firstname', 'lastname', 'email', ...dates];

/** Makes the resident whom a line describes, or refuses it with all its faults. Without a chosen property each line names its own. */
export function residentReader(caller: Caller, chosen?: Row) {
  const { properties: inCare } = employeeOf(caller);
  const allProperties = caller.server.records('Corvanta.Property').list();
  const propertiesNamed = byName(chosen ? [chosen] : allProperties.filter(({ id }) => inCare.includes(id)));
  const universitiesNamed = byName(caller.records('Corvanta.University').list({ expand: 'propertys' }));
  if (chosen) refuseSynced(chosen);

  return (cells: Cells): Row => {
    const { firstname, lastname, email, phone, property_id, university_id, ...own } = cells;
    const [property, namesake] = property_id ? propertiesNamed(property_id) : [chosen];
    const universities = universitiesNamed(university_id);
    // One that is in two cities may stand here twice, and reports about minors go to the one that this property is linked to.
    const university = universities.find(({ propertys }) => propertys.includes(property?.id)) ?? universities[0];
    const member = { firstname, lastname, email: email && asBrowsersSend(email), phone: phone && asDialled(phone), active: 0 };
    const days = Object.fromEntries(dates.map(key => [key, dayIn(cells[key])]));
    const faults = [
      ...required.map(key => !cells[key] && `${headings[key]} is required`),
      email && check(entityOf('Core.Member'), member).email && `"${email}" is not an email address`,
      ...(['phone', 'room_number'] as const).map(
        key =>
          isRewritten(cells[key]) && `${headings[key]} "${cells[key]}" was changed by the spreadsheet. Give its column the format "Text"`,
      ),
      ...dates.map(key => cells[key] && !days[key] && `${headings[key]} "${cells[key]}" is not a date (DD-MM-YYYY)`),
      check(entityOf('Corvanta.Student'), days).lease_end, // Of whoever stays on, only the end is stored.
      !property && faultOfProperty(property_id, chosen),
      namesake && `There are several properties "${property_id}". Import their residents on their own pages`,
      university_id && !university && `There is no university "${university_id}"`,
    ].filter(Boolean);
    if (faults.length) throw new Problem(422, faults.join('; '));
    refuseSynced(property!);
    return { ...own, _member_id: member, university_id: university?.id, ...days, ...rulesOf(property!, days) };
  };
}

/** Finds the rows of a name, however a list writes it. */
function byName(rows: readonly Row[]) {
  const names = rows.map(({ name }) => searchable(name ?? ''));
  return (name = '') => {
    const wanted = searchable(name);
    return wanted ? rows.filter((_, at) => names[at] === wanted) : [];
  };
}

function faultOfProperty(name?: string, chosen?: Row) {
  if (!name) return 'Property is required';
  return chosen ? `This file is imported into ${chosen.name}, not "${name}"` : `You have no property "${name}"`;
}

/** What a property has switched on holds for those who move in, as it does for those who live there. */
const rulesOf = (property: Row, days: Row) => ({
  property_id: property.id,
  curfew_configuration: property.curfew_start ? 1 : 0,
  ...statusAfter.monitoring(!!property.curfew_start),
  location_tracking: property.location_tracking,
  opt_out: optsOut(asRecord(days), property.opt_out_in),
});

/** Whoever logs in with "mia@bücher.example" is known to the server as "mia@xn--bcher-kva.example". */
const asBrowsersSend = (email: string) => email.replace(/(?<=@)[^@]+$/, host => domainToASCII(host) || host);

/**
 * Spreadsheets write a long number as "8.61391E+12", and its last digits are gone. The room "12-4" becomes "12-Apr", and "12-4-1" a day of
 * 2001. They know no day before 1900: "2-11-1204" is a room.
 */
const isRewritten = (text = '') =>
  /^(\d([.,]\d+)?E\+\d+|(?=.*-)(\d+-)?(Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)(-\d+)?)$/i.test(text) ||
  (dayIn(text) ?? '') >= '1900';

/** They also drop what a phone number begins with: the 0 of "0491570006", and the + of "+61491570006". */
const asDialled = (phone: string) => phone.replace(/^(61)?(?=[23478]\d{8}$)/, (_, country) => (country ? '+61' : '0'));

/** A spreadsheet that has opened the sample writes "05-03-2005" back as "5/3/2005". */
function dayIn(text = '') {
  const parts = text.split(/[-/.]/);
  const moment = momentOf(parts.map(part => part.padStart(2, '0')).join('-'));
  return moment && dayOf(moment);
}

function refuseSynced({ sync_with_starrez, name }: Row) {
  if (sync_with_starrez) throw new Problem(422, `The residents of ${name} are managed by StarRez`);
}

/** A line that can be imported as it is. */
export function sample(caller: Caller, { namesProperty }: { namesProperty: boolean }): Row {
  const year = new Date().getFullYear();
  employeeOf(caller);
  return {
    _member_id: { firstname: 'Sam', lastname: 'Sample', email: 'sam.sample@example.org', phone: '0491 570 006' },
    _property_id: namesProperty ? caller.records('Corvanta.Property').first({ sync_with_starrez: 0, sort: 'name' }) : undefined,
    _university_id: caller.records('Corvanta.University').first({ sort: 'name' }),
    room_number: 'A101',
    dob: `${year - 19}-03-25`,
    lease_start: `${year}-02-14`,
    lease_end: `${year + 1}-01-31`,
  };
}
