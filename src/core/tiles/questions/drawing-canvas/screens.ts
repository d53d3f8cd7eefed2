/*
 * Builds the pad from the question's size and background picture, and can fetch the sketchpad and
 * that picture in advance. `prepare` prefers the picture's own `url` and works out an address from
 * its record only where there is none.
 */
import { DrawingCanvas, fetchEditor } from '../../../../lib/controls';
import { recordOf } from '../../../../lib/data';
import type { Row } from '../../../../lib/entity';
import { imageAddress, loadImage } from '../../../../lib/files';
import { questionScreens } from '../../../../lib/questions';

/**
 * Both sizes go through Number, so a stored '500' reaches the pad as 500.
 */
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

/** Fetches the pad, and the picture to draw on, ahead of need. The browser keeps both. */
export const prepare = ({ _background: image }: Row) =>
  Promise.all([fetchEditor.sketchpad(), image?.id && loadImage(image.url || imageAddress(recordOf('Core.Image', image)))]);
