import { vent, within } from '../../lib/data';
import { compareIds } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { session } from '../../lib/session';
import { SNS, type PushPayload } from '../../lib/session/push';
import { alert, reportFailure, whileUnderWay } from '../../lib/views';
import { device } from '../../platform/device';
import { allPromise, askAgain, followReady, shared } from '../state';
import { notificationTypes } from '../values';
import type { AlertType } from './log';

type Handler = (payload: PushPayload, id: string) => Promise<unknown>;

/** What a notification can ask for, in the order in which it is tried. The code of each comes with its first notification. */
const triggers: [pattern: RegExp, handler: Handler][] = [
  [/^trigger:app:post:(.*)/, (payload, id) => whenReady(import('./notices'), code => code.inAppPostNotification(id, payload))],
  [/^trigger:app:event:(.*)/, (payload, id) => whenReady(import('./notices'), code => code.inAppEventNotification(id, payload))],
  [/^shoulderTap$/, () => whenKnown(import('./shoulder-tap'), code => code.shoulderTap())],
  [/^cyclicalWelfare$/, () => whenKnown(import('./welfare-question'), code => code.cyclicalWelfareNotification())],
  [/^sendPossibleMissedPushNotification$/, ({ message = '' }) => alert(message)],
];

/** Takes the product's own notifications, and asks for those that a resident has missed. */
export function followPushes() {
  const usual = SNS.onNotification;
  SNS.onNotification = payload => {
    const handling = handle(payload);
    if (!handling) return usual(payload);
    handling.catch(reportFailure);
    SNS.Push?.finish?.(); // A phone holds back further notifications until it has been told.
  };
  followReady(({ resident }) => {
    if (!resident) return;
    const asking = whenReady(import('./missed'), code => code.receiveMissedAlerts());
    asking.catch(problem => device.isOnline() && reportFailure(problem)); // Offline nobody could do anything about it.
  });
  device.on('resume', askMissedQuestion);
  device.on('resume', askMissedPost);
  device.on('online', askMissedQuestion);
}

/** A phone keeps the app for days, and does not hand it what came in the background and was not tapped. */
const askMissedQuestion = () => askMissed(notificationTypes.cyclicalWelfare);

/** After all that is read again then: by that time a post that was tapped counts as received, and "View" finds the one that was not. */
function askMissedPost() {
  if (!device.isOnline()) window.addEventListener('online', askMissedPost, { once: true }); // The network often comes back after the app.
  else if (shared.filledAt) askMissed(notificationTypes.post, askAgain());
}

function askMissed(type: AlertType, before?: Promise<unknown>) {
  Promise.all([import('./missed'), before])
    .then(([code]) => code.receiveAlert(type))
    .catch(problem => getLogger('VESKA.Corvanta').debug('What was missed could not be asked for', problem)); // Nobody asked for it.
}

/** Nothing when the notification is not the product's. */
function handle(payload: PushPayload) {
  for (const [pattern, handler] of triggers) {
    const found = pattern.exec(String(payload.additionalData.trigger));
    if (found) return handler(payload, found[1] ?? '');
  }
}

/** A notification may start the app, so it waits until its person is known. If they sign out meanwhile, it is not the next one's. */
async function whenReady<Code>(loading: Promise<Code>, run: (code: Code) => unknown) {
  const detected = allPromise();
  const recipient = shared;
  const [code] = await Promise.all([loading, detected.catch(() => next('trigger:corvanta:ready'))]);
  if (recipient === shared) await run(code);
}

/**
 * A question waits for nothing but its person and its words: it may be their only way to call for help, and an app that starts while thousands
 * do may not get its events. Staff may have worded it anew for what has just happened: "I am outside" is another answer than "I am fine".
 * Behind a slow line it comes in the words that are known here.
 */
async function whenKnown<Code>(loading: Promise<Code>, run: (code: Code) => unknown, whose = session.user.id) {
  allPromise().catch(() => undefined);
  if (!shared.currentUser) await next('trigger:corvanta:person'); // What hangs on their role may be refused, or take long.
  // Whoever has not used the app for weeks may have to sign in again first, and is asked then.
  if (whose && !compareIds(whose, session.user.id)) return;
  const [recipient, asked] = [shared, session.user.id];
  const words = within(5000, shared.alertMessages.refresh({}, { suppressSpinner: true }));
  const [code] = await whileUnderWay(Promise.all([loading, words]));
  const isAnswered = recipient === shared && (await run(code));
  if (!isAnswered && recipient !== shared) await whenKnown(loading, run, asked); // Their session has ended under the question.
}

/** Waits for what comes once it is known who somebody is. The screen that waits for the same tells of a failure, and offers to try again. */
const next = (event: 'trigger:corvanta:person' | 'trigger:corvanta:ready') => new Promise(resolve => vent.once(event, resolve));
