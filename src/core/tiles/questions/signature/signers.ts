import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { control, type ControlOf } from '../../../../lib/controls';
import type { AnyList, AnyRecord } from '../../../../lib/data';
import type { Signer } from '../../../questions/codecs';
import { SingleSignatureEntity } from './single-signature-entity';

interface Options {
  /** The records to choose a signer from. Without them a name is typed. */
  entityOptions?: AnyList;
  /** What each of them is called in the list. */
  nameOf?(record: AnyRecord): string;
  isMultiple: boolean;
  logged_in_user: boolean;
  /** The text of the choice under which a name is typed; without it there is no such choice. */
  otherLabel?: string;
}
interface Members {
  rows: SingleSignatureEntity[];
  /** Those who have been named, with what they have signed so far. */
  entered(): Signer[];
}
type Field = ControlOf<Signer[], Options, Members>;

/** One signer, or as many as are added. */
export const Signers = control<Signer[], Options, Members>('Signers', {
  label: 'group',
  members: field => ({ rows: [], entered: () => field.rows.flatMap(row => row.signer ?? []) }),

  start(field) {
    for (const signer of field.value.length ? field.value : [undefined]) add(field, signer);
  },

  // Whoever is told that the signature is missing must find the pad.
  shown: field => field.el.addEventListener('focusin', () => field.hasError && field.rows.forEach(row => row.openPad())),

  draw: field => html`
    ${repeat(
      field.rows,
      row => row,
      row => field.place(row, () => row),
    )}
    ${field.options.isMultiple ? buttons(field) : nothing}`,
});

/** Whoever is signed in is the first signer; the others are named. */
function add(field: Field, signer?: Signer) {
  const { entityOptions, nameOf, logged_in_user, otherLabel, fieldClass } = field.options;
  const { length } = field.rows;
  const fieldId = length ? field.id + (length + 1) : field.id;
  field.rows.push(
    new SingleSignatureEntity({
      signer,
      fieldId,
      fieldClass,
      entityOptions,
      nameOf,
      otherLabel,
      logged_in_user: logged_in_user && !length,
    }),
  );
}

function buttons(field: Field) {
  const pressing = (change: () => void) => () => {
    change();
    field.render();
  };
  return html`<div class="button-group">
    <button type="button" class="button small secondary" @click=${pressing(() => add(field))}>Add a signer</button>
    ${
      field.rows.length > 1
        ? html`<button type="button" class="button small quiet" @click=${pressing(() => field.rows.pop())}>Remove the last</button>`
        : nothing
    }
  </div>`;
}
