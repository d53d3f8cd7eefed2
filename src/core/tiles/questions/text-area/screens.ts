/*
 * Draws one text area, rich or plain by the question's flag.
 */
import { fetchEditor, TextArea } from '../../../../lib/controls';
import { isOn, type Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { limitOf } from '../../../questions/controls';

export default questionScreens(({ question, options }) => ({
  views: [new TextArea({ ...options, wysiwyg: isOn(question.show_wysiwyg), maxlength: limitOf(question) })],
}));

/**
 * Gives false for a plain question, so the rich editor is fetched only for a rich one.
 */
export const prepare = (question: Row) => isOn(question.show_wysiwyg) && fetchEditor.richText();
