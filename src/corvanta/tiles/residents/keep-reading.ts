import { onWake, type AnyView } from '../../../lib/views';

/** For a screen that stands open at the desk for days, and may be its only sign of a call for help. */
export function keepReading(screen: AnyView, readAgain: () => unknown) {
  onWake(screen, readAgain);
  const clock = setInterval(() => document.hidden || readAgain(), 60_000);
  screen.signal.addEventListener('abort', () => clearInterval(clock));
}
