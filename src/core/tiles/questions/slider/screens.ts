import { Slider } from '../../../../lib/controls';
import { questionScreens } from '../../../../lib/questions';

// It always holds a number, so it shows no required mark.
export default questionScreens(({ question: { minimum, maximum, increment }, options }) => ({
  views: [new Slider({ ...options, required: false, min: minimum, max: maximum, step: Number(increment) || 1 })],
}));
