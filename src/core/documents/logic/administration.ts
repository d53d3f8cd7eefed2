import type { AdminExtension } from '../../../lib/admin';
import type { FormField } from '../../../lib/controls';
import type { AnyList, AnyRecord } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { reportFailure } from '../../../lib/views';
import { outlineToLearn, type Outline } from './outline';
import { ruleCells, rulesTable } from './rule-cells';

const outlines = new WeakMap<AnyRecord, Outline>();
const isLogic = ({ entity }: AnyRecord) => entity.name === 'Core.Logic';

/** Of logics and of rules. The first question tells the document, whose other questions are then offered. */
export default {
  async beforeForm(record) {
    const outline = outlineToLearn();
    outlines.set(record, outline);
    const rule = isLogic(record) ? (record.related('rules') as AnyList | undefined)?.at(0) : record;
    const question = rule?.get('condition') as Id | undefined;
    if (question) await outline.learnFrom!(question).catch(reportFailure);
  },

  fields(record): { [key: string]: FormField } {
    const outline = outlines.get(record)!;
    return isLogic(record) ? { rules: rulesTable(outline, '') } : { ...ruleCells(outline, ''), value_type: { control: 'HiddenField' } };
  },
} satisfies AdminExtension;
