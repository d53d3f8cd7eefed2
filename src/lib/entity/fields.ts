import type { EntityName } from './definition';
import type { Id } from './ids';

export type Flag = 0 | 1;
export type Kind = 'text' | 'richText' | 'number' | 'flag' | 'date' | 'datetime' | 'time' | 'choice' | 'json' | 'one' | 'many';

/** The values of one record, by key. */
export interface Row {
  [key: string]: any;
} // The typed classes say what a row holds; the engines take any.

/** A hand-written check of one field, which returns a message or nothing. It is called for empty values too. */
export type Rule = (value: unknown, about: { key: string; label: string; values: Row }) => string | false | null | undefined;

type ControlName =
  | 'TextField'
  | 'Password'
  | 'HiddenField'
  | 'TextArea'
  | 'MarkdownArea'
  | 'CheckBox'
  | 'Switch'
  | 'ComboBox'
  | 'PepperBox'
  | 'CheckBoxes'
  | 'RadioButtonGroup'
  | 'DatePicker'
  | 'DateTimePicker'
  | 'TimePicker'
  | 'ColorPicker'
  | 'ImageSingleField'
  | 'ImageCollectionField'
  | 'FileSingleField'
  | 'FileMultipleFieldUpload'
  | 'SignaturePad'
  | 'DrawingCanvas'
  | 'MemberFields'
  | 'PageTileFields'
  | 'InlineTable';

/** What a definition can say about any field: its rules, its place in forms, and how it travels. */
export interface Options {
  required?: boolean | ((values: Row) => boolean);
  length?: readonly [shortest: number, longest: number];
  between?: readonly [least: number, most: number];
  min?: number;
  /** A "url" is a page of the web, a "link" also one of this site, a mail or a call. Text fields complete both: people leave out "https://". */
  pattern?: 'digits' | 'number' | 'email' | 'url' | 'link' | RegExp;
  /** The key of another field that must hold the same value, as with a repeated password. */
  equalTo?: string;
  rules?: readonly Rule[];
  /** The error message, in place of that of whichever rule fails. */
  message?: string;

  label?: string;
  /** The hint behind the "?" in the administration. False: there is none. */
  tip?: string | false;
  /** The form control, where the kind of field does not imply it. False: no form shows the field. */
  control?: ControlName | false;
  controlOptions?: { readonly [option: string]: unknown };
  /** Whether the text is stored with its signs as references, "&amp;": people read the signs. */
  isEscaped?: true;
  /** The entity whose id the field holds without being a relation. The administration offers its records as choices. */
  among?: EntityName;
  /** The one form of the administration that shows the field; by default both do. */
  on?: 'create' | 'edit';
  /** The tab of a tile's settings on which the field stands, where that is not the first. */
  tab?: string;

  /**
   * Whether the server works the value out. The client sends it only where a screen has set it. "here": our server alone does;
   * another may store it, so it goes back as it came.
   */
  computed?: boolean | 'here';
  /**
   * Whether the value is a secret: sent, but never returned, kept on a device, sorted or filtered by. Left empty, it stays as it was.
   * "here": our server alone keeps it back; another may answer it, so it goes back as it came.
   */
  secret?: boolean | 'here';
  /** Whether the value is only an instruction that goes along with a save. It has no column. */
  transient?: boolean;
  /** Whether every save carries the value, the initial one where the server has answered none. No device keeps it. */
  stamped?: boolean;
  /** Whether nobody replaces a value that they have not seen, as with a longer text: it may be a call for help, or who hears it. */
  isWeighty?: true;
  /** A text that stands for "no value" in what is sent and answered: "NULL", say. */
  unset?: string;
  /** Whether a filter on the field matches any part of the text, rather than the whole. */
  searched?: boolean;
  /** Whether the number counts seconds, from 1970 or from another moment. From 1970 people read and type it as a date and time. */
  inSeconds?: true;
  /** Whether the date travels as "31-12-2021". "alone": only in the response about one record that was asked for by its id. */
  dayFirst?: true | 'alone';
  /** The relation's name in `expand`, where it does not follow from the key. A computed field with one is sent only when asked for. */
  expand?: string;
}

/** One field of a definition. `initial` is its value in a new record, and gives the field its type. */
export interface Field<V = unknown> extends Options {
  kind: Kind;
  initial: V;
  choices?: readonly Choice[];
  /** Whether other values than the choices may be stored too. */
  isOpen?: boolean;
}
export interface Fields {
  [key: string]: Field;
}
export type Values<F extends Fields> = { [K in keyof F]: F[K]['initial'] };

interface Maker<V> {
  (options: Options & { initial: V }): Field<V>;
  (options?: Options): Field<V | null>;
}

/* @__NO_SIDE_EFFECTS__ */
function maker<V>(kind: Kind, usual?: Options) {
  return ((options?: Options) => ({ kind, initial: null, ...usual, ...options })) as Maker<V>; // One arrow cannot have two signatures.
}

export const text = maker<string>('text');
export const longText = maker<string>('text', { control: 'TextArea' });
/** Markup, written in an editor. */
export const richText = maker<string>('richText');
export const secret = maker<string>('text', { secret: true });
export const number = maker<number>('number');
export const flag = maker<Flag>('flag');
export const date = maker<string>('date');
export const datetime = maker<string>('datetime');
export const time = maker<string>('time');
export const json = <V>(options?: Options): Field<V | null> => ({ kind: 'json', initial: null, ...options });

export interface Choice<V extends Id = Id> {
  readonly value: V;
  readonly option: string;
}

/** A field that holds one of the given values. A plain value is also the text that people see. */
export const choice = <const V extends Id>(
  choices: readonly (V | Choice<V>)[],
  options?: Options & { initial?: NoInfer<V>; isOpen?: boolean },
): Field<V | null> => ({
  kind: 'choice',
  initial: null,
  choices: choices.map(value => (typeof value === 'object' ? value : { value, option: String(value) })),
  ...options,
});

/** A list of any of these values. Others that are stored stay in it. */
export const someOf = (values: readonly string[], options?: Options): Field<string[] | null> => ({
  ...json<string[]>({ control: 'CheckBoxes', ...options }),
  choices: choice(values).choices,
});

/** What a definition can say about a field that points at other records. */
export interface RelationOptions extends Options {
  /** Whether the related records are parts of this one: edited in its form, checked and saved with it. */
  owned?: boolean;
  /** For an owned list: a form's save carries it also when nothing in it was changed. */
  alwaysSent?: boolean;
  /** The related record cannot be deleted while this one points at it. People are told why: "while residents belong to it". */
  keeps?: string;
  /** A copy of this record gets copies of the related ones, as it does of those that it owns. */
  copied?: boolean;
  /** The message for an owned record that breaks its own rules, in place of "Please check your model". */
  partMessage?: string;
  /** Whether the related record is a picture or file: a new one is stored with this record, and whoever sees this record sees it. */
  attached?: boolean;
  /** For an owned list: the field of which it has one part for each value. Such a list is merged part by part with what others did to it. */
  onePer?: string;
  /** For an owned list whose records make sense only together, as the corners of an outline do: whoever changes it replaces it whole. */
  indivisible?: boolean;
  /** A reference that only notes what was there: the related record travels along unsaved, and the id outlives it. */
  snapshot?: boolean;
  /** The entity whose records are the pairs: a resident's events are their bookings. */
  through?: EntityName;
  /** Of two relations that name each other with `far`, the one that several records may have to the same partner. */
  shared?: boolean;
  /** The key of the same relation on the other entity; needed only when several could be it. False: there is none. */
  far?: string | false;
  /** The name of the relation's filter, without the entity's prefix, where it does not follow from the key. */
  filter?: string;
}

/** A relation to one record, held as its id. Id 0 stands for a new record that is sent along. */
export interface One<To extends string = string> extends Field<Id | null>, RelationOptions {
  kind: 'one';
  to: To;
}
/** A relation to several records, held as their ids. Undefined until the server has sent them: an empty list means "none". */
export interface Many<To extends string = string> extends Field<Id[] | undefined>, RelationOptions {
  kind: 'many';
  to: To;
}

export const one = <To extends EntityName>(to: To, options?: RelationOptions): One<To> => ({ kind: 'one', to, initial: null, ...options });

export const many = <To extends EntityName>(to: To, options?: RelationOptions): Many<To> => ({
  kind: 'many',
  to,
  initial: undefined,
  ...options,
});

export const image = (options?: RelationOptions): One<'Core.Image'> => ({
  kind: 'one',
  to: 'Core.Image',
  initial: null,
  attached: true,
  far: false,
  control: 'ImageSingleField',
  tip: false,
  ...options,
});

export const file = (options?: RelationOptions): One<'Core.File'> => ({
  kind: 'one',
  to: 'Core.File',
  initial: null,
  attached: true,
  far: false,
  control: 'FileSingleField',
  ...options,
});
