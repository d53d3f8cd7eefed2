import { DrawingCanvas, fetchEditor } from '../../../../lib/controls';
import { recordOf } from '../../../../lib/data';
import { questionScreens } from '../../../../lib/questions';

export default questionScreens(({ question: { canvas_width, canvas_height, _background }, options }) => ({
  views: [
    new DrawingCanvas({
      ...options,
      canvasWidth: Number(canvas_width),
      canvasHeight: Number(canvas_height),
      background: _background && recordOf('Core.Image', _background),
    }),
  ],
}));

export const prepare = fetchEditor.sketchpad;
