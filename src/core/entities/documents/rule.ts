import { choice, entity, json, number, one, type Id } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** One test on the answer to one question. */
export const Rule = entity({
  display: 'condition',
  local: {},
  // A slide whose logic has none left is never shown again.
  lastStays: 'logic_id',
  fields: {
    _version: recordVersion,
    logic_id: one('Core.Logic'),
    condition: number({ required: true, pattern: 'digits', min: 1, tip: 'The id of the page tile of the question' }),
    operator: choice(
      [
        { value: '1', option: 'Is answered' },
        { value: '2', option: 'Is not answered' },
        { value: '3', option: 'Contains' },
        { value: '4', option: 'Does not contain' },
        { value: '5', option: 'Includes one of the following' },
        { value: '6', option: 'Does not include one of the following' },
      ],
      { required: true },
    ),
    value_type: choice(
      [
        { value: '1', option: 'Option' },
        { value: '2', option: 'Text' },
      ],
      { initial: '1' },
    ),
    value: json<Id[] | string>({ control: 'TextField', tip: 'What the answer is compared with: a text, or ids as in [7, 9]' }),
  },
  admin: {
    columns: ['logic_id', 'condition', 'operator'],
    toldApartBy: ['logic_id', 'operator', 'value'],
    requires: ['logic_id'],
    formExpand: ['logic_id.rules'],
    staysAfterEdit: true,
    extension: () => import('../../documents/logic/administration'),
  },
});
