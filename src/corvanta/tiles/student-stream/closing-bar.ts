import type { TileApplication } from '../../../lib/shell';
import { icon } from '../../../lib/views';
import { ProjectIcons, type TitleBarOptions } from '../../views';

/** The title bar of a screen whose way out leads to the board. */
export const closingBar = (title: string, tile: TileApplication): TitleBarOptions => ({
  title,
  rightText: icon(ProjectIcons.iconCloseCircle),
  rightLabel: 'Close',
  rightClass: 'rightAction',
  rightAction: () => tile.trigger('trigger:showEventList'),
});
