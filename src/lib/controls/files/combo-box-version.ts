/*
 * Offers records to choose from, and a link to the file of one of their versions. A field that
 * starts with a value shows it in a text input, otherwise as a drop-down; the isText flag decides
 * this at each draw. Both inputs hand a plain value to the field, and from it the write step works
 * out the item and its latest published version. The link takes its version from the record if
 * there is one, else from the chosen item.
 */
import pdf from '@tabler/icons/outline/file-type-pdf.svg?raw';
import { html, nothing } from 'lit-html';
import { device } from '../../../platform/device';
import { config } from '../../config';
import { AnyRecord, serverAddress, vent } from '../../data';
import { addressToOpen, icon } from '../../views';
import {
  attributeOf,
  choicesOf,
  choiceWith,
  leadingChoice,
  valueText,
  type Choice,
  type ChoiceOptions,
  type Item,
} from '../choices/choices';
import { isSet } from '../choices/marks';
import { control, type ControlOf } from '../definition';
import { dropDownList } from '../choices/entries';
import { enteredValue } from '../text/typing';

declare module '../../data/bus' {
  interface BusEvents {
    'trigger:coreComboBoxVersionFileClicked': [version: Item, address: string];
  }
}

interface Options extends ChoiceOptions {
  filter(item: any): unknown; // The screen knows what its items are.
}
interface Members {
  /** What was chosen before this control came is shown as text. Emptying the text brings the list back. */
  isText: boolean;
  getVersionFromId(id: unknown): Item | false;
}
type Field = ControlOf<string, Options, Members>;

/** One of a list of records that have versions, and beside it the file of its latest published version. */
export const ComboBoxVersion = control<string, Options, Members>('ComboBoxVersion', {
  writes: 'silently',
  read: valueText,

  // All four together: a version left behind would be that of another record.
  write(value, field) {
    const { name } = field;
    const item = itemWith(value, field);
    const version = latestPublished(item);
    const versionId = version ? attributeOf(version, 'id') : null;
    // For a field named doc these are doc, _doc, doc_version and _doc_version. Whatever is not
    // found becomes null, so that emptying the field empties all four.
    return { [name]: value || null, [`_${name}`]: item ?? null, [`${name}_version`]: versionId, [`_${name}_version`]: version ?? null };
  },

  details: (value, field) => [field.record && value ? itemWith(value, field) : value],

  members: field => ({
    isText: !!field.value,
    // Both ids are turned into text before they are compared. The result is false when no version
    // matches, which leaves the link without an address.
    getVersionFromId: id => versionsOf(itemWith(field.value, field)).find(version => valueText(version) === valueText(id)) ?? false,
  }),

  draw(field) {
    const version = currentVersion(field);
    const address = addressToOpen(version && attributeOf(version, 'url'));
    return html`
      <div class="veska-version">
        ${field.isText ? textInput(field) : list(field)}
        <a class="round" role="link" href=${address ?? nothing} aria-disabled=${!address} aria-label="Latest version" title="Latest version"
          @click=${(event: Event) => open(event, version, address)}>${icon(pdf)}</a>
      </div>`;
  },
});

function list(field: Field) {
  const choices = choicesOf({ options: { ...field.options, optionsFilter: field.options.filter } });
  // Counts only while the field has no value of its own. The first item marked as selected wins;
  // without one the value stays empty.
  const preselected = choices.find(({ item }) => isSet(attributeOf(item!, 'selected')))?.value ?? '';
  return dropDownList({
    given: field.attributes(),
    choices: [...leadingChoice(field.options), ...choices],
    value: field.value || preselected,
    isLocked: field.isLocked,
    choose: value => field.change(value),
  });
}

function textInput(field: Field) {
  const choices = choicesOf({ options: field.options });
  function enter(event: Event) {
    const text = enteredValue(event).trim();
    const named = choices.find((choice: Choice) => choice.text === text);
    // Leaves before anything is changed: the field keeps its earlier value and remains a text
    // input. A name must match in full, apart from spaces around it.
    if (text && !named) return field.showError('There is none of this name. Empty the field to choose from the list.');
    // An emptied text turns the flag off, so the next draw shows the list; a known name keeps the
    // input.
    field.isText = !!text;
    field.change(named?.value ?? '');
    if (!text) field.focus();
  }
  const shown = choices.find(choice => choice.value === field.value)?.text ?? '';
  return html`<span class="veska-input"><input ${field.attributes()} .value=${shown} ?disabled=${field.isLocked} @change=${enter}></span>`;
}

function open(event: Event, version: Item | false | undefined, address?: string) {
  // Stops the browser from following the link itself, since the file is opened below in one of two
  // ways. Without a version or an address the click does nothing.
  event.preventDefault();
  if (!version || !address) return;
  if (config.isApp) vent.trigger('trigger:coreComboBoxVersionFileClicked', version, address);
  else void device.openWindow(serverAddress(address));
}

const itemWith = (value: string, { options }: Field) => choiceWith(value, { options })?.item;

/**
 * A version held by the record goes before a newer one: if the record names version 3 and version
 * 5 has been published since, the link still opens 3.
 */
const currentVersion = (field: Field) =>
  field.record ? field.getVersionFromId(field.record.get(`${field.name}_version`)) : latestPublished(itemWith(field.value, field));

function versionsOf(item?: Item): Item[] {
  const versions = item instanceof AnyRecord ? item.attributes._versions : typeof item === 'object' && item._versions;
  // Missing versions become an empty array, so callers can search and filter without a check.
  return [...(versions || [])];
}

function latestPublished(item?: Item) {
  const numberOf = (version: Item) => Number(attributeOf(version, 'version'));
  // Compared as numbers, so 10 comes before 9. Of versions 1, 3 and 4 with 4 unpublished, 3 is
  // returned; with none published the result is undefined.
  return versionsOf(item)
    .filter(version => isSet(attributeOf(version, 'published')))
    .sort((a, b) => numberOf(b) - numberOf(a))[0];
}
