import { TextField } from '../../../../lib/controls';
import { questionScreens } from '../../../../lib/questions';
import { limitOf } from '../../../questions/controls';

export default questionScreens(({ question, options }) => {
  const format = String(question.validation).toUpperCase();
  const keyboardType = ({ EMAIL: 'email', URL: 'url' } as const)[format];
  const fieldType = format === 'NUMERIC' ? 'number' : 'text';
  return { views: [new TextField({ ...options, fieldType, keyboardType, maxlength: limitOf(question) })] };
});
