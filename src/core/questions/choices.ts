import type { FormField } from '../../lib/controls';
import { listOf, type EntityList, type RecordOf } from '../../lib/data';
import type { Id, Row } from '../../lib/entity';
import { reportFailure } from '../../lib/views';

type Placement = RecordOf<'Core.PageTile'>;

/** The query for the page tiles of the questions in a content area. */
export const questionsWithin = (content_area_id: Id) =>
  ({
    where: { content_area_id },
    expand: ['tile_type_id'],
    params: { displayType: 'childrenFlat', CorePageTileType_question: 1, CorePageTileType_tile: 1 },
  }) as const;

/** The questions of a content area, to choose from. The list is empty at first: a form does not wait for it. */
export function questionsOf(content_area_id: Id | null) {
  const questions = listOf('Core.PageTile');
  if (content_area_id) questions.fetch(questionsWithin(content_area_id)).catch(reportFailure);
  return questions;
}

/** For a field that names one of those questions. */
export const questionChoices = (
  options: EntityList<'Core.PageTile'>,
  fits: (question: Row, placement: Placement) => unknown,
): FormField => ({
  control: 'ComboBox',
  options,
  optionsFilter: (placement: Placement) => placement.question && fits(placement.question as Row, placement),
  optionField: (placement: Placement) => (placement.question as Row).name,
});

/** Whether the answer to a question is an email address, to which a letter can be sent. */
export const asksForEmail = ({ validation }: Row) => String(validation).toUpperCase() === 'EMAIL';
