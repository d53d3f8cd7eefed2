import { blank, listOf, type AnyList, type AnyRecord } from '../../lib/data';
import { entityOf, followEntities, isOn, type Row } from '../../lib/entity';
import { settingsOf, views } from '../../lib/questions/registry';
import { entityNamedBy, files, oneRecord, optionsOf, rowsWith, severalRecords, signatures } from '../questions/codecs';
import { recordFrom, rowsOf } from '../questions/snapshots';

/** By what `getData` has put under `_data`: the ids that it put beside it. */
const loaded = new WeakMap<object, string>();

/**
 * The operator's own features ask a question's record for the answer: what has been entered on screen, or else what the record holds.
 * Chosen options, records and files stand under `_data`, beside their ids; any other answer is `data`. Code here asks the codec.
 */
followEntities('Core', entity => {
  if (!entity.question) return;
  const { codec } = entity.question;
  const hasOptions = 'question_options' in entity.fields;
  const isChosen = hasOptions || codec === oneRecord || codec === severalRecords;
  const holdsRecords = isChosen || codec === files;

  function storedFormOf(record: AnyRecord) {
    const view = views.get(record);
    if (view) return view.stored();
    const question = settingsOf(record);
    const answer = answerIn(record, question);
    return { data: codec.setData(answer, question), score: codec.setScore(answer, question) };
  }

  function answerIn(record: AnyRecord, question: Row) {
    const { data, _data } = record.attributes;
    if (!holdsRecords) return data ?? codec.getData(undefined, question);
    const held = rowsOf(_data);
    // An option that was chosen may be gone from the question by now.
    return isChosen && isNamed(record) ? codec.getData(rowsWith(data ?? [], [...optionsOf(question), ...held]), question) : held;
  }

  function heldForm(rows: Row[], question: Row) {
    const [records, ids] = [recordsOf(rows, question), rows.map(({ id }) => id)];
    const bare = ids.map(id => ({ id })); // The content of files takes long to encode, and says nothing here.
    const isList = Array.isArray(codec.setData(bare, question));
    return isList ? { data: ids, _data: records } : { data: ids[0] ?? null, _data: records.at(0) };
  }

  function recordsOf(rows: Row[], question: Row) {
    if (codec === files) return listOf('Core.File', rows);
    const kind = hasOptions ? entityOf('Core.QuestionOption') : entityNamedBy(question);
    return kind ? blank.list(kind).reset(rows.map(row => recordFrom(kind, row))) : rows;
  }

  Object.assign(Object.getPrototypeOf(blank.record(entity)), {
    ...(hasOptions && {
      setCollection(this: AnyRecord, options: AnyList) {
        this.set({ _question_options: options }, { fromServer: true });
      },
    }),
    /** Without a stored answer the record keeps what it holds. */
    getData(this: AnyRecord, stored?: AnyRecord) {
      const given = stored?.get('data');
      if (given == null) return;
      const question = settingsOf(this);
      const answer = codec.getData(rowsOf(given), question);
      const isOneSigner = codec === signatures && !isOn(question.multiple);
      const { data, _data } = holdsRecords ? heldForm(answer, question) : { data: isOneSigner ? (answer[0] ?? null) : answer };
      Object.assign(this.attributes, { data, _data });
      if (_data) loaded.set(_data, String(data));
      else delete this.attributes._data;
      views.get(this)?.restart(rowsOf(given)); // Some controls keep what is entered to themselves.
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

/** Whether `data` says what was chosen: nothing was put beside it, or only what `getData` put there before other ids were set. */
function isNamed(record: AnyRecord) {
  const { data, _data } = record.attributes;
  return !('_data' in record.attributes) || (loaded.has(_data) && loaded.get(_data) !== String(data));
}
