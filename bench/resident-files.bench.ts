/*
 * Times the import of 5,000 residents from a CSV file, the import of the same file again, and the
 * export. The export stands beside a request for the same property's residents as records.
 */
import { expect, Site, test } from '../e2e/fixtures';
import { medianOf, report, timed } from './measure';

const count = 5000;
const actions = '/custom/corvanta/corvantastudent';

test('a file of 5,000 residents', async () => {
  const site = await Site.start();
  const ask = await site.as('staff@example.com');
  const [{ id: property_id }] = await ask('GET', '/feature/corvanta/corvantaproperty/api?name=Wattle House');
  const lines = Array.from({ length: count }, (_, at) => `Sam,Number${at},sam${at}@example.org,01-02-2004,01-01-2020,31-12-2099`);
  const file = Buffer.from(['First name,Last name,Email,Date of birth,Lease start,Lease end', ...lines].join('\n'));
  // The check of the message makes sure that the time belongs to the expected work, not to a quick
  // refusal.
  const send = async (outcome: string) => {
    const _file = { data: `data:text/csv;base64,${file.toString('base64')}` };
    expect((await ask('POST', `${actions}/import_students`, { _file, property_id })).message).toContain(outcome);
  };
  report('import, with an invitation each', { value: await timed(() => send(`${count} residents were imported`)), unit: 'ms' });
  // Relies on the import before it, which made these residents.
  report('the same file again', { value: await timed(() => send(`${count} were there already`)), unit: 'ms' });

  const headers = { authorization: `Bearer ${(await site.login('staff@example.com')).jwtToken}` };
  // Reading the text waits for the whole body, where fetch alone would settle at the headers.
  const download = (path: string) => medianOf(5, () => timed(async () => (await fetch(site.address + path, { headers })).text()));
  const asRecords = await download(`/feature/corvanta/corvantastudent/api?property_id=${property_id}&expand=member_id|guardians`);
  report('export', { value: await download(`${actions}/export_students/${property_id}`), unit: 'ms', baseline: ['as records', asRecords] });
  await site.stop();
});
