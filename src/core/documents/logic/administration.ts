import type { AdminExtension } from '../../../lib/admin';
import type { FormField } from '../../../lib/controls';
import type { AnyList, AnyRecord } from '../../../lib/data';
import { reportFailure } from '../../../lib/views';
import { outlineAround, pageTilesIn, type Outline } from './outline';
import { actionCells, ruleCells, rulesTable } from './rule-cells';

type Fields = { readonly [key: string]: FormField };

const fieldsFor: { [entity: string]: (outline: Outline) => Fields } = {
  'Core.Logic': outline => ({ rules: rulesTable(outline, '') }),
  'Core.Rule': outline => ({ ...ruleCells(outline, ''), value_type: { control: 'HiddenField' } }),
  'Core.Action': actionCells,
};

const outlines = new WeakMap<AnyRecord, Outline>();

/**
 * Of logics, of rules and of actions: their lists name the questions and slides that they hold by id, and their forms offer them.
 * One that names none yet is of no document, and takes ids. Logics are made in the form of their slide.
 */
export default {
  start({ list, tile }) {
    tile.listenTo(list, 'sync', (synced: unknown) => {
      if (synced === list) void Promise.allSettled([nameHeld(list)]); // Without an answer it shows the ids.
    });
  },

  /** Everything that the logic names tells the document: some of it may be deleted. */
  async beforeForm(record) {
    const logic = record.entity.name === 'Core.Logic' ? record : (record.related('logic_id') as AnyRecord | null);
    const rules = logic?.related('rules') as AnyList | null | undefined;
    const outline = await outlineAround(pageTilesIn([record, ...(rules ?? [])])).catch(reportFailure);
    if (outline?.slides.length) outlines.set(record, outline);
  },

  fields(record) {
    const outline = outlines.get(record);
    return outline ? fieldsFor[record.entity.name]!(outline) : {};
  },
} satisfies AdminExtension;

/** Asks for the questions and slides that the rows hold by id, in whose words they then read. */
async function nameHeld(list: AnyList) {
  await outlineAround(pageTilesIn(list.models));
  list.trigger('update', list);
}
