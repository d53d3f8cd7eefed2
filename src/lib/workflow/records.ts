import { beforeAnyChange, listOf, recordOf, type AnyRecord, type EntityList, type RecordOf } from '../data';
import { type Id, type Row } from '../entity';
import type { Variant } from './variants';

export type Scheme = RecordOf<'Core.WorkflowScheme'>;
export type Step = RecordOf<'Core.WorkflowStepScheme'>;
export type Steps = EntityList<'Core.WorkflowStepScheme'>;
export type Transition = RecordOf<'Core.WorkflowTransitionScheme'>;
export type Instance = RecordOf<'Core.WorkflowInstance'>;

/** Where one item stands in its workflow. Without a scheme its kind has none, and without an instance it is not started. */
export interface Standing {
  scheme?: Scheme;
  instance?: Instance;
  moves: readonly Transition[];
}

export function stepsOf(scheme: Scheme) {
  if (!scheme.related('step_schemes')) scheme.set({ _step_schemes: [] }, { silent: true });
  return scheme.related('step_schemes')!;
}

export function transitionsOf(step: Step) {
  if (!step.related('transition_from_schemes')) step.set({ _transition_from_schemes: [] }, { silent: true });
  return step.related('transition_from_schemes')!;
}

/** What a transition to this step holds as its target. */
export const keyOf = (step: Step) => step.id || step.get('temp_id');

export const fetchSteps = (workflow_scheme_id: Id) =>
  listOf('Core.WorkflowStepScheme').fetch({ where: { workflow_scheme_id }, expand: ['transition_from_schemes', 'transition_to_schemes'] });

/** The scheme of a kind, holding its association; a new one where the kind has none. */
export async function fetchSchemeOf(feature_entity_name: string) {
  const found = await recordOf('Core.WorkflowAssociation').fetch({ where: { feature_entity_name }, expand: ['workflow_scheme_id'] });
  const held = found.related('workflow_scheme_id');
  const scheme = held?.id ? held : recordOf('Core.WorkflowScheme');
  return scheme.set({ _workflow_association_id: { ...rowOf(found), feature_entity_name, workflow_scheme_id: scheme.id ?? null } });
}

/** A record's own values, without the records that it holds. */
export function rowOf(record: AnyRecord): Row {
  const row = record.toJSON();
  for (const { held } of record.entity.relations) delete row[held];
  return row;
}

/** A scheme as it travels. Each transition goes once, under the step that it leaves: a second copy would undo what was changed. */
export function treeOf(scheme: Scheme, { sentWith }: Pick<Variant, 'sentWith'> = {}): Row {
  const steps = scheme.related('step_schemes')?.models;
  const transitionRow = (transition: Transition) => ({ ...rowOf(transition), ...changedRule(transition) });
  return {
    ...rowOf(scheme),
    ...nested(scheme, 'workflow_association_id'),
    workflow_association_id: scheme.get('workflow_association_id') || null,
    step_schemes: steps?.flatMap(step => step.id || []),
    _step_schemes: steps?.map(step => ({
      ...rowOf(step),
      ...sentWith?.(step),
      _transition_from_schemes: step.related('transition_from_schemes')?.models.map(transitionRow),
    })),
  };
}

/** The rule of a transition, if it was changed here. Sent as it was read, it would undo what others have done to it since. */
const changedRule = (transition: Transition) => (transition.related('rule_id')?.isChanged() ? nested(transition, 'rule_id') : {});

/** The record that is held under this key, as part of a row; nothing where none is. */
export function nested(record: AnyRecord, key: string): Row {
  const held = record.related(key) as AnyRecord | null; // Only asked of relations to one.
  return held ? { [`_${key}`]: rowOf(held) } : {};
}

/** Saves a scheme with all that it holds, in one request: a step or transition that is not in it is deleted. */
export async function saveScheme(scheme: Scheme, variant?: Pick<Variant, 'sentWith'>) {
  if (scheme.id) await takeLatest(scheme);
  return scheme.save({}, { overLatest: false, amend: () => treeOf(scheme, variant) }); // Read a moment ago, with its steps.
}

/** Takes over what others have done to a scheme since it was opened, under what was changed here. */
export async function takeLatest(scheme: Scheme) {
  const [latest, steps] = await Promise.all([recordOf('Core.WorkflowScheme', { id: scheme.id }).fetch(), fetchSteps(scheme.id!)]);
  const _step_schemes = steps.models.map(({ attributes }) => attributes);
  scheme.set({ ...latest.attributes, _step_schemes }, { fromServer: true, sentAt: beforeAnyChange });
}
