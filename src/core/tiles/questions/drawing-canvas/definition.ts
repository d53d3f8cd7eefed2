/*
 * Declares the drawing question: the size of the pad, a background picture and the codec for
 * drawings. Width and height start at 500, are required and must be digits above zero, so a size
 * of 0 is refused.
 */
import { image, number, validators } from '../../../../lib/entity';
import { drawing } from '../../../questions/codecs';
import { named, notes, question, required, show_label, tooltip } from '../../../questions/definition';

/** A sketch, on a blank pad or over a picture. */
export const DrawingCanvasQuestionTile = question({
  fields: {
    name: named('Drawing Canvas'),
    show_label,
    tooltip,
    notes,
    canvas_width: number({ initial: 500, required: true, pattern: 'digits', rules: [validators.greaterThanZero] }),
    canvas_height: number({ initial: 500, required: true, pattern: 'digits', rules: [validators.greaterThanZero] }),
    required,
    background: { ...image({ controlOptions: { width: '' } }), initial: 0 },
  },
  codec: drawing,
  expand: 'all',
  load: () => import('./screens'),
});
