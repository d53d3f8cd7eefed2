import { AnyRecord } from '../data';
import { entityOf, labelOf, relationOf, type Entity } from '../entity';

export interface Column {
  label: string;
  /** The text in front of the value, where a row is drawn without the header. */
  caption: string;
  /** The server's name for the column. Without one it cannot be sorted by. */
  sortKey?: string;
  /** What the list must be fetched with. */
  expand?: string;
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

/** The columns that tell its records apart where they share a name. */
export const tellingColumnsOf = (entity: Entity) => ((entity.admin && entity.admin.toldApartBy) || []).map(key => columnOf(entity, key));

/** Where nothing names a record, its first fields must do: nobody could tell the rows apart otherwise. */
function usualColumns({ display, fields }: Entity) {
  const fitsCell = (key: string) =>
    !fields[key]!.secret && !fields[key]!.transient && !['many', 'json', 'richText'].includes(fields[key]!.kind);
  return display ? [display] : Object.keys(fields).filter(fitsCell).slice(0, 2);
}

export function columnOf(entity: Entity, path: string): Column {
  const [key = '', inner] = path.split('.');
  const field = relationOf(entity, key)?.field;
  if (!inner) {
    return {
      ...headed(labelOf(entity, key)),
      sortKey: field ? undefined : `${entity.prefix}.${key}`,
      expand: field && key,
      text: record => (key === entity.display ? record.displayText : record.text(key)),
    };
  }
  const target = entityOf(field!.to);
  return {
    ...headed(labelOf(target, inner)),
    sortKey: `${target.entityName}.${inner}`,
    expand: key,
    text(record) {
      const related = record.related(key);
      return related instanceof AnyRecord ? related.text(inner) : '';
    },
  };
}

const headed = (label: string) => ({ label, caption: label });
