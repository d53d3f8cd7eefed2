import { kindOfQuestion } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { childrenAmong } from '../../pages';
import type { Caller } from '../../records';

/** Page tiles that are answered with their type bring the settings of their question along. */
export function addQuestions(placements: Row[], { server, isRequest }: Caller) {
  if (isRequest) withQuestions(server.system, placements);
}

/** The page tiles of the questions in a content area, each with its type and its settings, in the order in which they are asked. */
export const questionsIn = (caller: Caller, area: number) => questionsByArea(caller, [area]).get(area)!;

export function questionsByArea({ server }: Caller, areas: readonly number[]) {
  const all = server.records('Core.PageTile').list({ content_area_id: areas, sort: 'order', expand: 'tile_type_id' });
  withQuestions(server.system, all);
  const tilesOf = (area: number) => all.filter(({ content_area_id }) => content_area_id === area);
  return new Map(areas.map(area => [area, placedIn(childrenAmong(tilesOf(area)), 0).filter(kindOfQuestion)]));
}

/** All that stands in a builder, however deep, in reading order. 0 stands for the content area itself. */
export function placedIn(childrenOf: ReturnType<typeof childrenAmong>, parent: number): Row[] {
  const inOrder = childrenOf(parent).toSorted((one, other) => (one.row ?? 0) - (other.row ?? 0) || (one.column ?? 0) - (other.column ?? 0));
  return inOrder.flatMap(child => [child, ...placedIn(childrenOf, child.id)]);
}

/** Gives each question among the page tiles its `_question`, and returns those. One statement a kind. */
export function withQuestions(caller: Caller, placements: readonly Row[]) {
  const questions = placements.filter(kindOfQuestion);
  for (const entity of new Set(questions.map(row => kindOfQuestion(row)!))) {
    const placed = questions.filter(placement => kindOfQuestion(placement) === entity);
    const expand = entity.relations.map(({ key }) => key).filter(key => key !== 'page_tile_id');
    const records = caller.records(entity.name).list({ page_tile_id: placed.map(({ id }) => id), expand });
    const byPlace = new Map(records.map(record => [record.page_tile_id, record]));
    for (const placement of placed) placement._question = byPlace.get(placement.id) ?? null;
  }
  return questions;
}
