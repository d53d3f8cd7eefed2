import { keepRecordsOn } from '../lib/data';
import type { Row } from '../lib/entity';

const tables = new Map<string, Row[]>();
let lastId = 100;

/** Examples that save and delete do it here, where no server's records are harmed. Reading ignores every filter. */
export function keepInMemory(given: { [entity: string]: Row[] }) {
  for (const [name, rows] of Object.entries(given)) tables.set(name, structuredClone(rows));
  const rowOf = (name: string, id: unknown) => tables.get(name)!.find(row => row.id === Number(id));
  keepRecordsOn(
    {
      read: async <Answer>({ name }: { name: string }, path: string) =>
        structuredClone(path ? (rowOf(name, path.slice(1)) ?? {}) : (tables.get(name) ?? [])) as Answer, // One row for a path, else all.
      async save({ name }, changes) {
        const row = { ...rowOf(name, changes.id), ...withIds(changes) };
        tables.set(name, [...tables.get(name)!.filter(({ id }) => id !== row.id), row]);
        return structuredClone(row);
      },
      remove: async ({ name }, ids) =>
        void tables.set(
          name,
          tables.get(name)!.filter(({ id }) => !ids.includes(id)),
        ),
      hasUnsent: async () => false,
      withUnsent: async (_entity, _path, _search, answer) => answer,
      renewed: async address => address,
      mirror: async () => {},
      remember: async () => {},
      recall: async () => undefined,
    },
    { serves: ({ name }) => tables.has(name) },
  );
}

/** A new record gets an id, and so does each new part of it. */
function withIds(given: Row): Row {
  const row: Row = { ...given, id: given.id || ++lastId };
  for (const [held, part] of Object.entries(given)) {
    if (!held.startsWith('_') || !part) continue;
    row[held] = Array.isArray(part) ? part.map(withIds) : withIds(part);
    row[held.slice(1)] = Array.isArray(part) ? row[held].map(({ id }: Row) => id) : row[held].id;
  }
  return row;
}
