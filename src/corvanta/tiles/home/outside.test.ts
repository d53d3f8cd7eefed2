/*
 * Tests the ways from the home screen to the community site and to the welfare app. The community
 * tests run against a seeded test server and a simulated in-app browser, which records the
 * addresses opened and the scripts run and lets a test report a page as loaded. The app tests
 * replace `openApp` on the shared `device`, so each test relies on the clean-up that puts the
 * device back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { logins, smallFirm } from '../../../../server/corvanta/testing/small-firm';
import { serverForTest } from '../../../../server/testing';
import { config } from '../../../lib/config';
import { device } from '../../../platform/device';
import { inAppBrowserStandIn } from '../../../platform/testing/in-app-browser';
import { openCommunity, openWelfareApp } from './outside';

/**
 * `dialogs: undefined` comes first so that the key is there even if the device has none.
 * `Object.assign` overwrites but does not delete, so dialogs set by one test would otherwise last
 * into the next.
 */
const browser = { dialogs: undefined, ...device };
afterEach(() => {
  Object.assign(device, browser);
  vi.unstubAllGlobals();
});

/**
 * Sets the flag on every listed property, so it does not matter which one the resident lives in,
 * and then signs that resident in.
 */
function siteWithCommunity(show_community_button = 1) {
  const site = serverForTest({ seed: 'core' });
  smallFirm(site.seed);
  const properties = site.server.records('Corvanta.Property');
  for (const { id } of properties.list({})) properties.save({ show_community_button }, id);
  site.as(logins.resident);
  return site;
}

test('sent to the portal, the community browser goes back in with the code, once', async () => {
  siteWithCommunity();
  const { opened, scripts, load } = inAppBrowserStandIn();
  await openCommunity();
  // `%22` is a quotation mark. It is decoded when the state is read and encoded again for the new
  // address, so it cannot end the string inside the script.
  load(`${config.communityPortalUrl}login?state=a%22b`);
  load(`${config.communityPortalUrl}login?state=again`);
  expect(opened).toEqual([config.communityUrl]);
  expect(scripts).toEqual([
    expect.stringMatching(
      /^location\.assign\("https:\/\/community\.example\.org\/HigherLogic\/Security\/OAUTH\/Authentication\.aspx\?state=a%22b&code=[\w-]{32}"\)$/,
    ),
  ]);
});

// In turn: the community's own site, a host that merely begins with the portal's name, and another
// host that names the portal in its query. Comparing origins refuses all three, where a comparison
// of text could take the second or third for the portal.
test.each([
  'https://community.example.org/home',
  'https://portal.example.org.thief.example/?state=1',
  'https://thief.example/?https://portal.example.org/',
])('the code never reaches %s', async address => {
  siteWithCommunity();
  const { scripts, load } = inAppBrowserStandIn();
  await openCommunity();
  load(address);
  expect(scripts).toEqual([]);
});

test('a resident whose property has no community is told so, and nothing opens', async () => {
  siteWithCommunity(0);
  const { opened } = inAppBrowserStandIn();
  const alert = vi.fn(async () => {});
  vi.stubGlobal('document', { querySelectorAll: () => [] }); // A dialog looks for busy buttons, and Node has none.
  device.dialogs = { alert, confirm: async () => false };
  // The browser is opened only after the code has arrived, so a refusal leads straight to the
  // dialog and `opened` stays empty.
  await openCommunity();
  expect(alert).toHaveBeenCalledWith(expect.stringContaining('The community is for residents'), expect.anything());
  expect(opened).toEqual([]);
});

test.each([
  ['android', 'welfare:', 'welfare://'],
  ['android', 'market:', 'market://details?id=org.example.welfare'],
  ['ios', 'welfare:', 'welfare://'],
  ['ios', 'https:', 'https://apps.example.org/welfare'],
  ['web', ':', 'https://apps.example.org/welfare'],
])('on %s where an app takes "%s", "Welfare App" opens %s', async (platform, taken, address) => {
  const opened: string[] = [];
  // `push` returns the new length, so an accepted address gives true; a refused one is not
  // recorded.
  const openApp = async (asked: string) => asked.includes(taken) && !!opened.push(asked);
  Object.assign(device, { isNative: platform !== 'web', info: { ...device.info, platform }, openApp });
  await openWelfareApp();
  expect(opened).toEqual([address]);
});
