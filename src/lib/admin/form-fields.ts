import { MemberFields, type FormField } from '../controls';
import type { AnyRecord } from '../data';
import { labelOf, relationOf, type Entity } from '../entity';
import type { FormKind } from './extension';
import { isInline } from './form-layout';
import { InlineTable } from './inline-table';
import type { References } from './references';
import { classOf, textsOf } from './texts';

export interface FormContext { kind: FormKind; references: References }

/** How these fields are edited, all of it from their definitions. */
export function formFieldsOf(entity: Entity, keys: readonly string[], context: FormContext) {
  return Object.fromEntries(keys.map(key => [key, formFieldOf(entity, key, context)]));
}

/** A record that stands on a member starts with a new one, who may sign in. */
export function withMember<R extends AnyRecord>(record: R) {
  return record.entity.admin && record.entity.admin.member ? record.set({ _member_id: { active: 1 } }, { silent: true }) : record;
}

function formFieldOf(entity: Entity, key: string, context: FormContext): FormField {
  const { tip, kind, length, among, controlOptions } = entity.fields[key]!;
  return {
    className: classOf(entity, context.kind === 'edit' ? 'edit' : 'create', key),
    tooltip: tip === false ? undefined : tip ?? textsOf(entity).tip(labelOf(entity, key)),
    ...kind === 'text' && length && { maxlength: length[1] },
    ...among && { control: 'ComboBox', options: context.references.of(among) },
    ...relationField(entity, key, context),
    ...controlOptions,
  };
}

function relationField(entity: Entity, key: string, context: FormContext): FormField | undefined {
  const field = relationOf(entity, key)?.field;
  if (!field || field.control === 'PageTileFields' || (field.attached && field.kind === 'one')) return;
  if (key === 'member_id' && entity.admin && entity.admin.member) return memberField(entity, context);
  return isInline(field) ? { control: InlineTable, width: '', ...context } : { options: context.references.of(field.to) };
}

function memberField(entity: Entity, { kind, references }: FormContext): FormField {
  const label = entity.label.toLowerCase();
  if (kind === 'promote') {
    const options = references.of('Core.Member');
    return { control: 'ComboBox', label: 'Member', tooltip: `The member for your ${label}`, empty: 'Select a member', options };
  }
  return { view: (record: AnyRecord, fieldId) => new MemberFields({ model: record.related('member_id') as AnyRecord, fieldId, emailNotify: false }) };
}
