import { AnyRecord, vent } from '../data';
import type { Row } from '../entity';
import { padLeft, tableName } from '../text';

declare module '../data/bus' {
  interface BusEvents {
    /** Asks the host app to open a file on the device. */
    'trigger:file:open': [path: string];
  }
}

declare module '../shell/start' {
  interface SetByPage {
    /** The files that the host app keeps on the device, each with `type`, `file` and `path`. */
    cachedFilesLocalCollection?: Iterable<Row>;
  }
}

const rowOf = (given: unknown): Row => (given instanceof AnyRecord ? given.attributes : Object(given));

/** Opens the device's copy of a procedure: version 7 of "Fire Drill" is "fire_drill-007.pdf". */
export function viewSafetyProcedure(procedure: unknown) {
  const { name, version } = rowOf(procedure);
  const wanted = `${tableName(name)}-${padLeft(version, 3).slice(-3)}.pdf`;
  const cached = [...(window.VESKA.cachedFilesLocalCollection ?? [])].map(rowOf);
  const found = cached.find(({ type, file }) => type === 'Procedure' && file === wanted);
  if (found) vent.trigger('trigger:file:open', found.path);
}
