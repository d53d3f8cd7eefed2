import { MemberFields, type FormField } from '../controls';
import { recordOf, type AnyList, type AnyRecord } from '../data';
import {
  compareIds,
  demand,
  farSideOf,
  lacksValue,
  labelOf,
  mirrorOf,
  relationOf,
  whileOffered,
  type Entity,
  type Field,
  type Id,
  type Relation,
  type Row,
} from '../entity';
import type { FormKind } from './extension';
import { isInline } from './form-layout';
import { InlineTable } from './inline-table';
import type { References } from './references';
import { fieldClassOf, textsOf } from './texts';

export interface FormContext {
  kind: FormKind;
  references: References;
  /** The record that is edited. */
  recordId?: Id;
}

/** How these fields are edited, all of it from their definitions. */
export function formFieldsOf(entity: Entity, keys: readonly string[], context: FormContext) {
  return Object.fromEntries(keys.map(key => [key, formFieldOf(entity, key, context)]));
}

/** A record that stands on a member starts with a new one, who may sign in. */
export function withMember<R extends AnyRecord>(record: R) {
  return record.entity.isMemberBacked ? record.set({ _member_id: { active: 1 } }, { silent: true }) : record;
}

/** What a record's own form asks for. A stored record without it belongs to something else, and may stay so. */
export function demandedKeysOf(record: AnyRecord) {
  const { admin, featureName } = record.entity;
  const { requires = [] } = admin || {};
  return whileOffered(featureName)() ? requires.filter(key => record.isNew() || record.get(key)) : [];
}

export function demandFields(record: AnyRecord) {
  const { entity } = record;
  const keys = demandedKeysOf(record);
  const missingIn = (values: Row) => keys.filter(key => lacksValue(entity.fields[key]!, key, values));
  if (keys.length) record.checks = values => Object.fromEntries(missingIn(values).map(key => [key, demand(entity, key)]));
}

function formFieldOf(entity: Entity, key: string, context: FormContext): FormField {
  const field = entity.fields[key]!;
  const isEdit = context.kind === 'edit';
  return {
    className: fieldClassOf(entity, context.kind, key),
    tooltip: tipOf(entity, key),
    ...(field.kind === 'flag' && { required: false }), // Off is an answer too.
    ...(field.secret && secretField(field, isEdit)),
    ...(field.among && { control: 'ComboBox', ...context.references.of(field.among) }),
    ...relationField(entity, key, context),
    ...field.controlOptions,
  };
}

function tipOf(entity: Entity, key: string) {
  const { tip, secret, control } = entity.fields[key]!;
  if (tip === false || control === 'InlineTable') return;
  const label = labelOf(entity, key);
  return tip ?? textsOf(entity).tip(secret ? label.toLowerCase() : label);
}

/** Unless told that it is a new one, the browser fills in the administrator's own password, and a save would store that. */
function secretField({ transient }: Field, isEdit: boolean): FormField {
  const isOfNewLogin = transient && { required: true };
  return { autocomplete: 'new-password', ...(isEdit ? { required: false, placeholder: 'Unchanged' } : isOfNewLogin) };
}

function relationField(entity: Entity, key: string, { recordId, ...context }: FormContext): FormField | undefined {
  const relation = relationOf(entity, key);
  const field = relation?.field;
  if (!field || field.control === 'TextField' || field.control === 'PageTileFields' || (field.attached && field.kind === 'one')) return;
  if (key === 'member_id' && entity.isMemberBacked) return memberField(entity, context);
  if (isInline(field)) return { control: InlineTable, width: '', ...context };
  const choices = context.references.of(field.to);
  return { ...choices, ...offerTo(recordId, entity, relation, choices.options) };
}

/** Leaves out what belongs to another record: choosing it would take it away from there. Nor is a record offered itself. */
function offerTo(recordId: Id | undefined, entity: Entity, relation: Relation, all: AnyList) {
  const holder = holderKeyOf(entity, relation);
  const isItself = (partner: AnyRecord) => partner.entity === entity && compareIds(partner.id, recordId);
  const isOffered = (partner: AnyRecord) => {
    const held = holder && partner.get(holder);
    return !isItself(partner) && (!held || compareIds(held, recordId));
  };
  return {
    optionsFilter: isOffered,
    notes: () => {
      const others = all.models.filter(partner => !isItself(partner));
      return others.length && !others.some(isOffered) ? 'None is free: they belong to other records.' : undefined;
    },
  };
}

/** The key by which a partner names its one record, if it can have no other beside that. */
function holderKeyOf(entity: Entity, relation: Relation) {
  const { key, field } = relation;
  if (field.kind === 'one') return field.shared ? undefined : mirrorOf(relation);
  const far = farSideOf(entity, key);
  return far?.field.kind === 'one' ? far.key : undefined;
}

function memberField(entity: Entity, { kind, references }: FormContext): FormField {
  const label = entity.label.toLowerCase();
  if (kind === 'promote') {
    const { options } = references.of('Core.Member');
    const choices = { options, optionField: personOf, sortBy: 'firstname', empty: 'Select a member' };
    return { control: 'ComboBox', label: 'Member', tooltip: `The member for your ${label}`, ...choices };
  }
  const className = `${MemberFields.className} ${fieldClassOf(entity, kind, 'member_id')}`;
  return {
    view(record: AnyRecord, fieldId) {
      const held = record.related('member_id') as AnyRecord | null;
      const fields = new MemberFields({ model: held ?? recordOf('Core.Member'), fieldId, className, emailNotify: false });
      // Where the member is gone, an empty one joins the record as soon as something is entered.
      if (!held) fields.el.addEventListener('written', () => record.set({ _member_id: fields.model }, { silent: true }), { once: true });
      return fields;
    },
  };
}

const personOf = (member: AnyRecord) => `${member.text('firstname')} ${member.text('lastname')} (${member.text('email')})`;
