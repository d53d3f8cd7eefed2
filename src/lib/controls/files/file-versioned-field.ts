import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { control } from '../definition';
import { fileInput, uploadBar, type FileInputOptions } from './file-input';
import { oneFile, type OneFileMembers } from './one-file';
import { fileRow } from './preview';

/** A new version of a stored file: the record keeps that file's id, and the new content travels beside it. */
export const FileVersionedField = control<AnyRecord | null, FileInputOptions, OneFileMembers>('FileVersionedField', {
  ...oneFile('Core.File'),
  event: false,
  write: (file, { name, record }) => ({ [name]: record?.get(name), [`_${name}`]: file }),
  shown: undefined,

  draw: field => html`
    ${uploadBar(fileInput(field, { take: ([picked]) => field.pick(picked!), holds: field.value, usesCamera: false }), 'Upload a File', !!field.reading)}
    ${field.value?.isNew() ? fileRow(field.value) : nothing}`,
});
