/*
 * Builds a check-in document of six slides and seeds it with one finished submission. Small
 * helpers turn kinds, names and settings into tiles and slides. The questions are then read back
 * from the saved document, because a submission's answers need the ids that saving gave to tiles
 * and slides. Question names tie it all together: the rules between slides and the sample answers
 * both look questions up by name.
 */
import type { EntityName } from '../../../src/lib/entity';
import { seedDocument, withOptions, type SeededSlide } from '../../core/documents';
import { questionsIn } from '../../core/questions';
import type { Row } from '../../database';
import type { PlacedTile, Seed } from '../../seed/seed';
import floorPlan from './floor-plan.svg?raw';

/**
 * Takes the middle out of a tile's name: "Core.SliderQuestionTile" gives "Slider". Names of
 * another shape give never and so drop out of the union, which lets the compiler reject an unknown
 * kind.
 */
type KindOf<Name> = Name extends `Core.${infer Kind}QuestionTile` ? Kind : never;
export type QuestionKind = KindOf<EntityName>;

/**
 * The settings are spread last, so a name among them would win over the argument.
 */
const ask = (kind: QuestionKind, name: string, settings: Row = {}): PlacedTile => ({
  tile: `Core.${kind}QuestionTile`,
  settings: { name, ...settings },
});

/**
 * Name and lead go into the markup unescaped, so they must be valid HTML.
 */
const slide = (name: string, lead: string, questions: PlacedTile[], logic: Partial<SeededSlide> = {}): SeededSlide => ({
  name,
  tiles: [{ tile: 'Core.HtmlTile', settings: { html: `<h1>${name}</h1><p>${lead}</p>` } }, ...questions],
  ...logic,
});

/**
 * Shared by the question, the two rules that depend on it and the sample answer, which must all
 * use the same text.
 */
const state = 'State of the room';

/** A room in which nothing is wrong skips both slides on damage; the repair is asked about only where one is needed. */
const slides = (background: number) => [
  slide('Your arrival', 'Welcome to your new room. This takes about five minutes.', [
    ask('TextField', 'Room number', { required: 1, column: 1, notes: 'You will find it on your key.' }),
    ask('DatePicker', 'Day of arrival', { column: 1 }),
    ask('Combobox', 'Room type', { empty: 'Choose one', ...withOptions('Studio', 'Twin', 'Shared flat') }),
    ask('Checkbox', 'Handed to you', withOptions('Room key', 'Mailbox key', 'Laundry card')),
  ]),
  slide(
    'Your room',
    'Have a look around before you unpack.',
    [
      ask('RadioButton', state, { required: 1, column: 1, ...withOptions('As new', 'A few marks', 'Needs a repair') }),
      ask('Likert', 'Cleanliness on arrival', { required: 1, tooltip: '1 is dirty, 9 is spotless' }),
      ask('FileUpload', 'Photos', { multiple: 1 }),
      ask('Slider', 'Room temperature', { minimum: 15, maximum: 28, column: 1 }),
    ],
    { skips: [{ to: 'About you', rules: [{ question: state, operator: '5', value: ['As new'] }] }] },
  ),
  slide('Marks and damage', 'What is noted now will not be charged to you later.', [
    ask('TextArea', 'What is damaged', { required: 1 }),
    ask('DrawingCanvas', 'Mark the place', { background }),
  ]),
  slide(
    'The repair',
    'Most repairs are done the same day.',
    [ask('Markdown', 'Notes for the house', { placeholder: 'When may we come in?', use_s3_image_upload: 1, use_s3_file_upload: 1 })],
    { showIf: [{ question: state, operator: '5', value: ['Needs a repair'] }] },
  ),
  slide('About you', 'So that we know whom to call.', [
    ask('EntitySelector', 'University', { feature: 'Corvanta', entity: 'university' }),
    ask('EntityChipsSelector', 'Other houses you visit', { feature: 'Corvanta', entity: 'property', placeholder: 'Type a name' }),
    ask('EntityCreator', 'Emergency contacts', { feature: 'Examples', entity: 'emergency_contact' }),
  ]),
  slide('Sign', 'With your signature you confirm that the room is as you have described it.', [
    ask('Signature', 'Signature', { required: 1, column: 1 }),
  ]),
];

export function seedCheckIn(seed: Seed) {
  // The image goes first, since the drawing question needs what this returns as its background.
  const background = seed.image('floor-plan.svg', floorPlan);
  const settings = { name: 'Room check-in', description: 'Note the state of the room as you move in.', entity_name: 'RoomChange' };
  const { content_area_id } = seedDocument(seed, settings, slides(background));

  // The room change with the highest id. One must exist by now, or the next line throws.
  const change = seed.server.records('Examples.RoomChange').first({ sort: 'id', direction: 'DESC', expand: 'member_id' })!;
  const { firstname, lastname, user_id } = change._member_id;
  // Each entry gets the question as saved, so that choices can be answered with its own option
  // records. The second option of "Handed to you" is passed over, leaving the first and the third.
  const answers: Row = {
    'Room number': () => ({ text: change.to_room }),
    'Handed to you': ({ _question_options: [key, , card] }: Row) => [key, card],
    // The first option is "As new", the value that skips to "About you". That is why the questions
    // on damage and repair have no answer here.
    [state]: ({ _question_options: [asNew] }: Row) => asNew,
    'Cleanliness on arrival': () => ({ value: 8 }),
    'Room temperature': () => ({ value: 21 }),
    Signature: () => ({ entity: `${firstname} ${lastname}` }),
  };
  const _submission_datas = questionsIn(seed.server.system, content_area_id).flatMap(({ id, tile_type_id, parent_id, _question }) => {
    // Questions without an entry, such as "Day of arrival", give an empty list, which flatMap
    // drops.
    const data = answers[_question.name]?.(_question);
    return data ? { content_area_id, page_tile_id: id, tile_type_id, slide_id: parent_id, question_name: _question.name, data } : [];
  });
  seed.save('Core.Submission', {
    content_area_id,
    entity_id: change.id,
    user_id,
    finished: 1,
    latitude: -33.8882,
    longitude: 151.1932,
    _submission_datas,
  });
}
