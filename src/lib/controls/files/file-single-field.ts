import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { control } from '../definition';
import { fileInput, uploadBar, type FileInputOptions } from './file-input';
import { oneFile, type OneFileMembers } from './one-file';
import { fileName, fileRow, fileSign, opening, removeButton } from './preview';
import { storedSearch, type SearchOptions } from './stored-search';

export interface FileSingleFieldOptions extends FileInputOptions, SearchOptions {
  showPreview: boolean;
  /** False: the bar does not take the name of a picked file. */
  updateLabel: boolean;
}

/** One file of a record: picked, photographed or found among the stored ones. It goes to the server with the record. */
export const FileSingleField = control<AnyRecord | null, FileSingleFieldOptions, OneFileMembers>('FileSingleField', {
  ...oneFile('Core.File'),
  event: false,

  draw(field) {
    const { showPreview = true, selectField = true, updateLabel = true } = field.options;
    const { value: file } = field;
    const input = fileInput(field, { take: ([picked]) => field.pick(picked!), holds: file });
    return html`
      ${uploadBar(input, updateLabel && file?.isNew() ? fileName(file) : 'Upload a File', !!field.reading)}
      ${showPreview && file ? fileRow(file, field.isLocked ? nothing : removeButton(file, field.remove)) : nothing}
      ${selectField && !field.isLocked ? storedSearch(field, 'Core.File') : nothing}`;
  },
});

interface CompactOptions extends FileInputOptions {
  postfix: string;
}

/** One file of a record, on a single line: a button, and a small sign of what was picked. */
export const FileSingleFieldCompact = control<AnyRecord | null, CompactOptions, OneFileMembers>('FileSingleFieldCompact', {
  ...oneFile('Core.File'),
  event: false,

  draw(field) {
    const {
      value: file,
      options: { postfix },
    } = field;
    return html`
      <div class="veska-file veska-file-compact">
        <span class="button secondary small picks-file">${fileInput(field, { take: ([picked]) => field.pick(picked!), holds: file })}Upload</span>
        ${file ? opening(file, html`${fileSign(file)}<span class="only-heard">${fileName(file)}</span>`) : nothing}
        ${postfix ? html`<span class="postfix">.${postfix}</span>` : nothing}
      </div>`;
  },
});
