import type { AnyRecord } from '../data';
import { Control } from './control';
import type { Content } from './label';

/** What every control can be told. What is left out follows from the definition of the record's field. */
export interface ControlOptions {
  /** The record whose field the control edits. Without one, the control keeps its value itself. */
  model?: AnyRecord;
  /** The key of that field. */
  name?: string;
  fieldId?: string;
  fieldClass?: string;
  className?: string;
  /** The text that names the control. An empty one leaves out the label, its star and its tip. */
  label?: Content;
  tooltip?: string;
  /** Stands below the control. A function is asked at each drawing. */
  notes?: Content | (() => Content | undefined);
  placeholder?: string;
  /** Whether the label has the star of a required field. It checks nothing: the rules are the record's. */
  required?: boolean;
  readonly?: boolean;
  disabled?: boolean;
  /** The value that is shown while the record has none. */
  value?: unknown;
  /** Whether the record is changed without raising its events, so that screens listen to the control. On by default. */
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
  /** The template of what a person operates. It shows `field.value` and calls `field.change`. */
  draw(field: ControlOf<Value, Options, Members>): unknown;
  /** Converts the record's value to the one that is drawn. */
  read?(stored: unknown, field: ControlOf<Value, Options, Members>): Value;
  /** Converts a chosen value to the fields that the record is given; by default the value under the control's name. */
  write?(value: Value, field: ControlOf<Value, Options, Members>): { [key: string]: unknown };
  /** The change event; unless said, "trigger:core<Name>Change". */
  event?: string | false;
  /** The arguments of the change event; unless said, the value. False: this change raises none. */
  details?(value: Value, field: ControlOf<Value, Options, Members>): unknown[] | false;
  /** Whether a change raises the record's events, for controls that ignore the option `silentChange`. */
  writes?: 'silently' | 'loudly';
  /** The place of the label. "group": it names several inputs together. "own": `draw` places `field.label()` itself. */
  label?: 'above' | 'group' | 'own';
  /** Returns the label's text, in place of the option `label`. */
  title?(field: ControlOf<Value, Options, Members>): Content | undefined;
  /** Returns whether the control is disabled, in place of the option `disabled`. */
  isDisabled?(field: ControlOf<Value, Options, Members>): unknown;
  /** The class of the root element. */
  className?: string;
  /** Returns the state and methods that each control of this kind gets. Getters are not carried over. */
  members?(field: ControlOf<Value, Options, Members>): Members;
  /** Runs once, before the first drawing: the place to listen to something. */
  start?(field: ControlOf<Value, Options, Members>): void;
  /** Runs when other code has changed the record's value, before the control is drawn again. */
  follow?(field: ControlOf<Value, Options, Members>): void;
  /** Writes half-typed text to the record. Called when a form is about to read it. */
  commit?(field: ControlOf<Value, Options, Members>): void;
  shown?(field: ControlOf<Value, Options, Members>): void;
  stop?(field: ControlOf<Value, Options, Members>): void;
}

export interface ControlClass<Value, Options extends object = {}, Members extends object = {}> {
  new (options?: OptionsOf<Options>): ControlOf<Value, Options, Members>;
  /** The definition, from which a control that differs a little can start. */
  readonly definition: ControlDefinition<Value, Options, Members>;
}

/** Makes the class of a form control from its definition. */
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
