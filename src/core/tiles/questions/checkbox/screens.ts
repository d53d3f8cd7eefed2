import { CheckBoxes } from '../../../../lib/controls';
import type { Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { choosing } from '../../../questions/controls';

export default questionScreens<Row[]>(asked => {
  const { options, answer } = choosing(asked, { isList: true });
  // Notes of these questions have never been shown, and may be written for colleagues only.
  return { answer, views: [new CheckBoxes({ ...options, notes: undefined })] };
});
