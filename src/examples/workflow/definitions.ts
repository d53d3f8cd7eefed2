import { choice, tile } from '../../lib/entity';

/** The room changes with their workflow, in one of the component's two variants. */
export const RoomChangeWorkflowTile = tile({
  fields: { variant: choice(['Front', 'Administration'], { initial: 'Front', required: true }) },
  load: () => import('./screens'),
});
