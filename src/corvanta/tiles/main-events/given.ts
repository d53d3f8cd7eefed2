import closeSign from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import type { Emitter } from '../../../lib/data';
import type { Event } from '../../records';
import type { Scope } from '../../scope';
import type { Action } from '../../views/action-bar';

/** What every view of the events page is given. `vent` is the tile's bus. */
export interface PageOptions extends Scope {
  vent: Emitter;
}

/** Tells an event from its namesakes at other properties. A page of one property has none. */
export const ownerOn = ({ scopedProperties }: PageOptions, event: Event) =>
  scopedProperties.length > 1 && !event.isNew() && !event.isTemplate ? event.ownerIn() : undefined;

/** What a tab of the side panel is given. */
export interface TabOptions {
  page: PageOptions;
  model: Event;
  /** Whether something was entered on the tab "Event" that is not saved yet. The other tabs show and save the stored event. */
  hasEdits(): boolean;
}

export const unsavedEdits = 'The changes on the tab “Event” are not saved yet.';

/** Says so before anything is chosen here, which going back to that tab would lose. */
export const editsNote = ({ hasEdits }: TabOptions) => (hasEdits() ? html`<p class="panel-note">${unsavedEdits}</p>` : nothing);

export const closeAction = ({ vent }: PageOptions): Action => ({
  label: 'Close',
  icon: closeSign,
  run: () => vent.trigger('leave:sidepanel'),
  leaves: true,
});
