import type { BrowserContext, Request } from '@playwright/test';
import { heardByStranger, isShownByStranger, saidByStranger } from '../server/testing/stranger';
import type { Row } from '../src/lib/entity';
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
    const headers = Object.fromEntries(Object.entries(response.headers()).filter(([name]) => isShownByStranger(name)));
    const isJson = headers['content-type']?.includes('json');
    const answer = isJson ? saidByStranger(await response.text(), strangeValuesOf) : await response.body();
    return route.fulfill({ status: response.status(), headers, body: answer });
  });
  return sent;
}

const strangeValuesOf = (row: Row) => Object.fromEntries(Object.entries(strangeValues).filter(([key]) => key in row));

/** Takes the strange values out of a save, where they come back as they were given out: our own server never had them. */
function withoutStrangeValues(body: string | null) {
  if (!body?.startsWith('{')) return body ?? undefined;
  const isAsGiven = (key: string, value: unknown) => key in strangeValues && String(value) === String(strangeValues[key]);
  return JSON.stringify(JSON.parse(body), (key, value) => (isAsGiven(key, value) ? undefined : value));
}
