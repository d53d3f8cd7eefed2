import type { AdminExtension } from '../../../lib/admin';
import type { FormField } from '../../../lib/controls';
import { recordOf, type AnyList, type AnyRecord } from '../../../lib/data';
import { compareIds, type Id } from '../../../lib/entity';
import { reportFailure } from '../../../lib/views';
import { outlineAround, outlineToLearn, type Outline } from './outline';
import { ruleCells, rulesTable, slideChoices } from './rule-cells';

interface Kind {
  /** A page tile that the record names: it tells the document. */
  pageTile(record: AnyRecord): unknown;
  fields(outline: Outline): { readonly [key: string]: FormField };
}

const kinds: { [entity: string]: Kind } = {
  'Core.Logic': {
    pageTile: logic => (logic.related('rules') as AnyList | null)?.at(0)?.get('condition'),
    fields: outline => ({ rules: rulesTable(outline, '') }),
  },
  'Core.Rule': {
    pageTile: rule => rule.get('condition'),
    fields: outline => ({ ...ruleCells(outline, ''), value_type: { control: 'HiddenField' } }),
  },
  'Core.Action': {
    pageTile: action => Number(action.get('skip')) || testedBeside(action),
    fields: (outline): ReturnType<Kind['fields']> => (outline.slides.length ? { skip: slideChoices(outline) } : {}),
  },
};

const outlines = new WeakMap<AnyRecord, Outline>();

/** Of logics, of rules and of actions: their lists name the questions and slides that they hold by id, and their forms offer them. */
export default {
  start({ list, tile }) {
    tile.listenTo(list, 'sync', (synced: unknown) => {
      if (synced === list) void Promise.allSettled([nameHeld(list)]); // Without an answer it shows the ids.
    });
  },

  async beforeForm(record) {
    const outline = outlineToLearn();
    outlines.set(record, outline);
    const pageTile = await kinds[record.entity.name]!.pageTile(record);
    if (pageTile) await outline.learnFrom!(pageTile as Id).catch(reportFailure);
  },

  fields: record => kinds[record.entity.name]!.fields(outlines.get(record)!),
} satisfies AdminExtension;

/** A question that the logic of an action tests, where the action skips nowhere yet. */
async function testedBeside(action: AnyRecord) {
  const id = action.get('logic_id') as Id | null;
  const logic =
    id &&
    (await recordOf('Core.Logic', { id })
      .fetch({ expand: ['rules'] })
      .catch(reportFailure));
  return logic && kinds['Core.Logic']!.pageTile(logic);
}

/** Gives the rows what they hold by id, in whose words they then read. */
async function nameHeld(list: AnyList) {
  const held = list.models.flatMap(record => [record.get('condition'), record.get('skip')]).filter(Number) as Id[];
  if (!held.length) return;
  const { conditions, slides } = await outlineAround([...new Set(held)]);
  for (const { attributes } of list.models) {
    attributes._condition = conditions.find(({ id }) => compareIds(id, attributes.condition));
    attributes._skip = slides.find(slide => compareIds(slide.page_tile_id, attributes.skip));
  }
  list.trigger('update', list);
}
