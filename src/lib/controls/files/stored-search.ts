import { html } from 'lit-html';
import { AnyList, listOf, type AnyRecord } from '../../data';
import { tooltipMark } from '../label';
import { AutoCompleteViewBase } from '../suggestions/auto-complete';
import type { FileKind } from './held';
import type { OneFile } from './one-file';
import { fileIcon, fileName, thumbnail } from './preview';

export interface SearchOptions {
  /** False: no search among the stored files. */
  selectField: boolean;
  /** A list is searched on the server, plain rows in place. Unless given, all that the person may see. */
  options: AnyList | readonly object[];
}

const searches = {
  'Core.Image': {
    label: 'Select an Image',
    tip: 'Select from a list of current images.',
    placeholder: 'Search the stored images',
    queryParameter: 'Images_name',
    minKeywordLength: 0,
    row: (image: AnyRecord) => html`${thumbnail(image)}${image.get('alt') || fileName(image)}`,
  },
  'Core.File': {
    label: 'Select a File',
    tip: 'Select from a list of current files.',
    placeholder: 'Search the stored files',
    queryParameter: 'Files_name',
    minKeywordLength: 2,
    row: (file: AnyRecord) => html`${fileIcon(file)}${fileName(file)}`,
  },
};

/** Finds a file that the site has already. */
export function storedSearch(field: OneFile<SearchOptions>, kind: FileKind) {
  const { label, tip } = searches[kind];
  return html`
    <div class="veska-file-search">
      <label for="${field.id}Select">${label}${tooltipMark(tip)}</label>
      ${field.place('search', () => searchBox(field, kind))}
    </div>`;
}

function searchBox(field: OneFile<SearchOptions>, kind: FileKind) {
  const { placeholder, queryParameter, minKeywordLength, row } = searches[kind];
  const { options: source = [] } = field.options;
  const isGiven = Array.isArray(field.options.options);
  const box: AutoCompleteViewBase = new AutoCompleteViewBase({
    fieldId: `${field.id}Select`,
    placeholder,
    minKeywordLength,
    collection: source instanceof AnyList ? source : listOf(kind, source),
    queryParameter: isGiven ? undefined : queryParameter,
    itemView: record => html`<span class="veska-file-found">${row(record)}</span>`,
    onSelect(record) {
      box.clear(); // The preview says what was chosen, and goes on being right after the next pick.
      field.choose(record);
    },
  });
  return box;
}
