import { compareIds, type Codec, type Id, type Row } from '../entity';

/** The stored answer to the question that a page tile places, with the codec of its kind; nothing where there is none. */
export type AnswerTo = (pageTile: Id) => { data: unknown; codec: Codec } | undefined;

/** The slide that follows one that has been answered; nothing when the document is complete. */
export function getNextSlide(slides: readonly Row[], from: Row, answerTo: AnswerTo): Row | undefined {
  let position = slides.indexOf(from);
  for (const logic of from._skip_logics ?? []) {
    const target = slides.findIndex(slide => compareIds(slide.page_tile_id, logic._action_id?.skip));
    if (target < 0 || !checkSkipLogic(logic, answerTo)) continue;
    if (getShow(slides[target]!, answerTo)) return slides[target];
    position = target; // The search goes on behind a target that is hidden.
  }
  return slides.slice(position + 1).find(slide => getShow(slide, answerTo));
}

/** Whether a skip logic passes: the last rule that has a result decides. */
function checkSkipLogic({ _rules }: Row, answerTo: AnswerTo) {
  const rules: Row[] = _rules ?? [];
  return rules.reduce((result, rule) => checkLogicRule(rule, answerTo) ?? result, false);
}

/** Whether a slide is shown: any rule that passes is enough. */
function getShow({ _show_logic_id: logic }: Row, answerTo: AnswerTo) {
  return !logic?.id || !logic._rules || logic._rules.some((rule: Row) => checkLogicRule(rule, answerTo));
}

const operators = new Map<string, { check: 'checkAnswered' | 'checkContains' | 'checkIncludes'; wants: boolean }>([
  ['1', { check: 'checkAnswered', wants: true }],
  ['2', { check: 'checkAnswered', wants: false }],
  ['3', { check: 'checkContains', wants: true }],
  ['4', { check: 'checkContains', wants: false }],
  ['5', { check: 'checkIncludes', wants: true }],
  ['6', { check: 'checkIncludes', wants: false }],
]);

/** On a question that was never shown the negative operators pass, and the others have no result. */
function checkLogicRule({ condition, operator, value }: Row, answerTo: AnswerTo) {
  const answer = answerTo(condition);
  const test = operators.get(String(operator));
  if (!answer) return test?.wants === false || undefined;
  return !!test && answer.codec[test.check](answer.data, value) === test.wants;
}
