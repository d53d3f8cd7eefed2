import type { AdminExtension } from '../../../lib/admin';
import type { FormField } from '../../../lib/controls';
import { recordOf, unlessMissing, type AnyList, type AnyRecord } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { reportFailure } from '../../../lib/views';
import { outlineOf, readSlides, type Outline } from './outline';
import { ruleCells, rulesTable } from './rule-cells';

const outlines = new WeakMap<AnyRecord, Outline>();
const isLogic = ({ entity }: AnyRecord) => entity.name === 'Core.Logic';

/** Of logics and of rules. A stored rule's question tells the document; until there is one, questions are typed as ids. */
export default {
  async beforeForm(record) {
    const rule = isLogic(record) ? (record.related('rules') as AnyList | undefined)?.at(0) : record;
    const question = rule?.get('condition') as Id | undefined;
    const outline = question && (await outlineAround(question).catch(reportFailure));
    if (outline && outline.conditions.length) outlines.set(record, outline);
  },

  fields(record): { [key: string]: FormField } {
    const outline = outlines.get(record);
    if (!outline) return {};
    return isLogic(record) ? { rules: rulesTable(outline, '') } : { ...ruleCells(outline, ''), value_type: { control: 'HiddenField' } };
  },
} satisfies AdminExtension;

async function outlineAround(id: Id) {
  const placement = await recordOf('Core.PageTile', { id }).fetch().catch(unlessMissing);
  return outlineOf(await readSlides(placement?.get('content_area_id')));
}
