import { baseOf, behave } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { optionText, type Condition } from '../documents/logic/outline';

/** In a list, `_condition` is the question that it tests: the rule then reads in that question's words. */
class Rule extends baseOf('Core.Rule') {
  override text(key: string) {
    const question = this.attributes._condition as Condition | undefined;
    const value = this.get('value');
    if (question && key === 'condition') return question.name;
    if (question?.values && key === 'value' && Array.isArray(value)) return value.map((id: Id) => optionText(question, id)).join(', ');
    return super.text(key as 'value');
  }
}

/** In a list, `_skip` is the slide to which it skips. */
class Action extends baseOf('Core.Action') {
  override text(key: string) {
    return (key === 'skip' && this.attributes._skip?.name) || super.text(key as 'skip');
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
