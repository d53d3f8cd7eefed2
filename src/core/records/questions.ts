import { blank, type AnyRecord } from '../../lib/data';
import { followEntities } from '../../lib/entity';

/** The operator's own renderers ask a question's record, which keeps the answer as its `data`. Code here asks the codec. */
followEntities('Core', entity => {
  if (!entity.question) return;
  const { codec } = entity.question;
  const answerOf = ({ attributes }: AnyRecord) => attributes.data ?? codec.getData(undefined, attributes);
  Object.assign(Object.getPrototypeOf(blank.record(entity)), {
    getData(this: AnyRecord, stored: AnyRecord) {
      this.attributes.data = codec.getData(stored.get('data'), this.attributes);
    },
    setData(this: AnyRecord) {
      return codec.setData(answerOf(this), this.attributes);
    },
    setScore(this: AnyRecord) {
      return codec.setScore(answerOf(this), this.attributes);
    },
    getDisplayData(this: AnyRecord, stored: AnyRecord) {
      return codec.getDisplayData(stored.get('data'), this.attributes).text;
    },
    checkAnswered: codec.checkAnswered,
    checkContains: codec.checkContains,
    checkIncludes: codec.checkIncludes,
  });
});
