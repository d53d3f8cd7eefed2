import closeSign from '@tabler/icons/outline/x.svg?raw';
import type { Emitter } from '../../../lib/data';
import type { Event } from '../../records';
import type { Scope } from '../../scope';
import { shared } from '../../state';
import type { Action } from '../../views/action-bar';

/** What every view of the events page is given. `vent` is the tile's bus. */
export interface PageOptions extends Scope {
  vent: Emitter;
}

/** What a tab of the side panel is given. */
export interface TabOptions {
  page: PageOptions;
  model: Event;
}

export const mayChange = (event: Event) => event.isNew() || event.canBeEdited(shared.currentUser);

export const closeAction = ({ vent }: PageOptions): Action => ({
  label: 'Close',
  icon: closeSign,
  run: () => vent.trigger('leave:sidepanel'),
});
