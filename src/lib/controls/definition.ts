import type { AnyRecord } from '../data';
import { Control } from './control';
import type { Content } from './label';

/** What every control can be told. What is left out follows from the definition of the record's field. */
export interface ControlOptions {
  /** Without a record the control keeps its value itself. */
  model?: AnyRecord;
  name?: string;
  fieldId?: string;
  fieldClass?: string;
  className?: string;
  /** An empty text leaves the label out, and its marks with it. */
  label?: Content;
  tooltip?: string;
  notes?: Content;
  placeholder?: string;
  /** Shows the mark, no more: the rules are the record's. */
  required?: boolean;
  readonly?: boolean;
  disabled?: boolean;
  /** Shown while the record has no value. */
  value?: unknown;
  /** On unless said otherwise: the record then raises no event, and screens listen to the control. */
  silentChange?: boolean;
  textColor?: string;
  cfquestions?: string;
  cferror?: string;
}

/** The common options with those of one kind of control, which may give a common one another type. */
export type OptionsOf<Options> = Omit<ControlOptions, keyof Options> & Partial<Options>;

/** A control as its own definition sees it. */
export type ControlOf<Value, Options extends object = {}, Members extends object = {}> = Control<Value, Options> & Members;

/** What makes one kind of control different from the others. */
export interface ControlDefinition<Value, Options extends object = {}, Members extends object = {}> {
  /** What a person operates. It shows `field.value` and calls `field.change`. */
  draw(field: ControlOf<Value, Options, Members>): unknown;
  /** From what the record holds to what is drawn. */
  read?(stored: unknown, field: ControlOf<Value, Options, Members>): Value;
  /** From what was chosen to what the record is given; unless said, the value under the control's name. */
  write?(value: Value, field: ControlOf<Value, Options, Members>): { [key: string]: unknown };
  /** The change event; unless said, "trigger:core<Name>Change". */
  event?: string | false;
  /** The arguments of the change event; unless said, the value. */
  details?(value: Value, field: ControlOf<Value, Options, Members>): unknown[];
  /** For controls that do not go by `silentChange`. */
  writes?: 'silently' | 'loudly';
  /** "group": it names several inputs. "own": `draw` places `field.label()` itself. */
  label?: 'above' | 'group' | 'own';
  /** In place of the option `label`. */
  title?(field: ControlOf<Value, Options, Members>): Content | undefined;
  /** In place of the option `disabled`. */
  isDisabled?(field: ControlOf<Value, Options, Members>): unknown;
  /** Of the root element. */
  className?: string;
  /** State and methods of each control. Getters are not carried over. */
  members?(field: ControlOf<Value, Options, Members>): Members;
  /** Runs once, before the first drawing: the place to listen to something. */
  start?(field: ControlOf<Value, Options, Members>): void;
  /** The record's value was changed by somebody else; a new drawing follows. */
  follow?(field: ControlOf<Value, Options, Members>): void;
  /** Writes what is only typed so far: a form is about to read the record. */
  commit?(field: ControlOf<Value, Options, Members>): void;
  shown?(field: ControlOf<Value, Options, Members>): void;
  stop?(field: ControlOf<Value, Options, Members>): void;
}

export interface ControlClass<Value, Options extends object = {}, Members extends object = {}> {
  new (options?: OptionsOf<Options>): ControlOf<Value, Options, Members>;
  /** For a control that is another one with a difference. */
  readonly definition: ControlDefinition<Value, Options, Members>;
}

/* @__NO_SIDE_EFFECTS__ */
export function control<Value, Options extends object = {}, Members extends object = {}>(
  name: string,
  definition: ControlDefinition<Value, Options, Members>,
): ControlClass<Value, Options, Members> {
  const kind = { event: `trigger:core${name}Change`, ...definition } as ControlDefinition<Value, Options>;
  class Defined extends Control<Value, Options> {
    static readonly definition = definition;
    constructor(options = {} as OptionsOf<Options>) {
      super(options, name, kind);
    }
  }
  return Defined as unknown as ControlClass<Value, Options, Members>; // The members are given to each one as it is made.
}

/** The same control with other defaults. */
/* @__NO_SIDE_EFFECTS__ */
export function variant<Value, Options extends object, Members extends object>(
  Base: ControlClass<Value, Options, Members>,
  defaults: NoInfer<OptionsOf<Options>>,
) {
  class Variant extends (Base as new (options: object) => object) {
    constructor(options = {}) {
      super({ ...defaults, ...options });
    }
  }
  return Variant as unknown as typeof Base; // The compiler cannot extend a class whose members are a type parameter.
}
