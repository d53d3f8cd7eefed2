import { isOn, timestampOf } from '../../lib/entity';
import { hasCalled, isAlert, residentStatusEnum, type Resident } from './residents';

const { OK, LATE, WELFARE_ALERT } = residentStatusEnum;

/**
 * What each event saves over the present record of a resident. Beside these, only the server changes a status: it raises alerts by itself.
 * A call for help stands until staff close it, or until the resident answers a new question.
 */
export const statusAfter = {
  /** The server asks whether they are all right. */
  question: () => ({ virtual_shoulder_tap_time: timestampOf(), virtual_shoulder_tap_ack: 0, virtual_shoulder_tap_response: 0 }),

  /** Their phone shows the question. It takes back every answer but a call: an alert that their silence raises would pass for one. */
  showing: (latest: Resident) => ({ virtual_shoulder_tap_ack: 1, virtual_shoulder_tap_response: hasCalled(latest) ? 1 : 0 }),

  /** "I need help". By its time, staff who are closing an earlier alert learn that this one has come since. */
  call: () => ({
    status: WELFARE_ALERT,
    recent_status_time: timestampOf(),
    virtual_shoulder_tap_ack: 1,
    virtual_shoulder_tap_response: 1,
  }),

  /**
   * "I am fine". It takes back no call from another phone: this one may be in the hands of somebody who wants it out of the way.
   * On the server a welfare alert then gives way to what it has covered. Every other alert is the staff's to close: whoever is late is
   * fine, and not at home.
   */
  fine(latest: Resident) {
    if (hasCalled(latest)) return;
    const answered = { ...noQuestion, virtual_shoulder_tap_response: 1, virtual_shoulder_tap_ack_time: timestampOf() } as const;
    const status = latest.get('status');
    return isAlert(status) && status !== WELFARE_ALERT ? answered : { status: OK, ...answered };
  },

  /** Staff close the alert. */
  reset: (latest: Resident) => ({ ...closed(timestampOf()), ...(latest.get('status') === WELFARE_ALERT && noQuestion) }),

  /** Staff sign the resident in. Of their alerts only "Late" is said to be closed: the server closes the others by the status. */
  signIn(latest: Resident) {
    const now = timestampOf();
    return { last_checkin: now, ...(latest.get('status') === LATE ? closed(now) : { status: OK }) };
  },

  /** Curfew monitoring is on or off from now on. Whoever is newly monitored has no status until the server gives them one. */
  monitoring(isMonitored: boolean, latest?: Resident) {
    const isSwitched = !latest || isOn(latest.get('curfew_configuration')) !== isMonitored;
    // An alert is closed by somebody who means to, never by a switch.
    return isSwitched && !isAlert(latest?.get('status')) ? { status: isMonitored ? null : ('Curfew Off' as const) } : undefined;
  },
};

const noQuestion = { virtual_shoulder_tap_time: null, virtual_shoulder_tap_ack: 0 } as const;
const closed = (now: string) => ({ status: OK, status_changed: 1, status_resolved: now, recent_status_time: now }) as const;
