import { progressBars as bars } from '../../views';

/** Percent done, by a name of the caller's own. Whoever adds one deletes it at the end, and calls `refreshProgressBars` after each change. */
export const progressBars = new Proxy<{ [name: string]: number }>(
  {},
  {
    set(own, name: string, percent: number) {
      bars.set(name, percent);
      return Reflect.set(own, name, percent);
    },
    deleteProperty(own, name: string) {
      bars.delete(name);
      return Reflect.deleteProperty(own, name);
    },
  },
);
