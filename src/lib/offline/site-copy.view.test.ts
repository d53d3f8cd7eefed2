/*
 * Browser tests that take one site's offline copy through opening, syncing, a refused reset,
 * closing, an upload to support and the import of a dump. Requests end in a fake server that looks
 * for its reply in `answers`, so what a test puts there before it acts decides what the sync or
 * upload meets. `open` makes the copy and points the record layer at it, and the hook after each
 * test undoes that. Results are read from the page's messages and dialogs, from the database files
 * and from events on `vent`.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import '../../styles/index.css';
import { device } from '../../platform/device';
import { configure } from '../config';
import { connect, keepRecordsOn, recordOf, vent } from '../data';
import { generateUuid } from '../entity';
import { dialog, dismissDialogs, hideMessage, holdWork, settleWork, touch } from '../views';
import { captureConsole, logDb } from './log';
import { connectTo } from './remote';
import { SiteCopy } from './site-copy';
import { siteFileOf } from './site-database';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const message = () => document.querySelector('.veska-message')?.textContent?.trim();

/**
 * Keyed by a piece of the address. The first key that the address contains gives the reply, and is
 * handed the request's body.
 */
let answers: { [path: string]: (body?: unknown) => Response };
let name: string;

beforeEach(() => {
  configure({ isApp: true, isSync: true, syncInBackground: true, syncDisabled: true });
  // Database files are named after the site, so a new name gives each test a file of its own.
  name = generateUuid();
  answers = {};
  connect({
    // An address without an entry gets an empty list. So does a handler that returns nothing, such
    // as a bare `vi.fn()`, which can therefore count calls without making up a reply.
    send: (address, { body }) => Object.entries(answers).find(([path]) => address.includes(path))?.[1](body) ?? Response.json([]),
  });
});

afterEach(() => {
  keepRecordsOn(undefined);
  dismissDialogs();
  hideMessage();
  device.isNative = false;
  vi.restoreAllMocks();
});

/**
 * Can be called again after `close`: `name` stays the same during a test, so the second call finds
 * the file that the first one left.
 */
async function open() {
  const site = await SiteCopy.open({ owner: 1, site: name });
  keepRecordsOn(site.copy);
  onTestFinished(() => site.close().catch(() => {})); // Some tests have closed it already.
  return site;
}

test('a file that cannot be read leaves the app online, with one message, until the data is reset', async () => {
  // Puts a `device` table with a strange column into the site's file beforehand, so that opening
  // meets a table it cannot use.
  const { tables, close } = connectTo({ name: siteFileOf(name) });
  await tables.runSql('CREATE TABLE device (nothing_of_ours)');
  close();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const site = await open();
  expect([site.copy, message()]).toEqual([undefined, 'The local database could not be initialized. Please contact support.']);

  answers.corepage = () => Response.json([{ id: 1, name: 'Home' }]);
  await site.resync();
  expect((await recordOf('Core.Page', { id: 1 }).fetch()).get('name')).toBe('Home');
});

test('the file outlives a worker that is killed while it writes, without any of its open transaction', async () => {
  const killed = connectTo({ name: `${name}.db` });
  // Counts from 1 to 500, one row for each number.
  const numbers = 'WITH RECURSIVE numbers (n) AS (VALUES (1) UNION ALL SELECT n + 1 FROM numbers WHERE n < 500)';
  // 500 random bytes make 1000 hex characters, so the table takes about 500 KB. That is far more
  // than ten cached pages of SQLite's usual 4 KB, which forces changed pages out to the file
  // before any commit.
  await killed.tables.runSql(`CREATE TABLE notes AS ${numbers} SELECT 'kept' AS state, hex(randomblob(500)) AS text FROM numbers`);
  await killed.tables.runSql('PRAGMA cache_size = 10'); // So that half of the change is in the file, as in the middle of a commit.
  await killed.tables.runSql('BEGIN IMMEDIATE');
  await killed.tables.runSql(`UPDATE notes SET state = 'torn'`);
  // Neither COMMIT nor ROLLBACK has run, so the next connection has to bring back the old pages by
  // itself.
  killed.close();

  const { tables, close } = connectTo({ name: `${name}.db` });
  onTestFinished(close);
  // One row left as 'torn' would show up as a second group.
  expect(await tables.runSql('SELECT state, count(*) AS count FROM notes GROUP BY state')).toEqual([{ state: 'kept', count: 500 }]);
});

test('a reset without a server deletes nothing; a logout that did not ask keeps what is unsent', async () => {
  const site = await open();
  await recordOf('Core.Submission', { filename: 'Mine' }).save();
  answers.coreplugin = () => new Response('', { status: 502 });
  await expect(site.resync()).rejects.toMatchObject({ status: 502 });
  await site.close();
  // Opens the same file once more: the submission has to outlast both the failed reset and the
  // close.
  expect((await open()).copy!.state.unsent).toEqual({ 'Core.Submission': 1 });
});

test('a sync that fails is not called a success, and tells only whoever asked', async () => {
  const site = await open();
  const completed = vi.fn();
  vent.on('trigger:app:sync:complete', completed);
  answers.corepage = () => Response.json({ message: 'Come back later' }, { status: 503 });
  // The elements are evaluated from left to right, so `message()` is read after the sync has
  // ended. The silent sync returns false and leaves the page without a message.
  expect([await site.sync([], { silent: true }), message()]).toEqual([false, undefined]);
  expect([await site.sync([]), message(), completed.mock.calls]).toEqual([false, 'Come back later', []]);
});

describe('an app that is too old for its server', () => {
  beforeEach(async () => {
    const { feature, features } = await import('../shell');
    // 14 here against 15 in the server's reply makes the app one model version too old.
    features.push(feature('Core', { modelVersion: 14 }));
    answers.coreplugin = () => Response.json([{ id: 1, name: 'Core', model_version: 15 }]);
    // Vitest runs a function returned from `beforeEach` after the test. `features` is a shared
    // list, so the added entry has to come off again.
    return () => void features.pop();
  });

  test('says so once, and pulls nothing', async () => {
    answers.corepage = vi.fn();
    expect(await (await open()).sync([])).toBe(false);
    await expect.element(page.getByRole('heading', { name: 'Update Required' })).toBeVisible();
    expect(answers.corepage).not.toHaveBeenCalled();
  });

  test('says so again to whoever has stayed for their unsent messages', async () => {
    localStorage.setItem('VESKA.unsent', '[{}]');
    const site = await open();
    // A click waits until its button is there, so the two dialogs are answered in the order in
    // which they appear.
    for (const name of ['OK', 'No']) await button(name).click();
    localStorage.removeItem('VESKA.unsent');
    // Read before the clock is replaced. From then on it stands still, a little more than a minute
    // ahead, so that the notice is due again.
    const later = performance.now() + 60_001;
    vi.spyOn(performance, 'now').mockImplementation(() => later);
    await site.sync([]);
    await expect.element(page.getByRole('heading', { name: 'Update Required' })).toBeVisible();
  });

  test('logs nobody out of a half-filled form, nor of a question that has come behind the phone’s own alert', async () => {
    const events: string[] = [];
    const form = document.body.appendChild(document.createElement('form'));
    // The form is held and touched, which makes it count as half-filled until `settleWork` lets it
    // go.
    holdWork(form);
    touch(form);
    device.dialogs = {
      confirm: async () => true,
      async alert() {
        events.push('told');
        // Not awaited: the alert has to return while the question is still open, so that only the
        // question can hold back the logout.
        void dialog({ message: 'Are you all right?', buttons: ['I need help'] }).answer.then(() => events.push('answered'));
      },
    };
    const loggedOut = () => events.push('logged out');
    vent.on('trigger:logout:before', loggedOut);
    onTestFinished(() => {
      vent.off('trigger:logout:before', loggedOut);
      delete device.dialogs;
      form.remove();
    });

    await (await open()).sync([]);
    // Comes first in the expected order, which shows that the sync told nobody anything while the
    // form was held.
    events.push('saved');
    settleWork(form);
    await button('I need help').click();
    await expect.poll(() => events, { timeout: 3000 }).toEqual(['saved', 'told', 'answered', 'logged out']);
  });
});

test('support gets the database and then the log, which holds no secrets', async () => {
  const site = await open();
  // On any other device the support view disables its upload button and hides the tick for the
  // log.
  device.isNative = true;
  captureConsole();
  onTestFinished(() => void Object.assign(console, _console));
  const circle: { self?: unknown } = {};
  circle.self = circle;
  vi.spyOn(_console!, 'warn').mockImplementation(() => {});
  console.warn('Refused', { password: 'open sesame' }, recordOf('Core.Country', { name: 'Kenya' }));
  console.warn(circle);
  // Polled, as the entries may reach the log later than the call. The password's value is
  // replaced, a record is written as its data, and an object that contains itself, which JSON
  // cannot express, leaves an empty text.
  await expect
    .poll(async () => (await logDb!.readLog()).filter(({ type }) => type === 'warn').map(({ log }) => log))
    .toEqual(['["Refused",{"password":"[hidden]"},{"name":"Kenya"}]', '']);

  const forms: FormData[] = [];
  answers.uploadMobileAppDatabase = form => {
    forms.push(form as FormData);
    return Response.json({ to: 'help@example.com' });
  };
  dialog({ view: site.supportView(), buttons: false });
  await page.getByLabelText('Send the log as well').click();
  await button('Upload Database').click();
  // Says "sent" because two databases went; a single one would be "uploaded".
  await expect.poll(message).toBe('Successfully sent database to help@example.com.');
  expect(forms.map(form => JSON.parse(String(form.get('info'))).basic.database)).toEqual([name, 'logs']);
  // An SQLite file begins with this header, and `[^]*` also runs across line breaks to the entry
  // further on.
  expect(await (forms[1]!.get('file') as File).text()).toMatch(/^SQLite format 3[^]*APP STARTED/);
});

test('a dump is run from its first statement to its last, in the site’s database unless another is named', async () => {
  vi.stubGlobal('VESKA', {});
  onTestFinished(() => void vi.unstubAllGlobals());
  const site = await open();
  // BEGIN is left out by the import and the insert into a missing table fails without stopping it,
  // so the CREATE and the last INSERT are what counts. The apostrophe in the remark and the
  // semicolon in the text must not split a statement wrongly.
  answers.dump = () =>
    new Response(`CREATE TABLE notes (text);\nBEGIN;\n-- It's a dump\nINSERT INTO nowhere VALUES (1);
    INSERT INTO notes VALUES ('one;\nDROP TABLE notes'), ('it''s');\n`);
  await window.VESKA.importDatabase!('/dump');
  await window.VESKA.importDatabase!('/dump', name);

  const other = connectTo({ name: `${name}.db` });
  onTestFinished(other.close);
  for (const { tables } of [site.copy!, other]) {
    expect(await tables.runSql('SELECT text FROM notes')).toEqual([{ text: 'one;\nDROP TABLE notes' }, { text: "it's" }]);
  }
  await site.close();
  expect(window.VESKA.importDatabase).toBeUndefined();
});
