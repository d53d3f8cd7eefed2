import { choice, entity, one, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** What a skip logic does when it passes. */
export const Action = entity({
  display: 'skip',
  local: {},
  fields: {
    _version: recordVersion,
    logic_id: one('Core.Logic', { far: 'action_id' }),
    /** "0" for none. */
    skip: text({ label: 'Skip to', tip: 'The id of the page tile of the slide that follows' }),
    status: choice(
      [
        { value: '0', option: 'Open' },
        { value: '1', option: 'Completed' },
        { value: '2', option: 'Invalid' },
      ],
      { label: 'Mark this submission as', tip: false, control: 'RadioButtonGroup' },
    ),
  },
  admin: {
    columns: ['logic_id', 'skip', 'status'],
    toldApartBy: ['logic_id'],
    filters: ['logic_id'],
    requires: ['logic_id'],
    formExpand: ['logic_id.rules'],
    staysAfterEdit: true,
    extension: () => import('../../documents/logic/administration'),
  },
});
