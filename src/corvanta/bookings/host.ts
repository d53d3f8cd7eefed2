import type { Emitter } from '../../lib/data';
import type { Dialog } from '../../lib/views';
import type { Event } from '../records';

/** The running tile in which a resident books. */
export interface BookingHost {
  /** The tile's own bus, on which its cards and the purchase dialog hear how things went. */
  vent: Emitter;
  hasStopped?: boolean;
  /** Shows who goes to an event. Without it, the bus is asked to by "trigger:viewAttendees". */
  viewAttendees?(event: Event): unknown;
  /** Of the latest purchase. */
  dialog?: Dialog;
}
