import { expect, type BrowserContext, type Request } from '@playwright/test';
import '../src/entities';
import { allEntities, compareIds, entityOf, isEmpty, type Entity, type Field, type Row } from '../src/lib/entity';
import { heardByStranger, isShownByStranger, saidByStranger } from '../server/testing/stranger';
import type { Site } from './site';

/** What the stranger has stored in every record with such a field: values that are in none of our lists, or in another form. */
export const strangeValues: Row = {
  enrolment_type: 'Full Time',
  schedule_activate: '2031-02-01',
  email_preference: 'Every day',
  colour: 'teal',
  cyclical_welfare_check_day: 'Mon',
  curfew_start: '10:00 pm',
  curfew_end: '6:30 am',
  resolved: 'NULL',
  event_categories: ['Board games', 'Food'],
};

/** Whether a request is for a list that says nothing of who is asking. The stranger then answers with everything. */
const isUnnarrowed = ({ pathname, search }: URL) =>
  /corvanta(property|portfolio|student|event|post)\/api$/.test(pathname) && !/attendance_status|student_session/.test(search);

/** From now on the pages speak to a server that we did not write. Gives the list of what they have sent. */
export async function meetStranger(context: BrowserContext, site: Site) {
  const asAnybody = await site.as('admin@example.com');
  const sent: Request[] = [];
  await context.route(/\/(feature|custom|admin)\//, async route => {
    const request = route.request();
    const isUpload = request.headers()['content-type'] === 'binary/octet-stream'; // Its body cannot be read here.
    if (isUpload || !['fetch', 'xhr'].includes(request.resourceType())) return route.fallback();
    sent.push(request);
    const { address, body } = heardByStranger({ address: request.url(), body: withoutStrangeValues(request.postData()) });
    const url = new URL(address);
    // It answers what is asked, whoever asks.
    if (request.method() === 'GET' && isUnnarrowed(url)) {
      const everything = JSON.stringify(await asAnybody('GET', url.pathname + url.search));
      return route.fulfill({ contentType: 'application/json', body: saidByStranger(everything, strangeValuesOf) });
    }
    const response = await route.fetch({ url: address, postData: body });
    if (response.status() === 404) return route.fulfill({ json: [] }); // It says "none", and not that something is missing.
    const headers = Object.fromEntries(Object.entries(response.headers()).filter(([name]) => isShownByStranger(name)));
    const isJson = headers['content-type']?.includes('json');
    const answer = isJson ? saidByStranger(await response.text(), strangeValuesOf) : await response.body();
    return route.fulfill({ status: response.status(), headers, body: answer });
  });
  return sent;
}

/** Expects a save to write its dates in the form that is told for them, and to hold no related record beside the id of another or none. */
export function expectToldForms(request: Request) {
  if (request.method() !== 'PUT') return;
  const { pathname } = new URL(request.url());
  const entity = allEntities().find(({ urls }) => Object.values(urls).some(root => pathname === root || pathname.startsWith(`${root}/`)));
  if (entity) for (const row of [request.postDataJSON()].flat()) expect(faultsIn(entity, row), pathname).toEqual([]);
}

function faultsIn(entity: Entity, row: Row): string[] {
  const dates = Object.entries(entity.fields).filter(([key, field]) => !isToldDate(field, row[key]));
  const related = entity.relations.flatMap(({ key, held, field }) => {
    const part = row[held];
    if (field.kind === 'many' || !part) return (part ?? []).flatMap((one: Row) => faultsIn(entityOf(field.to), one));
    return [...(!part.id || compareIds(part.id, row[key]) ? [] : [held]), ...faultsIn(entityOf(field.to), part)];
  });
  return [...dates.map(([key]) => `${key}: ${row[key]}`), ...related];
}

function isToldDate({ kind, dayFirst, unset }: Field, value: unknown) {
  if (!kind.startsWith('date') || isEmpty(value) || value === unset) return true;
  return (dayFirst === true ? /^\d\d-\d\d-\d{4}/ : /^\d{4}-\d\d-\d\d/).test(String(value));
}

/** An answer to a question comes as a text of JSON. */
const strangeValuesOf = (row: Row): Row => ({
  ...Object.fromEntries(Object.entries(strangeValues).filter(([key]) => key in row)),
  ...('question_name' in row && { data: JSON.stringify(row.data) }),
});

/** Takes the strange values out of a save, where they come back as they were given out: our own server never had them. */
function withoutStrangeValues(body: string | null) {
  if (!body?.startsWith('{')) return body ?? undefined;
  const isAsGiven = (key: string, value: unknown) => key in strangeValues && String(value) === String(strangeValues[key]);
  return JSON.stringify(JSON.parse(body), (key, value) => (isAsGiven(key, value) ? undefined : value));
}
