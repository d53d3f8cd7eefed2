import { Emitter } from '../data';

/** Between the calendar application and its views. */
export const calendarBus = /* @__PURE__ */ new Emitter();

/** Goes with "trigger:clickConfirm" and "trigger:deleteEvent". Who takes the promise shows its failure, and is busy meanwhile. */
export interface Waiting {
  waitFor?(work: Promise<unknown>): void;
}

/** Raises an event, and ends when the work that it has started ends. */
export async function raiseAndWait(raise: (waiting: Waiting) => unknown) {
  let started: Promise<unknown> | undefined;
  raise({
    waitFor: work => {
      started = work;
    },
  });
  await started;
}
