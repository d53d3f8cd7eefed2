import type { TemplateResult } from 'lit-html';
import { expect, onTestFinished } from 'vitest';
import '../../lib/shell/during-save';
import { hideMessage, keepPressesTogether, Region, type AnyView } from '../../lib/views';
import '../../styles/index.css';
import { viewOf } from '../example';

keepPressesTogether(); // As every page does at its start.

/** Shows an example, or any view, in the product's styles until the test ends. */
export function show<Shown extends AnyView>(example: () => Shown): Shown;
export function show(example: () => TemplateResult): AnyView;
export function show(example: () => AnyView | TemplateResult) {
  const region = new Region(document.body.appendChild(document.createElement('main')));
  region.el.style.cssText = 'container-type: inline-size; padding: 1rem';
  const view = viewOf(example);
  region.show(view);
  onTestFinished(() => {
    region.reset();
    region.el.remove();
    hideMessage();
  });
  return view;
}

/** Waits until the foremost dialog takes presses and keys. A click does so by itself. */
export const dialogIsRead = () =>
  expect.poll(() => getComputedStyle([...document.querySelectorAll('dialog')].at(-1) ?? document.body).pointerEvents).toBe('auto');

/** Whether a press on the middle of a button reaches it. */
export function takesPresses(button: Element) {
  const { x, y, width, height } = button.getBoundingClientRect();
  return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
