import { Failure } from '../../../platform/database';
import { castId, isUuid, type Id, type Row } from '../../entity';
import { Changes } from './changes';
import type { Table } from './layout';
import { mergedLinks } from './parts';
import { withKnownFilters } from './question';

/** The server's answers as a screen gets them: with all that the server has said, and with what it has not seen yet. */
export class Overlay extends Changes {
  hasUnsent(name: string, ids: readonly Id[]) {
    return this.unsentRows(this.tableOf(name)).some(row => ids.some(id => castId(id) === row.id));
  }

  /** The answer has been mirrored before. `path` is "/5" for one record, "/0" for the one that matches, and "" for a list. */
  withUnsent(name: string, path: string, search: string, text: string): string {
    const [table, answer] = [this.tableOf(name), JSON.parse(text)];
    if (typeof answer !== 'object' || !answer) return text; // A count.
    if (path) return JSON.stringify(this.oneWithUnsent(table, path, search, answer));
    const rows: Row[] = answer.items ?? answer;
    if (!Array.isArray(rows)) return text;
    const [page, total] = [Number(new URLSearchParams(search).get('page')) || 1, Number(answer.state?.total ?? rows.length)];
    const unlisted = page > 1 ? [] : this.unlisted(table, search, rows, total <= rows.length);
    const items = [...unlisted, ...this.laidOver(table, rows)];
    if (Array.isArray(answer)) return JSON.stringify(items);
    return JSON.stringify({ ...answer, items, state: { ...answer.state, total: totalWith(items.length - rows.length, total, search) } });
  }

  private oneWithUnsent(table: Table, path: string, search: string, answer: Row) {
    const [row] = this.laidOver(table, castId(answer.id) ? [answer] : []);
    if (path === '/0') return row ?? this.unlisted(table, search, [], true)[0] ?? {};
    if (!row) throw new Failure(404, `This ${table.label.toLowerCase()} has been deleted.`);
    return row;
  }

  /** What was deleted here is left out. */
  private laidOver(table: Table, rows: readonly Row[]): Row[] {
    const ours = new Map(this.unsentRows(table).map(({ id, unsent }) => [id, unsent]));
    return rows.flatMap(row => {
      const unsent = ours.get(castId(row.id));
      if (!unsent) return { ...row, dirty: 0 };
      if (unsent.destroyed) return [];
      const stored = this.find(table, row.id)!;
      const laid: Row = { ...row, dirty: 1 };
      for (const field of Object.keys(unsent)) laid[field] = stored[field];
      for (const { key, held } of table.links) if (key in unsent) delete laid[held]; // It is the record of the former id.
      for (const { key, held } of mergedLinks(table)) if (held in unsent) delete laid[key];
      return laid;
    });
  }

  /** Unsent records that match but are not in the answer. One that has an id may stand on a further page, unless the answer is whole. */
  private unlisted(table: Table, search: string, rows: readonly Row[], isWhole: boolean): Row[] {
    const query = withKnownFilters(table, new URLSearchParams(search));
    query.set('dirty', '1');
    const listed = new Set(rows.map(({ id }) => castId(id)));
    const unsent: Row[] = JSON.parse(this.read(table.name, '', `?${query}`));
    return unsent.filter(({ id }) => isUuid(id) || (isWhole && !listed.has(id)));
  }
}

/** The pages stay the server's: unsent records make the first one longer or shorter, and never add one or take one away. */
function totalWith(more: number, total: number, search: string) {
  const size = Number(new URLSearchParams(search).get('per_page')) || 25;
  const pagesOf = (count: number) => Math.max(Math.ceil(count / size), 1);
  return pagesOf(total + more) === pagesOf(total) ? total + more : total;
}
