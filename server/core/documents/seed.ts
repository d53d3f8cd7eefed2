/*
 * Builds a published document from descriptions that name slides, questions and options by their
 * texts. Slides are saved twice: first with their tiles, which gives everything an id, then with
 * their logic, whose rules have been translated from texts to those ids. A rule or skip can
 * therefore point to a later slide. Where two questions or slides share a text, the first one
 * counts.
 */
import type { Row } from '../../database';
import type { PlacedTile, Seed } from '../../seed/seed';
import { questionsIn } from '../questions';

/** A rule that names its question, and the options that it asks for, by their texts. */
export interface SeededRule {
  question: string;
  operator: '1' | '2' | '3' | '4' | '5' | '6';
  value?: string | readonly string[];
}

export interface SeededSlide {
  name: string;
  tiles: readonly PlacedTile[];
  showIf?: readonly SeededRule[];
  /** `to` is the name of a slide. */
  skips?: readonly { to: string; rules: readonly SeededRule[] }[];
}

/** A published document with its first version. Returns the document. */
export function seedDocument(seed: Seed, settings: Row, slides: readonly SeededSlide[]) {
  const { id: content_area_id } = seed.save('Core.ContentArea', { name: settings.name, versioned: 1 });
  const document = seed.save('Core.Document', { ...settings, content_area_id, published: 1 });
  // The version needs the id of the document saved before it, and shares its content area.
  seed.save('Core.Document', { ...settings, content_area_id, published: 1, instance_id: document.id, version: 1 });

  const saved = slides.map(({ name, tiles }) => {
    const slide = seed.save('Core.SlideBuilderTile', { name, _page_tile_id: { padding: 0, content_area_id } });
    // Tiles hang under the slide's page tile, whose id exists only once the slide is saved.
    seed.place(
      content_area_id,
      tiles.map(tile => ({ ...tile, parent_id: slide.page_tile_id })),
    );
    return slide;
  });

  // This must follow the placing of all tiles: a rule whose question is not in this list throws.
  const questions = questionsIn(seed.server.system, content_area_id);
  const logic = (name: string, rules: readonly SeededRule[]) => ({ name, _rules: rules.map(rule => storedRule(rule, questions)) });
  const skipTo = (name: string) => ({ skip: String(saved.find(slide => slide.name === name)!.page_tile_id) });
  slides.forEach(({ name, showIf, skips = [] }, index) => {
    const _skip_logics = skips.map(({ to, rules }) => ({ ...logic(`Skip to ${to}`, rules), _action_id: skipTo(to) }));
    // `saved` has the order of `slides`, so the index finds the row to update.
    seed.save('Core.SlideBuilderTile', { _show_logic_id: showIf && logic(`Show ${name}`, showIf), _skip_logics }, saved[index]!.id);
  });
  return document;
}

/** The settings of a question with these options, scored from 0 upwards. */
export const withOptions = (...texts: string[]) => ({ _question_options: texts.map((option, score) => ({ option, score })) });

function storedRule({ question, operator, value }: SeededRule, questions: readonly Row[]) {
  const { id, _question } = questions.find(one => one._question.name === question)!;
  const options: Row[] | undefined = _question._question_options;
  // With the options Yes and No, the value `['No']` becomes a list with the id of No. A question
  // without options leaves `ids` undefined.
  const ids = options?.filter(({ option }) => value?.includes(option)).map(option => option.id);
  // An empty list of ids is truthy too, so a question with options gets type 1 even when no option
  // matches; otherwise the value is stored as given, with type 2.
  return { condition: id, operator, value_type: ids ? '1' : '2', value: ids ?? value };
}
