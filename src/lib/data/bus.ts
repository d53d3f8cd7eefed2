import { Emitter } from './events';

/** Each event with what it tells. Whoever raises one adds it: `declare module '../data/bus' { interface BusEvents { … } }`. */
export interface BusEvents {
  'trigger:menu:gotoRoute': [address?: string | null, animation?: string | null];
  'trigger:app:back': [kind?: 'hard-back' | 'soft-back'];
}

type Name = keyof BusEvents & string;

export interface Bus extends Emitter {
  on<N extends Name>(name: N, callback: (...details: BusEvents[N]) => void, owner?: object): this;
  once<N extends Name>(name: N, callback: (...details: BusEvents[N]) => void, owner?: object): this;
  trigger<N extends Name>(name: N, ...details: BusEvents[N]): this;
}

/** The application-wide bus. A view listens with `listenTo(vent, …)`, which ends when the view goes. */
export const vent = new Emitter() as Bus; // The same emitter, with its names checked.
