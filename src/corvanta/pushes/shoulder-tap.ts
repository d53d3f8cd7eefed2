import { patient, quietly, recordOf, urgently, type RecordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { showMessage } from '../../lib/views';
import { shared } from '../state';
import { residentStatusEnum, statusAfter } from '../values';
import { alertText } from './alert-texts';
import { ask } from './question';

type Resident = RecordOf<'Corvanta.Student'>;

const beingAsked = new WeakSet<Resident>();

/** Asks whether the resident is all right. Everything but a yes raises a welfare alert. */
export async function shoulderTap() {
  const { resident } = shared;
  if (!resident || beingAsked.has(resident)) return;
  beingAsked.add(resident);
  const answering = new AbortController();
  const acknowledged = saveShoulderTapResponse(resident, statusAfter.showing, answering.signal).catch(problem =>
    getLogger('VESKA.Corvanta').debug('The shoulder tap was not acknowledged', problem),
  );

  const sent = await ask({
    words: () => ({
      title: alertText('welfare_check_header'),
      message: alertText('welfare_check_body_content'),
      choices: [
        { answer: 'fine', label: alertText('welfare_check_confirm_button_text'), className: 'button' },
        { answer: 'help', label: alertText('welfare_check_request_assistance_button_text'), className: 'button danger' },
      ],
    }),
    className: 'stack',
    async send(answer) {
      answering.abort();
      await acknowledged; // Arriving after the answer, it would open the check again.
      await saveShoulderTapResponse(resident, answer === 'fine' ? statusAfter.fine : statusAfter.call);
    },
    askAgain: shoulderTap,
  });
  beingAsked.delete(resident);
  if (!sent) return;
  if (!sent.answer) return showMessage('alert', unanswered, 0);
  // Whether anybody was woken by it is not known here: their house may have no number to alert.
  if (sent.answer !== 'fine' || resident.get('status') === residentStatusEnum.WELFARE_ALERT)
    return showMessage('success', 'Your call for help has been sent to the team at your property. If nobody comes, please call them.', 0);
  const thanks = `Thank you. Your answer “${alertText('welfare_check_confirm_button_text')}” has been sent.`;
  // Beside it stood "I need help", and the app has no other way to say that.
  showMessage('success', thanks, 30_000, { label: 'Undo', run: () => resident === shared.resident && shoulderTap() });
}

/** Whoever has pressed Back by habit called for nothing, and cannot take the alert back by themselves. */
const unanswered = 'You did not answer, so the team at your property has been asked to check on you. Please call them.';

/**
 * Saves what the present record is to be answered with, if anything. Whoever calls for help on a bad network must soon read that nobody
 * was told, and what was given up must not arrive after the next answer. An acknowledgement must not hold the answer up: `answered` ends
 * it while the record is still being read. After five seconds it no longer leaves, and one that has left is given up.
 */
async function saveShoulderTapResponse(resident: Resident, answerTo: (latest: Resident) => Row | undefined, answered?: AbortSignal) {
  const { signal } = patient(answered && 5000); // Without its `onProgress`, no sign of life prolongs the wait.
  const options = { ...quietly, signal, urgent: answered ? undefined : urgently };
  const reading = { ...options, signal: answered ?? signal };
  const latest = await recordOf('Corvanta.Student', { id: resident.id }).fetch({ expand: ['member_id'] }, reading);
  const answer = answerTo(latest);
  resident.take(answer ? await latest.save(answer, { ...options, overLatest: false }) : latest);
}
