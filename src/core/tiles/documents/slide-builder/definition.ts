import { builder, json, many, number, one, text, type Row } from '../../../../lib/entity';

/** One slide of a document: the questions that are shown together, and the logics that lead to it and away from it. */
export const SlideBuilderTile = builder({
  fields: {
    name: text({ initial: 'New slide', required: true, tip: 'The name or title of this slide. ' }),
    foreign_type: text({ label: 'Foreign Type' }),
    foreign_id: number({ pattern: 'digits', label: 'Foreign Id' }),
    previous_slide_id: number({ initial: 0, pattern: 'digits', control: false }),
    show_logic_id: one('Core.Logic', {
      owned: true,
      far: false,
      filter: 'show_logic',
      label: 'Show Logic',
      tab: 'Show Logic',
      tip: 'Display this slide based on this logic.',
      partMessage: 'Please check your Show Logic',
    }),
    /** Tried in their order when the slide is left. */
    skip_logics: many('Core.Logic', {
      owned: true,
      far: false,
      filter: 'skip_logic',
      label: 'Skip Logic',
      tab: 'Skip Logic',
      tip: 'After this slide is submitted, check which slide to go to next.',
    }),
    /** The page tiles of its questions, each with `_tile_type_id` and `_question`. */
    _slide_questions: json<Row[]>({ computed: true, expand: 'questions' }),
  },
  admin: { filters: ['foreign_type', 'foreign_id', 'skip_logics', 'show_logic_id'], extension: () => import('./administration') },
});
