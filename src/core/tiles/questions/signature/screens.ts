import { References } from '../../../../lib/admin';
import { fetchEditor } from '../../../../lib/controls';
import { isOn, relationOf } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { entityNamedBy, type Signer } from '../../../questions/codecs';
import { offerStored } from '../../../questions/records';
import { Signers } from './signers';

export default questionScreens<Signer[]>(({ question, answer, options }) => {
  const references = new References({});
  const entity = entityNamedBy(question);
  const offered = entity && references.of(entity.name, relationOf(entity, 'member_id') ? ['member_id', 'member_id.image'] : []);
  const entityOptions = offered?.options;
  if (entityOptions)
    offerStored(
      entityOptions,
      answer.flatMap(({ _entity }) => _entity ?? []),
    );
  const signers = new Signers({
    ...options,
    entityOptions,
    nameOf: offered?.optionField,
    isMultiple: isOn(question.multiple),
    logged_in_user: isOn(question.logged_in_user),
    otherLabel: isOn(question.allow_other) ? question.other_label || 'Other' : undefined,
  });
  return {
    views: [signers, references],
    answer: signers.entered,
    hasChoices: () => signers.rows.some(row => row.hasChoices),
  };
});

export const prepare = fetchEditor.signingSurface;
