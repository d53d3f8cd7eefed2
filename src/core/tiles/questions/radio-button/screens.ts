/*
 * Shows the options as a group of radio buttons, with `choosing` supplying the answer.
 */
import { RadioButtonGroup } from '../../../../lib/controls';
import type { Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { choosing } from '../../../questions/controls';

export default questionScreens<Row[]>(asked => {
  const { options, answer } = choosing(asked);
  // The question's id is appended so that two groups on one page get different field ids.
  return { answer, views: [new RadioButtonGroup({ ...options, fieldId: options.fieldId + asked.question.id })] };
});
