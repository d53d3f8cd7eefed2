import { recordOf, type AnyRecord, type SaveOptions } from '../data';
import type { Id, Row } from '../entity';
import { fetchSteps, keyOf, stepsOf, transitionsOf, type Instance, type Scheme, type Standing, type Step } from './records';

/** All in which the component of the site and that of the administration differ. */
export interface Variant {
  /** The name of its module, its logger and its channel. */
  module: string;

  /** Adds to a stored scheme what the look-up of its association does not bring. */
  completeScheme(scheme: Scheme): Promise<unknown>;
  /** Whether "Start" is ticked for the first step of a scheme. */
  presetsStart: boolean;
  /** Whether a new transition must name its target. */
  checksTarget: boolean;
  /** What a step is sent with beside its values. */
  sentWith?(step: Step): Row;
  /** The blocks of the rule editor, in their order. */
  toolbox: readonly string[];

  /** Finds where an item stands, given the item as it was just fetched. */
  fetchStanding(item: AnyRecord): Promise<Standing>;
  /** Whether the progress screen stands before anything is loaded, with the prompts inside it. */
  isFramed: boolean;
  /** Whether a move is called after the step that it leads to, rather than after its transition. */
  namesTarget: boolean;
  leave: { label: string; event: string };
  /** How the item is saved with its new instance. */
  linking?: SaveOptions;
}

let lastSecond = 0;

/** For a new step, by which transitions know it until the server has numbered it. No stored step may have the same from an earlier save. */
export function newTempId() {
  lastSecond = Math.max(lastSecond + 1, Math.floor(Date.now() / 1000)); // A second step within one second borrows the next.
  return `c${lastSecond}`;
}

const values = ['logic_compare', 'logic_operation', 'math_number', 'workflow_attribute'];

export const front: Variant = {
  module: 'Extension.Workflow',

  completeScheme: async scheme => scheme.set({ _step_schemes: await fetchSteps(scheme.id!) }, { fromServer: true }),
  presetsStart: true,
  checksTarget: true,
  toolbox: [...values, 'workflow_controls_if'],

  async fetchStanding(item) {
    const { schemeId, instanceId } = idsOf(item);
    if (!schemeId) return { moves: [] };
    const scheme = (item.related('workflow_scheme_id') as Scheme | null) ?? recordOf('Core.WorkflowScheme', { id: schemeId });
    const [, current] = await Promise.all([
      front.completeScheme(scheme),
      instanceId && recordOf('Core.WorkflowStepInstance').fetch({ where: { workflow_instance_id: instanceId, is_current: 1 } }),
    ]);
    if (!current) return { scheme, moves: [] };
    const instance = (item.related('workflow_instance_id') as Instance | null) ?? recordOf('Core.WorkflowInstance', { id: instanceId });
    instance.set({ _current_step_instance: current.id ? current : null });
    const step = stepsOf(scheme).get(current.get('workflow_step_scheme_id'));
    return { scheme, instance, moves: step ? transitionsOf(step).models : [] };
  },
  isFramed: false,
  namesTarget: false,
  leave: { label: 'Back', event: 'trigger:workflowCancel' },
};

export const admin: Variant = {
  module: 'Extension.Workflow.Admin',

  completeScheme: async () => {},
  presetsStart: false,
  checksTarget: false,
  sentWith: step => ({ id: keyOf(step) }),
  toolbox: ['workflow_controls_if', ...values],

  async fetchStanding(item) {
    const { schemeId, instanceId } = idsOf(item);
    if (instanceId) {
      const instance = await recordOf('Core.WorkflowInstance', { id: instanceId }).fetch({
        params: { expand: ['workflow', 'workflow_scheme'] },
      });
      const offered = instance.related('available_transitions')?.models ?? [];
      const scheme = instance.related('workflow_scheme_id') ?? undefined;
      return { scheme, instance, moves: offered.filter(move => move.related('step_to_scheme_id')?.get('name')) };
    }
    if (!schemeId) return { moves: [] };
    return { scheme: await recordOf('Core.WorkflowScheme', { id: schemeId }).fetch({ expand: ['step_schemes'] }), moves: [] };
  },
  isFramed: true,
  namesTarget: true,
  leave: { label: 'Cancel', event: 'trigger:editZeroWorkflowCancel' },
  linking: { params: { expand: 'workflow' } },
};

const idsOf = (item: AnyRecord) => ({
  schemeId: item.get('workflow_scheme_id') as Id | null,
  instanceId: item.get('workflow_instance_id') as Id | null,
});
