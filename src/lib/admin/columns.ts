import { AnyRecord, blank, type AnyList } from '../data';
import { castId, entityOf, labelOf, relationOf, type Entity, type EntityName, type Id } from '../entity';
import { shortened, unescape } from '../text';

export interface Column {
  label: string;
  /** The server's name for the column. Without one it cannot be sorted by. */
  sortKey?: string;
  /** What the list must be fetched with. */
  expand?: string;
  /** The key of the relation whose record it names. */
  names?: string;
  text(record: AnyRecord): string;
}

const ofMember = [
  { key: 'member_id.firstname', label: 'First Name' },
  { key: 'member_id.lastname', label: 'Last Name' },
  { key: 'member_id.email', label: 'Email' },
];

/** The columns of a list: those that its definition names, and what else tells its rows apart. */
export function columnsOf(entity: Entity): Column[] {
  const { columns = entity.isMemberBacked ? [] : usualColumns(entity), toldApartBy = [] } = entity.admin || {};
  const all = [...(entity.isMemberBacked ? ofMember : []), ...columns];
  const shown = all.map(column => (typeof column === 'string' ? column : column.key));
  return [...all, ...toldApartBy.filter(key => !shown.includes(key))].map(column =>
    typeof column === 'string' ? columnOf(entity, column) : { ...columnOf(entity, column.key), label: column.label },
  );
}

/** What a record is called where people must not take it for another of its name: "Bike shed, Wattle House". */
export function fullNameOf(record: AnyRecord, details = detailsOf(record.entity).map(({ text }) => text(record))) {
  const parts = [shortNameOf(record), ...details].filter(Boolean);
  // The full name of a related record may end in what comes next: an event's names its house.
  const saysMore = (text: string, at: number) => !parts.slice(0, at).some(before => `, ${before}`.endsWith(`, ${text}`));
  return parts
    .filter(saysMore)
    .map(text => shortened(text, longestName))
    .join(', ');
}

/** A chat message is named by its text, which may be a page long. */
const longestName = 80;

export const shortNameOf = (record: AnyRecord) => nameColumnOf(record.entity)?.text(record) || record.displayText;

const nameColumnOf = (entity: Entity) => (entity.display ? columnOf(entity, entity.display) : columnsOf(entity)[0]);

/** What full names are made of must be fetched with the records. */
export const namingExpandOf = (entity: Entity) => [nameColumnOf(entity), ...detailsOf(entity)].flatMap(column => column?.expand ?? []);

export const detailsOf = (entity: Entity) => ((entity.admin && entity.admin.toldApartBy) || []).map(key => columnOf(entity, key));

/** Where nothing names a record, its first fields must do: nobody could tell the rows apart otherwise. */
function usualColumns({ display, fields }: Entity) {
  const fitsCell = (key: string) =>
    !fields[key]!.secret && !fields[key]!.transient && !['many', 'json', 'richText'].includes(fields[key]!.kind);
  return display ? [display] : Object.keys(fields).filter(fitsCell).slice(0, 2);
}

export function columnOf(entity: Entity, path: string): Column {
  const [key = '', inner] = path.split('.');
  const relation = relationOf(entity, key)?.field;
  if (!inner) {
    return {
      label: labelOf(entity, key),
      sortKey: relation ? undefined : `${entity.prefix}.${key}`,
      expand: relation && key,
      names: relation?.kind === 'one' ? key : undefined,
      text: record => cellOf(record, key),
    };
  }
  const target = entityOf(relation!.to);
  return {
    label: labelOf(target, inner),
    sortKey: relation!.computed || relationOf(target, inner) ? undefined : `${target.entityName}.${inner}`,
    expand: relationOf(target, inner) ? path : key,
    text(record) {
      const related = record.related(key);
      return related instanceof AnyRecord ? cellOf(related, inner) : '';
    },
  };
}

function cellOf(record: AnyRecord, key: string) {
  const { among, initial, isEscaped } = record.entity.fields[key] ?? {};
  // Where 0 is the usual value, it stands for all of them.
  if (among) return nameAmong(among, castId(record.get(key))) ?? (initial === 0 ? 'All' : '');
  if (isEscaped) return unescape(record.get(key));
  const relation = relationOf(record.entity, key)?.field;
  // What has no name is called by its number. Where that name is another record's, it would be taken for one of those.
  if (key === record.entity.display) return relation ? record.text(key) : record.displayText;
  const related = relation?.kind === 'one' && record.related(key);
  if (related instanceof AnyRecord) return fullNameOf(related);
  return record.text(key);
}

/** The records whose ids stand in plain numbers, such as a redirect's group. */
const named = new Map<EntityName, AnyList>();

const nameAmong = (kind: EntityName, id?: Id | null) => (id ? (named.get(kind)?.get(id)?.displayText ?? String(id)) : undefined);

/** Fetches what the columns say in place of such a number. Without it they say the number. */
export async function fetchNamesFor({ fields, admin }: Entity) {
  const keys = (admin && admin.columns) || [];
  const kinds = keys.flatMap(key => (typeof key === 'string' && fields[key]?.among) || []);
  await Promise.allSettled(
    kinds.map(async kind => {
      const list = blank.list(entityOf(kind));
      await list.fetch({}, { suppressSpinner: true });
      named.set(kind, list);
    }),
  );
}
