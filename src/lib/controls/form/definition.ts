import type { AnyRecord, RecordOf } from '../../data';
import type { EntityName, FieldsOf } from '../../entity';
import type { AnyView, LossQuestion } from '../../views';
import type { Content } from '../label';
import type { FieldSettings } from './field';
import { Form } from './form';

export interface FormField extends FieldSettings {
  /** Layout classes; short fields share a line where there is room. */
  width?: string;
  /** Asked again after every change. */
  when?(draft: any): unknown; // The screen knows its record.
  /** For a record that belongs to this one and is edited with it: `member_id: { fields: { email: {} } }`. */
  fields?: FormFields;
  /** In place of a control: a group of fields, a table of parts. */
  view?(draft: any, prefix?: string): AnyView;
}

/** In their order; a list of names where nothing needs to be said about any. */
export type FormFields<Key extends string = string> = readonly Key[] | { readonly [K in Key]?: FormField };

/** What a form without a record hands out: each control's value under its name. */
export interface FormValues {
  [name: string]: any;
} // Only the screen knows what its controls hold.
export type Edited<R> = R extends AnyRecord ? R : FormValues;

export interface FormOptions<R extends AnyRecord | undefined = AnyRecord | undefined> {
  model?: R;
  fields?: FormFields;
  /** A layout by hand: `form => html`${form.field('email')}``. */
  content?(form: Form<R>): unknown;
  /** Further buttons, after Save and Cancel. */
  actions?(form: Form<R>): unknown;
  /** The id of the form, and the beginning of the ids of its fields and buttons. */
  formId?: string;
  formClass?: string;
  className?: string;
  fieldset?: boolean;
  legend?: string;
  saveLabel?: Content | false;
  cancelLabel?: Content | false;
  readonly?: boolean;
  /** What is entered is no work, as in a search: it may go without a question. */
  mayBeLost?: boolean;
  /** In place of the usual question. */
  lossQuestion?: Partial<LossQuestion>;
  /** Asked to bring a refused control into sight when none is: for a form with tabs. */
  reveal?(control: { el: HTMLElement }): void;
  /** Anything but true stops the submit. */
  beforeSubmit?(edited: Edited<R>): unknown;
  /** In place of the record's own save; false hands the values over unsaved. What it throws is shown, and the form stays. */
  save?: false | ((edited: Edited<R>) => unknown);
}

type Defined<N extends EntityName> = Omit<FormOptions<RecordOf<N>>, 'fields'> & { fields?: FormFields<keyof FieldsOf<N> & string> };

/** A form that is used in several places: `const LinkForm = form<'Corvanta.Link'>({ fields: ['link_name', 'link_url'] })`. */
/* @__NO_SIDE_EFFECTS__ */
export function form<N extends EntityName>(definition: Defined<N>) {
  return class extends Form<RecordOf<N>> {
    constructor(options: Defined<N> & { model: RecordOf<N> }) {
      super({ ...definition, ...options } as FormOptions<RecordOf<N>>);
    }
  };
}
