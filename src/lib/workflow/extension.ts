import { Emitter, type AnyRecord } from '../data';
import type { Id } from '../entity';
import { navigate, tileApplications } from '../shell';
import { traced } from '../traced';
import { WorkflowApplication, type Settings } from './application';
import { admin, front, type Variant } from './variants';

type Common = Pick<Settings, 'region' | 'tile' | 'layout'>;

export interface WorkflowOptions extends Common, Pick<Settings, 'visibleSections'> {
  /** The kind whose scheme is edited, as "Core.CoreDocument". */
  entityName?: string;
  /** The record into which the progress screen loads its item. It has `workflow_scheme_id` and `workflow_instance_id`. */
  entity?: AnyRecord;
}

export interface WorkflowAdminOptions extends Common {
  /** The kind whose scheme is edited. */
  entity?: string;
  /** The record into which the progress screen loads its item. */
  entityInstance?: AnyRecord;
  /** Not read: the progress screen takes the id from its call or route. */
  entityId?: Id;
}

export const WorkflowAdminExtension = extension(admin, ({ entity, entityInstance, layout, region, tile }: WorkflowAdminOptions) => ({
  region,
  tile,
  kind: entity,
  item: entityInstance,
  layout: layout || 'WorkflowLayout',
}));

/** Gives one kind of a host's records a workflow: the editor of its scheme, and the progress of each item. */
export const WorkflowExtension = extension(
  front,
  ({ entityName, entity, visibleSections, region, tile }: WorkflowOptions) => ({
    region,
    tile,
    visibleSections,
    kind: entityName,
    item: entity,
  }),
  WorkflowAdminExtension,
);

/** A host's tile shows its start again although the address has never named another of its screens. */
const tileAround = ({ el }: Settings['region']) => Object.values(tileApplications).findLast(tile => el && tile.region.el.contains(el));

/** A module runs once at a time: a start ends the run before it. Stopping it stops its child too. */
function extension<Options>(variant: Variant, settingsOf: (options: Options) => Settings, child?: { stop(): void }) {
  const vent = new Emitter();
  let running: WorkflowApplication | undefined;

  function end() {
    const ended = running;
    running = undefined;
    if (ended) traced(variant.module, 'onStop', () => ended.stop());
  }

  function stop() {
    child?.stop();
    end();
  }

  function start(options: Options) {
    end();
    const settings = settingsOf(options);
    const application = (running = new WorkflowApplication(variant, settings, vent));
    application.listenTo(vent, 'trigger:backWorkflowEvent', () => {
      stop();
      const host = settings.tile ?? tileAround(settings.region);
      if (host) host.navigate('');
      else navigate('', { trigger: true });
    });
    if (settings.tile) application.listenTo(settings.tile, 'stop', end);
    traced(variant.module, 'onStart', () => application.start());
    return application;
  }

  return { getChannel: () => ({ name: `VESKA.${variant.module}.channel`, vent }), start, stop };
}
