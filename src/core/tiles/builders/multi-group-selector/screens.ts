/*
 * Lets other code drive a chain of selection boxes through events on the feature's `vent`. An
 * initialise event builds a new `Selector` in the tile's region, and the other events change what
 * its boxes show or remove it.
 */
import type { AnyRecord } from '../../../../lib/data';
import { screens } from '../../../../lib/shell';
import { Selector, type Entry, type OnChoice } from './selector';

export default screens({
  start({ tile }) {
    const { vent } = tile.type.feature;
    // Both stay in force until a later initialisation brings others.
    let callback: OnChoice | undefined;
    let selected: AnyRecord | undefined;
    // Looked up anew for each event, since every initialisation replaces the view; without one,
    // the set and reset events do nothing.
    const selector = () => tile.region.currentView as Selector | undefined;

    // The callback and the record are kept before the entries are checked, so even a call that
    // shows nothing can supply them.
    tile.listenTo(vent, 'trigger:multiGroupSelectorInitialise', (entries?: readonly Entry[], onChoice?: OnChoice, record?: AnyRecord) => {
      tile.region.reset();
      if (typeof onChoice === 'function') callback = onChoice;
      selected = record ?? selected;
      if (!entries) return console.error('No ordered list of collections/functions given');
      if (!callback) console.log('No custom callback function given, default action will be used');
      if (typeof entries[0] === 'function') return console.error('First element of the ordered list should not be a function');
      tile.show(new Selector({ entries, selected, callback, vent }));
    });
    tile.listenTo(vent, 'trigger:multiGroupSelectorSetModel', (record: AnyRecord) => selector()?.display(record.entity, record.id));
    tile.listenTo(vent, 'trigger:multiGroupSelectorResetModel', (record: AnyRecord) => selector()?.display(record.entity));
    tile.listenTo(vent, 'trigger:multiGroupSelectorDestroyView', () => tile.region.reset());
  },
});
