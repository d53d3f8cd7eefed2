import { baseOf, behave } from '../../lib/data';
import type { Row } from '../../lib/entity';
import type { Outline } from '../documents/logic/outline';

/** Questions and slides by the ids of their page tiles, which are all that rules and actions hold of them. */
const known = new Map<string, Row>();

/** From now on, rules and actions read in the words of this outline. */
export function learnNames({ conditions, slides }: Outline) {
  for (const condition of conditions) known.set(String(condition.id), condition);
  for (const slide of slides) known.set(String(slide.page_tile_id), slide);
}

class Rule extends baseOf('Core.Rule') {
  override text(key: string) {
    const question = known.get(String(this.get('condition')));
    const value = this.get('value');
    if (question && key === 'condition') return question.name;
    if (question?.values && key === 'value' && Array.isArray(value)) return value.map(question.textOf).join(', ');
    return super.text(key as 'value');
  }
}

class Action extends baseOf('Core.Action') {
  override text(key: string) {
    if (key !== 'skip') return super.text(key as 'status');
    const skip = this.get('skip');
    return Number(skip) ? (known.get(String(skip))?.name ?? skip) : 'No slide';
  }
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Core.Rule': Rule;
    'Core.Action': Action;
  }
}
behave('Core.Rule', Rule);
behave('Core.Action', Action);
