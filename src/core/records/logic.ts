import { baseOf, behave } from '../../lib/data';
import { compareIds, type Id, type Row } from '../../lib/entity';
import type { Outline } from '../documents/logic/outline';

/** The questions and slides of these page tiles, which are all that rules and actions hold of them. */
const known = new Map<string, Row | undefined>();

/** From now on, rules and actions that hold these page tiles read in the words of the outline. */
export function learnNames(pageTiles: readonly Id[], { conditions, slides }: Outline) {
  for (const id of pageTiles) {
    const question = conditions.find(condition => compareIds(condition.id, id));
    known.set(String(id), question ?? slides.find(slide => compareIds(slide.page_tile_id, id)));
  }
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
