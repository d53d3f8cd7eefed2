import { AnyRecord, blank, listOf, type AnyList } from '../../lib/data';
import { entityOf, followEntities, isOn, type Row } from '../../lib/entity';
import { settingsOf, views } from '../../lib/questions/registry';
import { entityNamedBy, files, oneRecord, optionsOf, rowsWith, severalRecords } from '../questions/codecs';
import { rowsIn } from '../questions/codecs/codec';
import { recordFrom, snapshotOf } from '../questions/snapshots';

/**
 * The operator's own features ask a question's record for the answer: what has been entered on screen, or else what its `data` holds.
 * Chosen options and records are held by their ids, and stand themselves under `_data`, as files do. Code here asks the codec.
 */
followEntities('Core', entity => {
  if (!entity.question) return;
  const { codec } = entity.question;
  const hasOptions = 'question_options' in entity.fields;
  const isHeldByIds = hasOptions || codec === oneRecord || codec === severalRecords;

  function storedFormOf(record: AnyRecord) {
    const view = views.get(record);
    if (view) return view.stored();
    const question = settingsOf(record);
    const answer = answerIn(record.attributes, question);
    return { data: codec.setData(answer, question), score: codec.setScore(answer, question) };
  }

  function answerIn({ data, _data }: Row, question: Row) {
    if (codec === files) return [_data?.models ?? _data ?? []].flat().map(({ attributes }: AnyRecord) => attributes);
    if (data == null) return codec.getData(undefined, question);
    if (!isHeldByIds) return data;
    // One that was chosen may be gone from the question's options by now.
    const chosen = [_data ?? []].flat().map(one => (one instanceof AnyRecord ? snapshotOf(one) : one));
    return codec.getData(rowsWith(data, [...optionsOf(question), ...chosen]), question);
  }

  function heldForm(answer: unknown, question: Row): Row {
    if (codec === files) {
      const held = listOf('Core.File', answer as Row[]);
      return { _data: isOn(question.multiple) ? held : held.at(0) };
    }
    return isHeldByIds ? chosenBy(codec.setData(answer, question) as Row[] | Row, question) : { data: answer };
  }

  /** What is chosen by a stored answer, be it one or several. */
  function chosenBy(stored: Row[] | Row | null, question: Row) {
    const kind = hasOptions ? entityOf('Core.QuestionOption') : entityNamedBy(question);
    const chosen = rowsIn(stored).map(row => (kind ? recordFrom(kind, row) : row));
    const ids = chosen.map(({ id }) => id);
    return Array.isArray(stored) ? { data: ids, _data: chosen } : { data: ids[0] ?? null, _data: chosen[0] };
  }

  Object.assign(Object.getPrototypeOf(blank.record(entity)), {
    ...(hasOptions && {
      setCollection(this: AnyRecord, options: AnyList) {
        this.set({ _question_options: options }, { fromServer: true });
      },
    }),
    getData(this: AnyRecord, stored?: AnyRecord) {
      const question = settingsOf(this);
      Object.assign(this.attributes, heldForm(codec.getData(stored?.get('data'), question), question));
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
