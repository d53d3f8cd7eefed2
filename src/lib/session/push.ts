import { device } from '../../platform/device';
import { pushService, type Push, type PushPayload } from '../../platform/push';
import { config } from '../config';
import { briefly, isRefusal, respond, scattered, serverAddress } from '../data';
import type { Id } from '../entity';
import { getLogger } from '../log';
import { slugify } from '../text';
import { alert } from '../views';
import { dispatchNotification } from './notifications';
import { session } from './session';
import { forget, store, stored } from './storage';

const registrationTime = 3000;
const retryTime = 120_000;
const log = () => getLogger('VESKA.Extension.SNS');

let timer: ReturnType<typeof setTimeout> | undefined;
/** The registration that is under way, and how to end it. */
let pending: { outcome: Promise<boolean>; settle(isRegistered: boolean): void } | undefined;
/** The address that tells the server whose device this is, until it has heard: it sends nothing to a phone that it does not know. */
let untold: string | undefined;
let nextTry: ReturnType<typeof setTimeout> | undefined;
/** The last registration failed because the person does not allow notifications. */
let isForbidden = false;

export type { PushPayload };

/** Push notifications: registers the device, tells the server whose it is, and takes in what arrives. */
export const SNS = {
  registrationId: null as string | null,
  Push: undefined as Push | undefined,

  /** A feature may wrap this to take its own triggers first. */
  onNotification(payload: PushPayload) {
    dispatchNotification(payload, SNS.Push);
  },

  afterRegistered(_registrationId: string) {},

  onError(problem?: unknown) {
    log().error('SNS Error', problem);
  },

  /** Answers whether the device is registered in the end, also with the server where that has failed before. */
  async register(afterRegisterCallback?: (registrationId: string) => void, onErrorCallback?: (problem?: unknown) => void) {
    if (SNS.registrationId) {
      log().info('Already registered for push notifications');
      await tellServer().catch(notTaken);
      return !untold;
    }
    SNS.afterRegistered = afterRegisterCallback ?? SNS.afterRegistered;
    SNS.onError = onErrorCallback ?? SNS.onError;
    return pending?.outcome ?? beginRegistration();
  },

  onRegistered({ registrationId }: { registrationId: string }) {
    log().info('SNS Registered');
    SNS.registrationId = registrationId;
    pending?.settle(true);
    // Always for whoever is signed in now: the plugin may report again long after somebody else's login.
    const { id } = session.member;
    if (id) sendEndpoint(id).catch(notTaken);
    SNS.afterRegistered(registrationId);
  },

  onRegistrationTimeout() {
    log().warn('SNS Registration Timeout');
    fail();
  },

  /** From now on the member's notifications come to this device. */
  async registerEndpoint(memberId: Id | null | undefined, site?: string) {
    if (!memberId) {
      log().warn('SNS: Could not register enpoint without memberId and token');
      throw new Error('There is no member to register for');
    }
    if (SNS.registrationId || (await SNS.register())) return sendEndpoint(memberId, site);
    if (device.isNative) void alert(whyNot(config.appName), { title: 'Notice' });
    throw new Error('This device receives no push notifications');
  },

  /** The person has not turned notifications off on this device. Signing out forgets it. */
  isWanted: () => !stored('pushOff'),

  /** Turns notifications on or off for this device, and answers whether that worked. */
  async want(isWanted: boolean) {
    if (!isWanted) SNS.unregister();
    else if (!(await SNS.register())) return false;
    if (isWanted) forget(['pushOff']);
    else store('pushOff', 1);
    return true;
  },

  unregister() {
    pending?.settle(false);
    // At once: a login that follows must not count on a registration that is about to end.
    SNS.registrationId = null;
    untold = undefined;
    SNS.Push?.unregister().then(
      () => log().info('Unregistered from Push Notifications'),
      () => log().warn('Could not unregister'),
    );
  },
};

/** Whoever has said no would otherwise blame the phone, and never look for the switch. */
const whyNot = (appName: string) =>
  isForbidden
    ? `Notifications from ${appName} are turned off in the settings of this device. You can turn them on there.`
    : `Your device (or operating system version) does not support push notifications issued by ${appName}. ` +
      `This will NOT affect any other functionality of ${appName}.`;

function beginRegistration() {
  log().info('Registering SNS...');
  let answer!: (isRegistered: boolean) => void;
  const outcome = new Promise<boolean>(resolve => {
    answer = resolve;
  });
  pending = {
    outcome,
    settle(isRegistered) {
      clearTimeout(timer);
      pending = undefined;
      answer(isRegistered);
    },
  };
  startPlugin().catch(fail);
  return outcome;
}

async function startPlugin() {
  const start = await pushService(config.pushStandIn && serverAddress(config.pushStandIn));
  if (!start) {
    log().error('The push notifications plugin is missing');
    return pending?.settle(false);
  }
  SNS.Push = await start({ registration: SNS.onRegistered, notification: payload => SNS.onNotification(payload), error: fail });
  // Only now: the time that a person takes over the permission is not the plugin's.
  clearTimeout(timer);
  if (pending) timer = setTimeout(SNS.onRegistrationTimeout, registrationTime);
}

function fail(problem?: unknown) {
  isForbidden = (problem as Error | undefined)?.name === 'NotAllowedError';
  pending?.settle(false);
  SNS.onError(problem);
}

function sendEndpoint(memberId: Id, site?: string) {
  const [name = ''] = (site || session.site).replace(/\s/g, '').split('.');
  const host = name && config.server_tld && !config.serverUrl ? `https://${slugify(name)}${config.server_tld}` : '';
  untold = `${host}/custom/core/core/registerPushEndpoint/${memberId}?token=${encodeURIComponent(SNS.registrationId ?? '')}`;
  return tellServer();
}

async function tellServer() {
  const address = untold;
  if (!address) return;
  try {
    await respond('GET', address, undefined, briefly()); // A login waits for it.
    if (address === untold) untold = undefined;
  } catch (problem) {
    clearTimeout(nextTry);
    if (!isRefusal(problem) || problem.status >= 500) nextTry = setTimeout(() => void tellServer().catch(notTaken), scattered(retryTime));
    throw problem;
  }
}

const notTaken = () => log().warn('The server did not take the push endpoint');
