/** What the worker knows of an entity. It is plain data, so that the worker needs neither the definitions nor the screens behind them. */
export interface Table {
  /** "Core.Page" */
  name: string;
  /** "plugin_core_pages" */
  table: string;
  modelName: string;
  label: string;
  prefix: string;
  display?: string;
  /** The table's place in the push. Without one, its rows are never changed on the device. */
  sequence?: number;
  version: number;
  /** Between those that every table has. */
  columns: readonly Column[];
  links: readonly Link[];
  customFilters?: { readonly [name: string]: string };
  customSorting?: { readonly [key: string]: string };
  defaultExpands?: readonly string[];
  uniqueConstraints?: readonly string[];
  afterCreateTable?: readonly string[];
}

export interface Column {
  name: string;
  type: string;
  isJson?: boolean;
  /** The server fills it; nobody sends it. */
  isComputed?: boolean;
  /** A filter on a list matches a part of it. */
  isSearched?: boolean;
}

/** A relation. */
export interface Link {
  key: string;
  held: string;
  expand: string;
  filter: string;
  isMany: boolean;
  /** Whether the related records are changed and sent with the row. */
  isOwned: boolean;
  /** The field by which related records are merged one by one. Their unsent edits stand in the column `editsColumnOf(link)`. */
  onePer?: string;
  /** The entity in whose table its records stand. Without one they are kept in the row, under `held`. */
  to?: string;
  /** The column over there that says the same as this list. */
  far?: string;
}

export const columnsOf = ({ columns }: Table): readonly Column[] => [
  { name: 'id', type: 'NONE PRIMARY KEY' }, // A number from the server, or until then a UUID.
  { name: 'cid', type: 'NONE' }, // This device's name for the record, by which the server knows a repetition.
  ...columns,
  { name: 'created', type: 'TEXT' },
  { name: 'modified', type: 'TEXT' },
  { name: 'dirty', type: 'INTEGER NOT NULL DEFAULT 0' },
  { name: 'destroyed', type: 'TEXT' },
  { name: 'unsent', type: 'BLOB', isJson: true }, // While `dirty` is 1: the fields that the server has not seen.
];

/** The fields that the server has not seen yet, each with the number of its last change. */
export interface Unsent {
  [field: string]: number;
}

export const editsColumnOf = ({ held }: { held: string }) => `${held}_edits`;
