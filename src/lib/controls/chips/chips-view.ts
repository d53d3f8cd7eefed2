import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { blank, isUnanswered, patient, type AnyList, type AnyRecord, type QueryParams } from '../../data';
import { castId, compareIds, type Id } from '../../entity';
import { pluralize } from '../../text';
import { icon, reportFailure } from '../../views';
import { isUnfetched, notAmongChoices, valueTexts } from '../choices/choices';
import { control, type ControlOf } from '../definition';
import { enteredValue } from '../text/typing';
import type { Content } from '../label';
import { SuggestionList } from '../suggestions/suggestion-list';
import { linkedRecord, linkOf } from './link';
import { namesakes, nameOf, suggestionsFor } from './search';

export interface ChipsOptions {
  label: Content | ((record: any) => Content); // The screen knows its record.
  /** All that can be chosen. */
  collection: AnyList;
  /** The attribute that is searched and shown; "name" unless given. */
  option: string;
  displayLimit: number;
  /** One link in place of a list. */
  singleItem: boolean;
  /** On unless said otherwise: a text that names nothing can be saved as a new record. */
  addCustomChipItem: boolean;
  customClassName: string | ((record?: AnyRecord, source?: AnyList) => string);
  customEmptySelectionText: string;
  disableSelectedItemView: boolean;
  /** In place of the usual chip. */
  selectedItemView(record: AnyRecord, remove: () => void): unknown;
  useDebounce: boolean;
  debounceInterval: number;
  /** Asks the server before it filters. */
  searchBackend: boolean;
  backendModelName: string;
  backendConditionsCallback(params: QueryParams): QueryParams;
  inlineSearchSpinner: boolean;
  hideSearchSpinner: boolean;
}

export interface ChipsMembers {
  text: string;
  /** What has been linked here, by id: the source may have moved on to another search. */
  known: Map<string, AnyRecord>;
  autocompleteView: SuggestionList<AnyRecord>;
  clearSearchInput(): void;
}
export type Chips = ControlOf<Id[], ChipsOptions, ChipsMembers>;

/**
 * Links as chips under a search input. Raises "trigger:onChipSelected" and "trigger:onChipRemoved" with the record,
 * and "chipsview:addToCollection" with a new record just before it is saved.
 */
export const ChipsView = control<Id[], ChipsOptions, ChipsMembers>('ChipsView', {
  className: 'veska-chips',
  event: false,
  title: ({ options: { label }, record }) => (typeof label === 'function' ? label(record) : label),
  writes: 'loudly',
  read: stored =>
    valueTexts(stored)
      .map(id => castId(id) as Id)
      .filter(Boolean),
  write: linkOf,
  commit: takeTyped,
  isDisabled: field => field.options.disabled || isUnfetched(field),

  members: field => ({
    text: '',
    known: new Map(),
    autocompleteView: suggestionListOf(field),
    clearSearchInput() {
      field.text = '';
      field.error = undefined;
      field.autocompleteView.close();
      field.render();
    },
  }),

  start(field) {
    const { customClassName = '', collection, searchBackend } = field.options;
    const more = typeof customClassName === 'function' ? customClassName(field.record, collection) : customClassName;
    field.el.classList.add(...more.split(' ').filter(Boolean));
    if (!collection) return;
    field.listenTo(collection, 'request error', field.redraw);
    // Somebody may have typed before the choices arrived.
    if (!searchBackend) field.listenTo(collection, 'reset sync', () => field.autocompleteView.renew());
  },

  draw: field => html`
    ${field.isLocked || (field.options.singleItem && field.value.length) ? nothing : searchInput(field)}
    ${field.options.disableSelectedItemView ? nothing : html`<div class="veska-chips-selected-region" aria-live="polite">${chips(field)}</div>`}
    ${field.place('suggestions', () => field.autocompleteView)}`,
});

function searchInput(field: Chips) {
  const { placeholder = 'Begin typing...', addCustomChipItem = true, inlineSearchSpinner, hideSearchSpinner, collection } = field.options;
  const isWaiting = inlineSearchSpinner && !hideSearchSpinner && collection?.isLoading;
  // The list of suggestions listens last: its search draws the field again, and the text has to be kept by then.
  return html`<span class="veska-input veska-chips-input-container">
    <input type="text" ${field.attributes({ class: 'veska-chips-input', placeholder })} .value=${live(field.text)}
      @input=${(event: Event) => {
        field.text = enteredValue(event);
        field.showError();
      }} @blur=${() => leave(field)} ${ref(field.autocompleteView.watch)}>
    ${isWaiting ? html`<span class="veska-inline-spinner" role="status" aria-label="Searching"></span>` : nothing}
    ${addCustomChipItem ? html`<button type="button" class="veska-chips-add-instance" @click=${() => takeTyped(field)}>Add</button>` : nothing}
  </span>`;
}

function chips(field: Chips) {
  const entity = field.record?.get('entity');
  const { customEmptySelectionText = `No ${typeof entity === 'string' ? pluralize(entity.toLowerCase()) : 'items'} selected` } =
    field.options;
  if (isUnfetched(field)) return nothing;
  if (!field.value.length) return html`<small class="notes">${customEmptySelectionText}</small>`;
  return repeat(field.value, String, id => chip(field, id));
}

/** A link to a record that this person cannot see is shown by its id, and stays unless it is removed. */
function chip(field: Chips, id: Id) {
  const record = linkedRecord(field, id);
  const name = record ? nameOf(record, field) : `#${id}`;
  const remove = () => {
    field.write(field.value.filter(other => other !== id));
    if (record) field.trigger('trigger:onChipRemoved', record);
  };
  const press = ({ detail }: MouseEvent) => {
    remove();
    if (!detail) field.focus(); // Pressed by key: the focus would be lost with the chip.
  };
  if (record && field.options.selectedItemView) return field.options.selectedItemView(record, remove);
  return html`<span class="veska-chip">
    <span>${name}</span>
    ${
      field.isLocked
        ? nothing
        : html`<button type="button" class="veska-chips-remove-icon" aria-label="Remove ${name}" @click=${press}>
      ${icon(cross)}
    </button>`
    }
  </span>`;
}

function suggestionListOf(field: Chips) {
  const { useDebounce, debounceInterval = 300 } = field.options;
  return new SuggestionList<AnyRecord>({
    wait: useDebounce ? debounceInterval : 0,
    suggest: text => suggestionsFor(text, field),
    row: record => nameOf(record, field),
    onChoose(record) {
      field.clearSearchInput();
      link(field, record);
    },
    onEnter: () => takeTyped(field),
  });
}

function link(field: Chips, record: AnyRecord) {
  const id = record.id!;
  if (field.value.some(other => compareIds(other, id))) return;
  const hadFocus = field.el.contains(document.activeElement);
  field.known.set(String(id), record);
  field.write(field.options.singleItem ? [id] : [...field.value, id]);
  field.trigger('trigger:onChipSelected', record);
  // The input has gone, and the focus with it.
  if (field.options.singleItem && hadFocus) field.focus();
}

/**
 * Takes the text when the keyboard leaves the field. The form's save takes it otherwise: during a press, a chip or a message would move
 * what is pressed, and nobody makes a new record by passing through.
 */
function leave(field: Chips) {
  const { addCustomChipItem = true } = field.options;
  if (!addCustomChipItem && !document.querySelector(':active')) takeTyped(field);
}

/** Links what the text names. Any other text stays in the input, with a word on what to do. */
function takeTyped(field: Chips) {
  const text = field.text.trim();
  if (!text) return;
  field.clearSearchInput();
  void field.waitFor(linkByName(field, text).then(isLinked => isLinked || giveBack(field, text)));
}

function giveBack(field: Chips, text: string) {
  field.text ||= text;
  field.showError(notAmongChoices);
}

async function linkByName(field: Chips, text: string) {
  try {
    const known = await namesakes(text, field);
    const meant = known.length ? known : await madeOf(text, field);
    if (meant.length === 1) link(field, meant[0]!);
    return meant.length === 1;
  } catch (problem) {
    field.options.collection!.isPartial ||= isUnanswered(problem); // It may have been saved.
    reportFailure(problem);
    return false;
  }
}

async function madeOf(text: string, field: Chips) {
  const { collection, option = 'name', addCustomChipItem = true } = field.options;
  if (!addCustomChipItem || !collection) return [];
  const made = blank.record(collection.entity, { [option]: text });
  field.trigger('chipsview:addToCollection', made);
  return [await made.save({}, patient())]; // The form's own save waits for it.
}
