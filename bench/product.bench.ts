/*
 * Times two ways to a resident's home screen on a slowed phone: through the login form, and from
 * the start of an app that was opened as the resident before. Both end when the greeting is
 * visible. The page's own list of requests then shows how many rounds those for records took, and
 * which addresses were asked more than once.
 */
import type { Page } from '@playwright/test';
import { phone, press, seedPassword, test } from '../e2e/fixtures';
import { giveConsent } from '../e2e/login';
import { report } from './measure';

test.use(phone);

const resident = 'resident@example.com';
const greeting = (page: Page) => page.getByRole('heading', { name: /Mia/ }).waitFor();

test("from the login to a resident's home screen, on a slow phone", async ({ app }) => {
  const page = await app(null, 'corvanta_login_tile');
  await giveConsent(page);
  await page.getByLabel('Email').fill(resident);
  await page.getByLabel('Password').fill(seedPassword);
  // Only now, so that loading and filling the form stays quick and uncounted.
  await slowDown(page);
  // The page's clock, not Node's, because the start times of requests are compared with it. It
  // would begin anew if the login loaded another document.
  const since = await page.evaluate(() => performance.now());
  await press(page, 'Login');
  await greeting(page);
  await reportSince(page, since, 'login to home screen');
});

test('from the start of the app to the home screen, on a slow phone', async ({ app, page }) => {
  await app(resident);
  await greeting(page);
  const browser = await slowDown(page);
  // The order matters: the first turn uses the code that opening the app has left in the cache,
  // the second empties it.
  for (const isFirstTime of [false, true]) {
    await page.goto('about:blank');
    if (isFirstTime) await browser.send('Network.clearBrowserCache');
    // Returns as soon as the navigation is committed, so the greeting alone decides the end. The
    // page's clock starts with the navigation, hence the 0 below.
    await page.goto('/app/', { waitUntil: 'commit' });
    await greeting(page);
    await reportSince(page, 0, `start to home screen, code ${isFirstTime ? 'downloaded' : 'on the phone'}`);
  }
});

async function slowDown(page: Page) {
  const browser = await page.context().newCDPSession(page);
  // The protocol wants bytes: 1.6 megabits a second are 200,000 of them.
  const bytesASecond = 1_600_000 / 8;
  const line = { offline: false, latency: 150, downloadThroughput: bytesASecond, uploadThroughput: bytesASecond };
  await browser.send('Network.enable');
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await browser.send('Network.emulateNetworkConditions', line);
  return browser;
}

async function reportSince(page: Page, since: number, name: string) {
  const { now, requests } = await page.evaluate(
    from => ({
      now: performance.now(),
      requests: (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(({ startTime }) => startTime >= from)
        .map(({ name, startTime, responseEnd }) => ({ name, startTime, responseEnd })),
    }),
    since,
  );
  const forRecords = requests.filter(request => /\/feature\/corvanta\/\w+\/api/.test(request.name));
  // That address is asked two different questions, which only their bodies tell apart.
  const addresses = requests.map(request => request.name).filter(address => !address.endsWith('/get_recent_alert'));
  // Keeps every occurrence after the first: of a, b, a, a the last two stay, so a counts as
  // repeated twice.
  const repeated = addresses.filter((address, place) => addresses.indexOf(address) < place);
  report(name, { value: now - since, unit: 'ms', limit: 3000 });
  report(`  rounds of its ${forRecords.length} requests for records`, { value: roundsOf(forRecords), unit: '', limit: 2 });
  report(`  made twice, of all ${requests.length} requests`, { value: repeated.length, unit: '', limit: 0 });
  for (const address of repeated) console.log(`       ${address}`);
}

/** A round begins with a request that is made when all before it have been answered. */
function roundsOf(requests: readonly { startTime: number; responseEnd: number }[]) {
  // Entries come in the order of their start. With requests from 0 to 100, 10 to 80 and 120 to
  // 200, the first counts as nothing precedes it, the second overlaps, the third counts: two
  // rounds.
  return requests.filter((request, place) => requests.slice(0, place).every(earlier => earlier.responseEnd <= request.startTime)).length;
}
