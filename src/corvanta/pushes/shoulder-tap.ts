import { NotReached, recordOf, within, type RecordOf, type SaveOptions } from '../../lib/data';
import { dayFirst, isOn, timestampOf, type Row } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { showMessage } from '../../lib/views';
import { shared } from '../state';
import { residentStatusEnum } from '../values';
import { alertText } from './alert-texts';
import { ask } from './question';

type Resident = RecordOf<'Corvanta.Student'>;
const { OK, WELFARE_ALERT } = residentStatusEnum;

const beingAsked = new WeakSet<Resident>();

/** Asks whether the resident is all right. Everything but a yes raises a welfare alert. */
export async function shoulderTap() {
  const { resident } = shared;
  if (!resident || beingAsked.has(resident)) return;
  beingAsked.add(resident);
  // One that hangs must not hold up a call for help.
  const wasAnswered = saveShoulderTapResponse(resident, { virtual_shoulder_tap_ack: true }, { patience: 5000 })
    .catch(problem => getLogger('VESKA.Corvanta').debug('The shoulder tap was not acknowledged', problem))
    .then(() => isOn(resident.get('virtual_shoulder_tap_response')));

  const sent = await ask({
    title: alertText('welfare_check_header'),
    message: alertText('welfare_check_body_content'),
    className: 'stack',
    choices: [
      { answer: 'fine', label: alertText('welfare_check_confirm_button_text'), className: 'button' },
      { answer: 'help', label: alertText('welfare_check_request_assistance_button_text'), className: 'button danger' },
    ],
    async send(answer) {
      const before = await wasAnswered; // Arriving after the answer, the acknowledgement would open the check again.
      const amend = (latest: Row) => (!before && hasCalled(latest) ? latest : allRight(latest));
      if (answer === 'fine') await saveShoulderTapResponse(resident, {}, { amend });
      else await saveShoulderTapResponse(resident, { virtual_shoulder_tap_response: true, status: WELFARE_ALERT });
    },
    askAgain: shoulderTap,
  });
  beingAsked.delete(resident);
  if (sent)
    showMessage(
      'success',
      // Whether anybody was woken by it is not known here.
      sent.answer === 'fine' && resident.get('status') !== WELFARE_ALERT
        ? 'Thank you. Your answer has been sent.'
        : 'Your call for help has been sent to the team at your property.',
    );
}

/**
 * Sends nothing else that may have been changed in the shared record. Whoever calls for help on a bad network must soon read that nobody
 * was told, and what was given up must not arrive after the next answer.
 */
export async function saveShoulderTapResponse(
  resident: Resident,
  values: Row,
  { patience = 30_000, amend }: Pick<SaveOptions, 'amend'> & { patience?: number } = {},
) {
  const sending = new AbortController();
  const { signal } = sending;
  const saved = await within(
    patience,
    recordOf('Corvanta.Student', { id: resident.id }).save(values, { suppressSpinner: true, signal, amend }),
  );
  if (!saved) {
    sending.abort();
    throw new NotReached();
  }
  resident.take(saved);
}

/** Answered since this phone asked, that was a call for help from another one: it stands. */
const hasCalled = ({ status, virtual_shoulder_tap_response }: Row) => status === WELFARE_ALERT && isOn(virtual_shoulder_tap_response);

const allRight = (latest: Row): Row => ({
  ...latest,
  status: OK,
  virtual_shoulder_tap_response: 1,
  virtual_shoulder_tap_time: null,
  virtual_shoulder_tap_ack: 0,
  virtual_shoulder_tap_ack_time: dayFirst(timestampOf()),
});
