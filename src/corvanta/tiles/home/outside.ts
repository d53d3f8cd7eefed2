import { config } from '../../../lib/config';
import { action } from '../../../lib/data';
import { alert, failureText } from '../../../lib/views';
import { device } from '../../../platform/device';
import { openAndFollow } from '../../../platform/in-app-browser';
import { navigateTo, portfolioMenuPath } from '../../navigation';

const mobileAuth = action<void, { authCode: string }>({ method: 'GET', path: '/custom/corvanta/higherlogic/mobileAuth/' });

/** The community site sends a stranger to the firm's portal. From there the code leads back in, without a second login. */
export async function openCommunity() {
  try {
    const { authCode } = await mobileAuth();
    await openAndFollow(config.communityUrl, loaded => signOnAddress(loaded, authCode));
  } catch (problem) {
    await alert(failureText(problem));
  }
}

/** Asked whether it has another app, a phone says no unless the native project names that app. So it is simply tried. */
export async function openWelfareApp() {
  const { address, store } = config.welfareApp[device.info.platform === 'android' ? 'android' : 'ios'];
  if (!device.isNative || !(await device.openApp(address))) await device.openApp(store);
}

/** The app is made for residents: the work of staff is on the portal. */
export const openStaffPortal = () => navigateTo(portfolioMenuPath);

/** The code goes into no page but the portal's own: any other could name the portal somewhere in its address. */
function signOnAddress(loaded: string, code: string) {
  const { origin, searchParams } = new URL(loaded);
  if (origin !== new URL(config.communityPortalUrl).origin) return undefined;
  const query = new URLSearchParams({ state: searchParams.get('state') ?? '', code });
  return new URL(`/HigherLogic/Security/OAUTH/Authentication.aspx?${query}`, config.communityUrl).href;
}
