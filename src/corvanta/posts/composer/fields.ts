import { html } from 'lit-html';
import { CheckboxListWithMainSwitcher, type Form } from '../../../lib/controls';
import type { AnyList, AnyRecord, EntityList, RecordOf } from '../../../lib/data';
import type { Post } from '../../records';
import { nameAndPlace } from '../../state';

type Targets = EntityList<'Corvanta.Property'> | EntityList<'Corvanta.Student'>;

/** Whom a post can go to, and whom it does. The selection may hold properties that are not on offer here: they stay. */
export interface Aim {
  available: Targets;
  selected: Targets;
}

const dateFormat = 'DD-MM-YYYY HH:mm';

export const scheduleFields = (form: Form<Post>) => html`
  <div class="post-pair">
    ${form.field('schedule_date', { label: 'Schedule Date', dateFormat, required: true })}
    ${form.field('end_date', { label: 'Schedule End Date', dateFormat, required: true })}
  </div>`;

export const targetChecklist = (form: Form<Post>, { available, selected }: Aim, readonly = false) =>
  form.place(
    'targets',
    () =>
      new CheckboxListWithMainSwitcher({
        collection: available,
        returnedCollection: selected,
        textOf: target => (isResident(target) ? nameAndPlace(target) : target.displayText),
        labelName: 'Post targets',
        readonly,
      }),
  );

const isResident = (target: AnyRecord): target is RecordOf<'Corvanta.Student'> => target.entity.name === 'Corvanta.Student';

/** With one target there is nothing to choose. */
export function onlyTarget({ available, selected }: { available: AnyList; selected: AnyList }) {
  return available.length === 1 ? selected.get(available.at(0)!.id) : undefined;
}
