import type { Emitter } from '../../../lib/data';
import { icon } from '../../../lib/views';
import { ProjectIcons, type TitleBarOptions } from '../../views';

/** The title bar of a screen whose way out leads to the board. */
export const closingBar = (title: string, vent: Emitter): TitleBarOptions => ({
  title,
  rightText: icon(ProjectIcons.iconCloseCircle),
  rightLabel: 'Close',
  rightClass: 'rightAction',
  rightAction: () => vent.trigger('trigger:showEventList'),
});
