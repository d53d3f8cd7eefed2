import { recordOf, type RecordOf } from '../../lib/data';
import { timestampOf, type Row } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { showMessage } from '../../lib/views';
import { shared } from '../state';
import { residentStatusEnum } from '../values';
import { alertText } from './alert-texts';
import { ask } from './question';

type Resident = RecordOf<'Corvanta.Student'>;

const beingAsked = new WeakSet<Resident>();

/** Asks whether the resident is all right. Everything but a yes raises a welfare alert. */
export async function shoulderTap() {
  const { resident } = shared;
  if (!resident || beingAsked.has(resident)) return;
  beingAsked.add(resident);
  // An acknowledgement that hangs must not hold up a call for help.
  const signal = AbortSignal.timeout(5000);
  const acknowledged = saveShoulderTapResponse(resident, { virtual_shoulder_tap_ack: true }, signal).catch(problem =>
    getLogger('VESKA.Corvanta').debug('The shoulder tap was not acknowledged', problem),
  );

  const sent = await ask({
    title: alertText('welfare_check_header'),
    message: alertText('welfare_check_body_content'),
    className: 'stack',
    choices: [
      { answer: 'fine', label: alertText('welfare_check_confirm_button_text'), className: 'button' },
      { answer: 'help', label: alertText('welfare_check_request_assistance_button_text'), className: 'button danger' },
    ],
    async send(answer) {
      await acknowledged; // Arriving after the answer, it would open the check again.
      await saveShoulderTapResponse(resident, { virtual_shoulder_tap_response: true, ...(answer === 'fine' ? allRight() : needsHelp) });
    },
    askAgain: shoulderTap,
  });
  beingAsked.delete(resident);
  if (sent)
    showMessage(
      'success',
      // Whether anybody was woken by it is not known here.
      sent.answer === 'fine' ? 'Thank you. Your answer has been sent.' : 'Your call for help has been sent to the team at your property.',
    );
}

/** Sends nothing else that may have been changed in the shared record. */
export async function saveShoulderTapResponse(resident: Resident, values: Row, signal?: AbortSignal) {
  resident.take(await recordOf('Corvanta.Student', { id: resident.id }).save(values, { suppressSpinner: true, signal }));
}

const needsHelp = { status: residentStatusEnum.WELFARE_ALERT };

const allRight = () => ({
  status: residentStatusEnum.OK,
  virtual_shoulder_tap_time: null,
  virtual_shoulder_tap_ack: false,
  virtual_shoulder_tap_ack_time: timestampOf(),
});
