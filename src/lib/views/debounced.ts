import type { View } from './view';

/** Runs the work once the calls have paused, and never after the view has gone. */
export function debounced(view: Pick<View, 'isDestroyed'>, pause: number, work: () => unknown) {
  let timer: ReturnType<typeof setTimeout>;
  const cancel = () => clearTimeout(timer);
  const ask = () => {
    cancel();
    timer = setTimeout(() => view.isDestroyed || work(), pause);
  };
  return Object.assign(ask, { cancel });
}
