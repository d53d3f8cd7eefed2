import type { EntityName } from './definition';
import type { Id } from './ids';

export type Flag = 0 | 1;
export type Kind = 'text' | 'richText' | 'number' | 'flag' | 'date' | 'datetime' | 'time' | 'choice' | 'json' | 'one' | 'many';

/** The values of one record, by key. */
export interface Row {
  [key: string]: any;
} // The typed classes say what a row holds; the engines take any.

/** A rule of its own: a message, or nothing. It is asked about empty values too. */
export type Rule = (value: unknown, about: { key: string; label: string; values: Row }) => string | false | null | undefined;

export type ControlName =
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

export interface Options {
  required?: boolean | ((values: Row) => boolean);
  length?: readonly [shortest: number, longest: number];
  between?: readonly [least: number, most: number];
  min?: number;
  pattern?: 'digits' | 'number' | 'email' | 'url' | RegExp;
  /** The key of the field that must say the same. */
  equalTo?: string;
  rules?: readonly Rule[];
  /** Replaces the message of whichever rule fails. */
  message?: string;

  label?: string;
  /** False: the administration shows none. */
  tip?: string | false;
  /** Only where the kind of field does not say it. False: no form shows it. */
  control?: ControlName | false;
  controlOptions?: { readonly [option: string]: unknown };
  /** The value is the id of such a record, without being a relation: the administration offers them to choose from. */
  among?: EntityName;
  /** Only this form of the administration shows it. */
  on?: 'create' | 'edit';

  /** The server fills it; nobody sends it. */
  computed?: boolean;
  /** Sent, never answered, kept on a device, sorted or filtered by. Left empty in a later save it keeps its value. */
  secret?: boolean;
  /** It has no column: it goes to the server with a save, to say something about that save. */
  transient?: boolean;
  /** A filter on it matches a part of the text, not the whole. */
  searched?: boolean;
  /** It travels as "31-12-2021". With "alone", only in the answer about one record that was asked for by its id. */
  dayFirst?: true | 'alone';
  /** A relation's name in `expand`, where it breaks the rule. A computed field that has one is answered only when asked for. */
  expand?: string;
}

/** `initial` is the value of a new record, and with it the type of the field. */
export interface Field<V = unknown> extends Options {
  kind: Kind;
  initial: V;
  choices?: readonly Choice[];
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

/** One of these values. A plain value is its own text. */
export const choice = <const V extends Id>(
  choices: readonly (V | Choice<V>)[],
  options?: Options & { initial?: NoInfer<V> },
): Field<V | null> => ({
  kind: 'choice',
  initial: null,
  choices: choices.map(value => (typeof value === 'object' ? value : { value, option: String(value) })),
  ...options,
});

export interface RelationOptions extends Options {
  /** Edited in this record's form, checked and saved with it. */
  owned?: boolean;
  /** A picture or file: a new one is stored with this record, and whoever sees this record sees it. */
  attached?: boolean;
  /** The entity whose records are the pairs: a resident's events are their bookings. */
  through?: EntityName;
  /** The key on the other side that says the same; needed only when several could. False: this link stands alone. */
  far?: string | false;
  /** Its filter without the entity's prefix, where it breaks the rule. */
  filter?: string;
}

/** Id 0 stands for the new record that travels along. */
export interface One<To extends string = string> extends Field<Id | null>, RelationOptions {
  kind: 'one';
  to: To;
}
/** Undefined until the server has sent the ids: an empty list means "none", never "not asked". */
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
