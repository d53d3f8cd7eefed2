/*
 * Shows the options of a question as a drop-down list, with `choosing` supplying both the
 * control's options and the answer.
 */
import { ComboBox } from '../../../../lib/controls';
import type { Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { choosing } from '../../../questions/controls';

export default questionScreens<Row[]>(asked => {
  const { options, answer } = choosing(asked);
  const { empty, name } = asked.question;
  // An `empty` of '' counts as unset too: a question named Colour then reads "Select a Colour".
  return { answer, views: [new ComboBox({ ...options, empty: empty || `Select a ${name}` })] };
});
