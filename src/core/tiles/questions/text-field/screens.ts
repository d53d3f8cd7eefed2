/*
 * Draws one text field, its type and keyboard chosen by the question's validation.
 */
import { TextField } from '../../../../lib/controls';
import { questionScreens } from '../../../../lib/questions';
import { limitOf } from '../../../questions/controls';

export default questionScreens(({ question, options }) => {
  const format = String(question.validation).toUpperCase();
  // A format without an entry gives undefined: EMAIL sets only the keyboard, NUMERIC only the
  // field type.
  const keyboardType = ({ EMAIL: 'email', URL: 'url' } as const)[format];
  const fieldType = ({ NUMERIC: 'number', URL: 'url' } as const)[format];
  return { views: [new TextField({ ...options, fieldType, keyboardType, maxlength: limitOf(question) })] };
});
