import { html, nothing } from 'lit-html';
import { fieldIdOf } from '../controls';
import type { AnyRecord } from '../data';

/** What scripts of the hosting page find in every form: which record it edits, the language of its texts, and that a person may sign in. */
export const hiddenFields = (formId: string, { id, entity }: AnyRecord) => html`
  ${id ? html`<input type="hidden" name="id" id=${fieldIdOf(formId, 'id')} value=${id}>` : nothing}
  <input type="hidden" name="locale" id="veskaSetLocale" value="en">
  ${entity.isMemberBacked ? html`<input type="hidden" name="active" value="1">` : nothing}`;
