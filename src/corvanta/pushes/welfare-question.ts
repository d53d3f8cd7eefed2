import { html } from 'lit-html';
import { briefly, madeOnce, recordOf, type RecordOf } from '../../lib/data';
import { getLogger } from '../../lib/log';
import { dialog } from '../../lib/views';
import { device } from '../../platform/device';
import { openLink } from '../links';
import { shared } from '../state';
import { notificationTypes, welfareAnswers, type WelfareAnswer } from '../values';
import { alertSettings, alertText } from './alert-texts';
import good from './faces/good.svg';
import neutral from './faces/neutral.svg';
import poor from './faces/poor.svg';
import { setAlertAsReceived } from './log';
import { ask } from './question';

type Resident = RecordOf<'Corvanta.Student'>;
type Response = RecordOf<'Corvanta.CyclicalWelfareResponse'>;

/** Each answer's face, and the settings that hold the property's reply to it. */
const moods = {
  Good: {
    face: good,
    reply: 'cyclical_welfare_good_response',
    label: 'cyclical_welfare_good_confirm_text',
    link: 'cyclical_welfare_good_confirm_link',
  },
  Neutral: {
    face: neutral,
    reply: 'cyclical_welfare_neutral_response',
    label: 'cyclical_welfare_neutral_confirm_text',
    link: 'cyclical_welfare_neutral_confirm_link',
  },
  Poor: {
    face: poor,
    reply: 'cyclical_welfare_poor_response_body',
    label: 'cyclical_welfare_poor_confirm_text',
    link: 'cyclical_welfare_poor_confirm_link',
  },
} as const;

/** A phone may report one notification several times, and the replay of missed ones may bring it once more. */
const repeatsWithin = 60_000;
const lastAsked = new WeakMap<Resident, number>();
/** The question that was asked last. */
let latest = new AbortController();

/**
 * Asks how the resident feels, stores the answer and shows the property's reply. `tried` has the answers that were given to this question
 * and that the server may have, although its response was lost. Tells whether one was sent.
 */
export async function cyclicalWelfareNotification(force = false, tried = new Map<WelfareAnswer | undefined, Response>()): Promise<unknown> {
  const { resident } = shared;
  if (!resident) return;
  const elapsed = Date.now() - (lastAsked.get(resident) ?? -Infinity);
  if (!force && elapsed < repeatsWithin)
    return getLogger('VESKA.Corvanta').debug(`Ignoring a repeated welfare question after ${elapsed} ms`);
  lastAsked.set(resident, Date.now());
  void setAlertAsReceived(notificationTypes.cyclicalWelfare);
  // That of last week may still stand. Answered one after the other, they would all count for today.
  latest.abort();
  latest = new AbortController();

  const sent = await ask<WelfareAnswer>({
    words: () => ({
      title: alertText('cyclical_welfare_check_header'),
      message: alertText('cyclical_welfare_check_content'),
      choices: welfareAnswers.map(answer => ({ answer, label: html`<img src=${moods[answer].face} alt="">${answer}` })),
    }),
    className: 'moods',
    send(answer) {
      if (!tried.has(answer)) tried.set(answer, responseOf(resident, answer));
      return tried.get(answer)!.save({}, briefly());
    },
    askAgain: () => cyclicalWelfareNotification(true, tried),
    withdrawn: latest.signal,
  });
  if (sent) await cyclicalWelfareReplyAlert(sent.answer);
  return !!sent;
}

const responseOf = (resident: Resident, response?: WelfareAnswer) =>
  madeOnce(recordOf('Corvanta.CyclicalWelfareResponse', { student_id: resident.id, response }));

async function cyclicalWelfareReplyAlert(answer?: WelfareAnswer) {
  const settings = alertSettings();
  const said = (part: 'reply' | 'label' | 'link') => answer && settings?.get(moods[answer][part]);
  const [label, link] = [said('label'), said('link')];
  const pressed = await dialog({
    title: settings?.get('cyclical_welfare_check_header') ?? undefined,
    message: said('reply') || 'Thanks for responding! Have a great week!',
    buttons: label ? [label, 'Dismiss'] : ['Dismiss'],
    escKey: true,
    className: 'welfare',
  }).answer;
  if (label && link && pressed === 1) await openLink(link, { open: device.openApp });
}
