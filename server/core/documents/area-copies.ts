import type { Row } from '../../database';
import type { Caller, Copied } from '../../records';
import { copyTile } from '../pages/tile-copies';

/** A new content area with copies of the slides and questions of another, if there is one. Returns its id. */
export function copyArea(caller: Caller, source: number | null, name: string): number {
  const { id: content_area_id } = caller.records('Core.ContentArea').save({ name, versioned: 1 });
  const outermost = source ? caller.records('Core.PageTile').list({ content_area_id: source, parent_id: 'ISNULL', sort: 'order' }) : [];
  const copies = outermost.flatMap(({ id }) => copyTile(caller, id, { content_area_id }));
  for (const {
    source: { _page_tile_id: original },
    copy,
  } of copies) {
    caller.records('Core.PageTile').store({ instance_id: original.instance_id || original.id }, copy.page_tile_id);
  }
  redirectLogics(
    caller,
    copies,
    copies.flatMap(({ copy }) => logicsOf(copy)),
  );
  return content_area_id;
}

export const logicsOf = ({ _show_logic_id, _skip_logics }: Row): Row[] => [_show_logic_id ?? [], _skip_logics ?? []].flat();

/** Copied logics still name the questions, options and slides of their source. Those that were copied too are named by their copies. */
export function redirectLogics(caller: Caller, copies: readonly Copied[], logics: readonly Row[]) {
  const tileFor = successors(copies.map(({ source, copy }) => [source._page_tile_id.id, copy.page_tile_id]));
  const optionFor = successors(
    copies.flatMap(({ source, copy }) => optionsOf(source).map(({ id }, index) => [id, optionsOf(copy)[index]!.id] as const)),
  );

  for (const { _rules, _action_id: action } of logics) {
    for (const { id, condition, value } of _rules) {
      caller.records('Core.Rule').store({ condition: tileFor(condition), value: Array.isArray(value) ? value.map(optionFor) : value }, id);
    }
    if (action?.skip) caller.records('Core.Action').store({ skip: String(tileFor(action.skip)) }, action.id);
  }
}

const optionsOf = (question: Row): Row[] => question._question_options ?? [];

/** Gives for an id of the source that of its copy. What was gone in the source has none, and stays gone. */
function successors(pairs: readonly (readonly [number, number])[]) {
  const known = new Map(pairs);
  return (id: unknown) => known.get(Number(id)) ?? id;
}
