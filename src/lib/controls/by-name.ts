/*
 * Finds the class of a form control by its name. Some classes are imported with this module, while
 * the others are fetched by a dynamic import when their `load` is called. What has been fetched is
 * kept, so a later lookup of the same name answers with the class itself and the caller need not
 * wait again.
 */
import type { AnyView } from '../views';
import { CheckBox } from './choices/check-box';
import { ComboBox } from './choices/combo-box';
import { HiddenField } from './text/hidden-field';
import { Password } from './text/password';
import { TextArea } from './text/text-area';
import { TextField } from './text/text-field';

export type ControlMaker = new (options: any) => AnyView; // Each takes other options.

/** Nearly every form has these. */
const present = { CheckBox, ComboBox, HiddenField, Password, TextArea, TextField };

/** These come when a form first asks for them, so that no form carries them all. */
const onDemand = {
  // Each path is written out because bundlers split off a dynamic import by the literal they can
  // read. The import sits inside a function, so listing a control here fetches nothing.
  CheckBoxes: async () => (await import('./choices/check-boxes')).CheckBoxes,
  ComboCheckBox: async () => (await import('./choices/combo-check-box')).ComboCheckBox,
  HtmlComboBox: async () => (await import('./choices/html-combo-box/html-combo-box')).HtmlComboBox,
  LinkedComboBox: async () => (await import('./choices/linked-combo-box')).LinkedComboBox,
  MarkdownArea: async () => (await import('./text/markdown-area')).MarkdownArea,
  MultiComboBox: async () => (await import('./choices/multi-combo-box')).MultiComboBox,
  PepperBox: async () => (await import('./choices/pepper-box')).PepperBox,
  RadioButtonGroup: async () => (await import('./choices/radio-button-group')).RadioButtonGroup,
  SelectBox: async () => (await import('./choices/select-box')).SelectBox,
  Switch: async () => (await import('./choices/switch')).Switch,

  ChipsView: async () => (await import('./chips/chips-view')).ChipsView,
  ColorPicker: async () => (await import('./colours/color-picker')).ColorPicker,
  ComboButtons: async () => (await import('./choices/combo-buttons')).ComboButtons,
  Country: async () => (await import('./references/country')).Country,
  Currency: async () => (await import('./references/currency')).Currency,
  DatePicker: async () => (await import('./dates/date-picker')).DatePicker,
  DateTimePicker: async () => (await import('./dates/date-time-picker')).DateTimePicker,
  RiskField: async () => (await import('./risk/risk-field')).RiskField,
  Slider: async () => (await import('./sliders/slider')).Slider,
  SliderField: async () => (await import('./sliders/slider-field')).SliderField,
  TimePicker: async () => (await import('./dates/time-picker')).TimePicker,

  ComboBoxVersion: async () => (await import('./files/combo-box-version')).ComboBoxVersion,
  DrawingCanvas: async () => (await import('./drawing/drawing-canvas')).DrawingCanvas,
  FileMultipleFieldUpload: async () => (await import('./files/file-multiple-field-upload')).FileMultipleFieldUpload,
  // This control and the compact one share a module. Once either has been fetched, importing the
  // other reuses that module.
  FileSingleField: async () => (await import('./files/file-single-field')).FileSingleField,
  FileSingleFieldCompact: async () => (await import('./files/file-single-field')).FileSingleFieldCompact,
  FileVersionedField: async () => (await import('./files/file-versioned-field')).FileVersionedField,
  ImageCollectionField: async () => (await import('./files/image-collection-field')).ImageCollectionField,
  ImageSingleField: async () => (await import('./files/image-single-field')).ImageSingleField,
  SignaturePad: async () => (await import('./drawing/signature-pad')).SignaturePad,
} satisfies { [name: string]: () => Promise<ControlMaker> };

/**
 * The union keeps the exact names because the table above is checked with `satisfies`; a type
 * annotation with a string index would widen its keys to any string.
 */
export type NamedControl = keyof typeof present | keyof typeof onDemand;

/**
 * Filled by `load` alone, and shared by all callers for as long as the module lives.
 */
const loaded: { [name: string]: ControlMaker } = {};

/** The control itself once it is there; before that, a function that fetches it. */
export function controlNamed(name: string): { Control: ControlMaker } | { load(): Promise<ControlMaker> } {
  // The casts let any string be looked up, so a name that comes from data rather than from
  // `NamedControl` gets as far as the check below.
  const Control = (present as typeof loaded)[name] ?? loaded[name];
  if (Control) return { Control };
  const load = (onDemand as { [name: string]: () => Promise<ControlMaker> })[name];
  // An unknown name throws during the lookup itself, not later through a rejected promise. For
  // "Slidr" the message lists every name from both tables, "Slider" among them.
  if (!load) throw new Error(`Unknown control "${name}". Known: ${Object.keys({ ...present, ...onDemand }).join(', ')}`);
  // The first lookup of "Slider" gives `{ load }`; once that has resolved, the next gives `{
  // Control }`. The class is stored only after the import succeeds, so after a failure the name
  // still answers with a `load`. Two loads that overlap import the same module and store the same
  // class.
  return { load: async () => (loaded[name] = await load()) };
}
