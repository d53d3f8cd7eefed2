/*
 * Sets up the signers of a signature question. Where the question names an entity, its records
 * become the choices; otherwise `Signers` gets no list and names are typed. The answer is
 * collected from the rows of `Signers`, one entry for each that has a signer.
 */
import { References } from '../../../../lib/admin';
import { fetchEditor } from '../../../../lib/controls';
import { isOn, relationOf, type Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { entityNamedBy, type Signer } from '../../../questions/codecs';
import { choicesOf, fetchAhead } from '../../../questions/records';
import { Signers } from './signers';

/**
 * The member and their image are asked for only where the entity has a `member_id` relation;
 * otherwise the result is [].
 */
function expandOf(question: Row) {
  const entity = entityNamedBy(question);
  return entity && relationOf(entity, 'member_id') ? ['member_id', 'member_id.image'] : [];
}

export default questionScreens<Signer[]>(({ question, answer, options }) => {
  const references = new References({});
  const entity = entityNamedBy(question);
  // Signers whose name was typed have no `_entity` and drop out here.
  const stored = answer.flatMap(({ _entity }) => _entity ?? []);
  const offered = entity && choicesOf(references, entity, { expand: expandOf(question), stored });
  const signers = new Signers({
    ...options,
    entityOptions: offered?.options,
    nameOf: offered?.optionField,
    isMultiple: isOn(question.multiple),
    logged_in_user: isOn(question.logged_in_user),
    otherLabel: isOn(question.allow_other) ? question.other_label || 'Other' : undefined,
  });
  return {
    views: [signers, references],
    answer: signers.entered,
    // One row with somebody to choose or a name to type is enough.
    hasChoices: () => signers.rows.some(row => row.hasChoices),
  };
});

export function prepare(question: Row) {
  // Not waited for: the promise returned covers the signing surface alone, so slow records do not
  // hold up the caller.
  void fetchAhead(question, expandOf(question));
  return fetchEditor.signingSurface();
}
