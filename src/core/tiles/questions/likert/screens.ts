/*
 * Shows the rating as nine buttons, with the question's id in the field id so that two ratings do
 * not share one.
 */
import { ComboButtons } from '../../../../lib/controls';
import { questionScreens } from '../../../../lib/questions';

export default questionScreens(({ question, options }) => ({
  views: [new ComboButtons({ ...options, fieldId: `CoreLikertQuestionTile${question.id}`, options: [1, 2, 3, 4, 5, 6, 7, 8, 9] })],
}));
