/*
 * Runs a noUiSlider with two handles and wraps it as a widget for a range of numbers. What the
 * person does goes out through the callbacks, during a move and at its end; a range from outside
 * comes in through show.
 */
import { create } from 'nouislider';
import type { RunningWidget } from '../control';
import type { Scale } from './scale';
import './two-handles.css';

export interface Range {
  min: number;
  max: number;
}

interface Settings {
  scale: Scale;
  names: [low: string, high: string];
  onMove(range: Range): void;
  onRelease?(range: Range): void;
}

export function startTwoHandles(el: HTMLElement, start: Range, { scale, names, onMove, onRelease }: Settings): RunningWidget<Range> {
  const slider = create(el, {
    start: [start.min, start.max],
    range: { min: scale.min, max: scale.max },
    step: scale.step,
    connect: true,
    animate: false,
    format: { to: exact, from: Number },
    ariaFormat: { to: value => String(exact(value)) },
    handleAttributes: names.map(name => ({ 'aria-label': name })),
  });
  const range = (): Range => {
    // The cast holds because there are two handles and the format's `to` returns numbers, not
    // text.
    const [min, max] = slider.get() as [number, number];
    return { min, max };
  };
  slider.on('slide', () => onMove(range()));
  slider.on('change', () => onRelease?.(range()));
  return {
    show({ min, max }) {
      // A range that merely echoes what onMove reported is not set again.
      if (min !== range().min || max !== range().max) slider.set([min, max]);
    },
    lock: isLocked => (isLocked ? slider.disable() : slider.enable()),
    destroy: () => slider.destroy(),
  };
}

/** Three steps of 0.1 are 0.3, and nothing after it. */
const exact = (value: number) => Number(value.toFixed(8));
