import { flag, text } from '../../../../lib/entity';
import { signatures } from '../../../questions/codecs';
import { column, dashboard, feature, multiple, named, notes, question, required, show_label, tooltip } from '../../../questions/definition';

/** Who signs, and their signature. The signer is typed in, unless `entity` names a kind of record to choose from. */
export const SignatureQuestionTile = question({
  fields: {
    feature,
    entity: text({ initial: 'Entity' }),
    name: named('Signature'),
    multiple,
    required,
    notes,
    tooltip,
    show_label,
    column,
    /** The signer is the record of whoever is signed in. */
    logged_in_user: flag({ initial: 0 }),
    /** The list ends in one more choice, under which a name is typed. */
    allow_other: flag({ initial: 0 }),
    other_label: text(),
    dashboard,
  },
  codec: signatures,
  expand: 'all',
  prefilled: name => ({ entity: name }),
  load: () => import('./screens'),
});
