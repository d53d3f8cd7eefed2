import { listOf, send, type AnyRecord } from '../../../lib/data';
import { compareIds, entityOf, isOn, type Choice, type Id, type Row } from '../../../lib/entity';
import '../../late';
import { learnNames } from '../../records/logic';

/** The page tile of a question, with what a rule needs to know of it. */
export interface Condition extends Row {
  id: Id;
  /** "S2 - Q1) State of the room" */
  name: string;
  operators: readonly Choice<Id>[];
  value_type: 1 | 2;
  /** Its options, where it is of a kind that has some. */
  values?: readonly Row[];
  /** What an option is called that a rule names. */
  textOf(option: Id): string;
}

/** What the logics of a slide can name: all slides and questions of its document. */
export interface Outline {
  slides: readonly Row[];
  conditions: readonly Condition[];
}

/** The page tiles of the questions and slides that rules and actions name. */
export const pageTilesIn = (records: readonly AnyRecord[]) => [
  ...new Set(records.flatMap(record => [record.get('condition'), record.get('skip')]).filter(Number) as Id[]),
];

/** All slides and questions of the documents to which these page tiles belong. */
export async function outlineAround(pageTiles: readonly Id[]) {
  const { models } = await listOf('Core.PageTile').fetch({ where: { id: pageTiles }, matchesNothing: !pageTiles.length });
  return outlineOf(await readSlides(...new Set(models.map(placement => placement.get('content_area_id')))));
}

/** The slides of these content areas, each with its page tile and its questions. */
export async function readSlides(...areas: unknown[]) {
  const known = areas.filter(Boolean).map(Number);
  if (!known.length) return [];
  const query = `CorePageTile_content_area_id=${known.join('|')}&displayType=childrenFlat&expand=questions|question_options|page_tile_id&sort=`;
  return send<Row[]>('GET', `${entityOf('Core.SlideBuilderTile').urls.front}/?${query}`);
}

/** From then on, rules and actions name these slides and questions. */
export function outlineOf(answered: readonly Row[]): Outline {
  const slides = answered.toSorted((one, other) => one._page_tile_id?.order - other._page_tile_id?.order);
  const outline = { slides, conditions: slides.flatMap(conditionsOn) };
  learnNames(outline);
  return outline;
}

function conditionsOn({ _page_tile_id: placement, _slide_questions }: Row) {
  const questions: Row[] = (_slide_questions ?? []).filter((tile: Row) => isOn(tile._tile_type_id?.question));
  return questions.map((tile, index): Condition => {
    const { id, _question: question } = tile;
    const name = `S${placement?.order} - Q${index + 1}) ${question?.name ?? ''}`;
    const values: readonly Row[] | undefined = question?._question_options;
    const textOf = (option: Id) => String(values?.find(one => compareIds(one.id, option))?.option ?? 'A deleted option');
    const condition = { ...tile, id, name, textOf };
    // A question whose options are still to be added is one with options, too.
    return values
      ? { ...condition, value_type: 1, operators: operatorsNamed('1', '2', '5', '6'), values }
      : { ...condition, value_type: 2, operators: operatorsNamed('1', '2', '3', '4') };
  });
}

const operatorsNamed = (...codes: readonly Id[]) =>
  entityOf('Core.Rule').fields.operator!.choices!.filter(({ value }) => codes.includes(value));
