import { PointerActivationConstraints, PointerSensor } from '@dnd-kit/dom';

const { Delay, Distance } = PointerActivationConstraints;

/** Takes an item by its grip. That is for nothing else, so a finger need not rest on it first, as the package would have it. */
export const gripSensor = () => PointerSensor.configure({ activationConstraints: () => undefined });

/** Takes an item anywhere. A finger rests on it first, so that a swipe still scrolls the list. */
export const wholeItemSensor = (distance: number) =>
  PointerSensor.configure({
    activatorElements: ({ element }) => [element],
    activationConstraints: ({ pointerType }) => [
      pointerType === 'touch' ? new Delay({ value: 250, tolerance: distance }) : new Distance({ value: distance }),
    ],
  });
