/*
 * Keeps whether the app is online, true at first, and tells the bus only when that changes.
 */
import { vent } from '../data';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:app:onlineChanged': [isOnline: boolean];
  }
}

let online = true;

export const isOnline = () => online;

export function setOnline(status: boolean) {
  if (status === online) return;
  online = status;
  vent.trigger('trigger:app:onlineChanged', status);
}
