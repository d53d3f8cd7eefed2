import { blank, type AnyList, type AnyRecord } from '../../lib/data';
import { followEntities, type Row } from '../../lib/entity';
import { settingsOf, views } from '../../lib/questions/registry';
import { optionsOf, optionsWith } from '../questions/codecs';
import { rowsIn } from '../questions/codecs/codec';

/**
 * The operator's own features ask a question's record for the answer: what has been entered on screen, or else what its `data` holds.
 * Options are held by their ids. Code here asks the codec.
 */
followEntities('Core', entity => {
  if (!entity.question) return;
  const { codec } = entity.question;
  const hasOptions = 'question_options' in entity.fields;

  function storedFormOf(record: AnyRecord) {
    const view = views.get(record);
    if (view) return view.stored();
    const question = settingsOf(record);
    const answer = answerIn(record.attributes, question);
    return { data: codec.setData(answer, question), score: codec.setScore(answer, question) };
  }

  function answerIn({ data, _data }: Row, question: Row) {
    if (data == null) return codec.getData(undefined, question);
    if (!hasOptions) return data;
    const known = { _question_options: [...optionsOf(question), ...rowsIn(_data)] };
    return codec.getData(optionsWith(data, known), question);
  }

  Object.assign(Object.getPrototypeOf(blank.record(entity)), {
    ...(hasOptions && {
      setCollection(this: AnyRecord, options: AnyList) {
        this.set({ _question_options: options }, { fromServer: true });
      },
    }),
    getData(this: AnyRecord, stored?: AnyRecord) {
      const question = settingsOf(this);
      const answer = codec.getData(stored?.get('data'), question);
      Object.assign(this.attributes, hasOptions ? heldByIds(codec.setData(answer, question) as Row[] | Row | null) : { data: answer });
    },
    setData(this: AnyRecord) {
      return storedFormOf(this).data;
    },
    setScore(this: AnyRecord) {
      return storedFormOf(this).score;
    },
    isValid(this: AnyRecord) {
      return views.get(this)?.validate() ?? !this.validate();
    },
    getDisplayData(this: AnyRecord, stored: AnyRecord) {
      return codec.getDisplayData(stored.get('data'), this.attributes).text;
    },
    checkAnswered: codec.checkAnswered,
    checkContains: codec.checkContains,
    checkIncludes: codec.checkIncludes,
  });
});

/** The options stay beside their ids: one of them may be gone from the question by now. */
const heldByIds = (chosen: Row[] | Row | null) => ({
  data: Array.isArray(chosen) ? chosen.map(({ id }) => id) : (chosen?.id ?? null),
  _data: chosen,
});
