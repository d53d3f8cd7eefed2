import { missing, recordOf, Refused, vent, type AnyRecord } from '../data';
import { compareIds, entityOf, isSame, type Id } from '../entity';
import { nested, rowOf, takeLatest, treeOf, type Instance, type Standing, type Transition } from './records';
import type { Variant } from './variants';

declare module '../data/bus' {
  interface BusEvents {
    'edit:workflow:success': [instance: Instance];
  }
}

/** The workflow of one item: loads where it stands, starts it and moves it. It shows nothing. */
export class Run {
  standing: Standing = { moves: [] };
  /** The item as it was last fetched. The host's own record is never emptied for an answer that may not come. */
  private item!: AnyRecord;

  constructor(
    private readonly variant: Variant,
    private readonly hosts: AnyRecord,
    readonly id: Id,
  ) {}

  async load() {
    const item = await this.hosts.another({ id: this.id }).fetch({ params: { expand: 'workflow' } });
    if (item.isNew()) throw missing(item.entity);
    this.standing = await this.variant.fetchStanding(item);
    this.item = item;
  }

  /** Writes what was loaded into the host's record. */
  handOver() {
    if (!compareIds(this.hosts.id, this.id)) this.hosts.clear({ silent: true });
    this.hosts.take(this.item);
  }

  async start() {
    if (this.item.get('workflow_instance_id')) return;
    await this.load();
    // A new instance would take the place of theirs.
    if (this.item.get('workflow_instance_id')) throw new Refused(409, { message: 'This workflow has been started already.' });
    const instance = await this.createInstance();
    await this.item.update({ workflow_instance_id: instance.id }, this.variant.linking);
    vent.trigger('edit:workflow:success', instance);
  }

  /**
   * The command goes with this one request. Left on the instance, it would travel with later saves.
   * So does the scheme, which is read again first: an old one would undo what was changed in it meanwhile.
   */
  async move(transition: Transition) {
    await this.load();
    const { instance, moves } = this.standing;
    if (!instance) throw missing(entityOf('Core.WorkflowInstance'));
    // A server that does as it is told would take the item back from where others have moved it, or to where the move no longer leads.
    const isSameMove = (move: Transition) =>
      compareIds(move.id, transition.id) && isSame(move.get('step_to_scheme_id'), transition.get('step_to_scheme_id'));
    if (!moves.some(isSameMove))
      throw new Refused(409, { message: 'This move is no longer possible. Somebody else may have moved the workflow on.' });
    const scheme = instance.related('workflow_scheme_id');
    const sentAlong = {
      current_step_instance: instance.get('current_step_instance'),
      ...nested(instance, 'current_step_instance'),
      _workflow_scheme_id: scheme ? treeOf(scheme) : undefined,
      _available_transitions: instance.related('available_transitions')?.models.map(rowOf),
      command: 'update_workflow_status',
      new_transition: { ...rowOf(transition), ...nested(transition, 'step_to_scheme_id') },
    };
    const saved = await recordOf('Core.WorkflowInstance', { id: instance.id }).save({}, { amend: body => ({ ...body, ...sentAlong }) });
    vent.trigger('edit:workflow:success', saved);
  }

  private async createInstance() {
    const { scheme } = this.standing;
    if (!scheme) throw missing(entityOf('Core.WorkflowScheme'));
    await takeLatest(scheme);
    const instance = recordOf('Core.WorkflowInstance', { name: scheme.get('name'), workflow_scheme_id: scheme.id });
    return instance.save({}, { amend: body => ({ ...body, _workflow_scheme_id: treeOf(scheme), command: 'start_workflow' }) });
  }
}
