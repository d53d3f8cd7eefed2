import noSignal from '@tabler/icons/outline/antenna-bars-off.svg?raw';
import clock from '@tabler/icons/outline/clock.svg?raw';
import doorExit from '@tabler/icons/outline/door-exit.svg?raw';
import heartbeat from '@tabler/icons/outline/heartbeat.svg?raw';
import info from '@tabler/icons/outline/info-circle.svg?raw';
import moonOff from '@tabler/icons/outline/moon-off.svg?raw';
import shield from '@tabler/icons/outline/shield-x.svg?raw';
import { html, nothing } from 'lit-html';
import { isOn } from '../../../lib/entity';
import { icon, tipButton } from '../../../lib/views';
import { hasCalled, isAlert, residentStatusEnum } from '../../values';
import type { Resident } from './given';

const { WELFARE_ALERT, ISOLATION_BREACH } = residentStatusEnum;

const statuses: { [status: string]: { look?: string; sign?: string; hint: string } | undefined } = {
  Ok: {
    look: 'fine',
    hint: 'Resident has not breached curfew, is not late, has not failed a welfare check and can be detected by the system.',
  },
  Late: { look: 'warn', sign: clock, hint: 'Resident is late to sign-in' },
  Unknown: {
    sign: noSignal,
    hint: 'Resident’s phone is turned off, not connected to the internet or just cannot be detected by the system',
  },
  'Curfew Breach': { look: 'bad', sign: doorExit, hint: 'Resident has signed-in but has left the boundaries of the property' },
  'Welfare Alert': {
    look: 'urgent',
    sign: heartbeat,
    hint:
      'No activity detected on the app within a configurable period of hours. ' +
      'The student has been sent a welfare check notification without responding. ' +
      'After a configurable period, the ‘Welfare Alert’ status is applied',
  },
  'Isolation Breach': {
    look: 'bad',
    sign: shield,
    hint: 'Resident has not signed-in and is not in the boundaries of the property and is in self-isolation',
  },
  'Curfew Off': {
    sign: moonOff,
    hint: "Resident's curfew has been turned off by staff. This may indicate that the student is on leave or does not require curfew",
  },
};

/** Colour and sign are those of a stored alert, so it still stands out on somebody whose curfew is off. */
export function statusBadge(resident: Resident) {
  const stored = resident.get('status') ?? '';
  const status = isOn(resident.get('curfew_configuration')) ? stored : 'Curfew Off';
  // These have nothing to do with the curfew, and nobody must take them for a resident on leave.
  const first = stored === WELFARE_ALERT || stored === ISOLATION_BREACH ? stored : status;
  const call = callOf(resident);
  const lines = [first, call, status !== first && status];
  return badge(lines.filter(Boolean).join('\n'), stored, call ? undefined : statuses[first]?.hint);
}

/** Most welfare alerts are phones that are switched off. Whoever has learned that must not take a call for help for another one. */
export const callOf = (resident: Resident) => hasCalled(resident) && 'asked for help';

/** A status in its colour. Only a resident's present one has a hint: of a past welfare alert nobody knows whether they had asked for help. */
export function badge(text: string, stored = text, hint?: string) {
  if (!text) return nothing;
  const sign = statuses[isAlert(stored) ? stored : text]?.sign;
  const drawn = html`
    <span class="status" data-look=${statuses[stored]?.look ?? nothing}>
      ${sign ? icon(sign) : nothing}${text.includes('\n') ? html`<span class="lines">${text}</span>` : text}${hint ? html`<span class="hint">${icon(info)}</span>` : nothing}
    </span>`;
  return hint ? tipButton(hint, drawn) : drawn;
}
