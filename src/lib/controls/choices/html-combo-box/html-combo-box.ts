import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ref } from 'lit-html/directives/ref.js';
import { AnyList, AnyRecord } from '../../../data';
import { finds, itemNamed } from '../../../text';
import { reportFailure } from '../../../views';
import {
  attributeOf,
  choiceOf,
  choicesOf,
  choiceWith,
  notAmongChoices,
  valueOfItem,
  valueText,
  type Choice,
  type ChoiceOptions,
  type Item,
} from '../choices';
import { control, type ControlOf } from '../../definition';
import { enteredValue } from '../../text/typing';
import { HtmlComboBoxCollection } from './list';

export interface HtmlComboBoxOptions extends ChoiceOptions {
  /** Either of the two makes it an input that filters the list. */
  useTextField: boolean;
  hasFilter: boolean;
  hasIcon: boolean;
  /** False makes it a menu: a pick is announced, and nothing is written. */
  allowChange: boolean;
  /** A pick saves the record, in place of closing the list and being announced. */
  allowSave: boolean;
  /** What was typed goes when the list is left without a value. */
  clearWhenEmpty: boolean;
  displayLimit: number;
  /** What is said when nothing matches. */
  emptyValue: string;
  /** Answers the items that suit the text. */
  customFilter(text: string, items: readonly any[]): readonly Item[]; // The screen knows what its items are.
  onCreate(): void;
  onChange(record?: AnyRecord): void;
  collectionView: typeof HtmlComboBoxCollection;
}
interface Members {
  showOptions(): void;
  hideOptions(): void;
  /** Picks an item; without one it clears the choice. */
  onInputChange(item?: Item): void;
  list: HtmlComboBoxCollection;
  filter?: string;
}
type Field = ControlOf<unknown, HtmlComboBoxOptions, Members>;

/** One of a list that is drawn in the page: it can be filtered by typing, or serve as a menu. */
export const HtmlComboBox = control<unknown, HtmlComboBoxOptions, Members>('HtmlComboBox', {
  className: 'html-combobox',
  writes: 'loudly',
  event: false,
  follow: field => {
    field.filter = undefined;
  },

  commit(field) {
    const typed = field.filter?.trim();
    if (!typed) return;
    const meant = itemNamed(typed, choicesOf(field), ({ text }) => text);
    if (meant) pick(field, meant.item);
    else if (!field.value) field.showError(notAmongChoices);
  },

  members: field => ({
    list: dropDownOf(field),
    showOptions: () => field.isLocked || field.list.open(),
    hideOptions: () => field.list.close(),
    onInputChange: item => pick(field, item),
  }),

  write(value, field) {
    const item = value === null ? null : choiceWith(value, field)?.item;
    return { [`_${field.name}`]: item instanceof AnyRecord ? item : null, [field.name]: value };
  },

  /** Somebody may have opened the list before the choices arrived. */
  start(field) {
    const { options } = field.options;
    if (options instanceof AnyList) field.listenTo(options, 'reset sync', () => field.list.isOpen && field.list.open());
  },

  draw(field) {
    const { useTextField, hasFilter, placeholder = '' } = field.options;
    const isInput = useTextField || hasFilter;
    const chosen = chosenOf(field);
    const text = isInput ? (field.filter ?? chosen?.text ?? '') : isStored(chosen) ? chosen!.text : placeholder;
    const given = field.attributes({
      type: isInput ? 'text' : 'button',
      class: `html-combobox-display-region ${isInput ? 'editable' : ''}`,
      placeholder: isInput ? placeholder : undefined,
      readonly: isInput && field.isLocked,
      disabled: !isInput && field.isLocked,
    });
    const press = (event: Event) => {
      const input = event.target as HTMLInputElement;
      event.stopPropagation();
      input.focus(); // Safari gives a pressed button no focus, and the list closes by losing it.
      if (field.list.isOpen) return;
      input.select(); // What is typed next is searched for: in the middle of the present choice it would match nothing.
      field.showOptions();
    };
    const type = (event: Event) => {
      field.filter = enteredValue(event);
      field.showError();
      field.showOptions();
    };
    return html`
      <span class=${isInput ? 'veska-input' : 'veska-select'}>
        <input ${given} .value=${live(text)} @click=${press} @input=${type} ${ref(field.isLocked ? undefined : field.list.watch)}>
      </span>
      ${field.place('list', () => field.list)}`;
  },
});

function dropDownOf(field: Field) {
  const { collectionView: List = HtmlComboBoxCollection, onCreate, hasIcon, emptyValue } = field.options;
  return new List({
    onCreate,
    hasIcon,
    emptyValue,
    choices: () => matching(field).slice(0, field.options.displayLimit),
    isChosen: ({ value }) => field.value != null && value === valueText(field.value),
    pick: ({ item }) => pick(field, item),
    leave() {
      // A text that was only searched for must not look like the choice.
      if (field.value || field.options.clearWhenEmpty) field.filter = undefined;
      field.redraw();
    },
  });
}

function matching(field: Field) {
  const { customFilter } = field.options;
  const choices = choicesOf(field);
  if (field.filter === undefined) return choices;
  if (customFilter)
    return customFilter(
      field.filter,
      choices.map(({ item }) => item),
    ).map(item => choiceOf(item, field.options));
  const typed = field.filter;
  return choices.filter(({ text }) => finds(typed, text));
}

function pick(field: Field, item?: Item) {
  const { allowChange, allowSave, onChange } = field.options;
  field.filter = undefined;
  if (item === undefined) field.write(null);
  else if (allowChange !== false) field.write(valueOfItem(item, field.options));
  else field.render();
  if (allowSave) {
    field.list.open();
    field.record?.save().catch(reportFailure);
  } else {
    field.hideOptions();
    field.trigger('trigger:customHtmlComboboxChange', item);
  }
  if (item !== undefined) onChange?.(field.record);
}

function chosenOf(field: Field) {
  if (field.value == null) return;
  const held = field.record?.attributes[`_${field.name}`];
  return choiceWith(field.value, field) ?? (held?.id ? choiceOf(held, field.options) : undefined);
}

/** What has no id is an entry of a menu, and a menu keeps its caption. */
const isStored = (choice?: Choice) => typeof choice?.item === 'object' && !!attributeOf(choice.item, 'id');
