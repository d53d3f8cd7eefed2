import help from '@tabler/icons/outline/help-circle.svg?raw';
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, showMessage } from '../views';

/** A text is drawn as text. A screen that wants a link in a label gives a template or an element. */
export type Content = string | TemplateResult | Node;

export const requiredMark = () => html`<span class="is-required" title="Required" aria-hidden="true">*</span>`;

/** For a label that is not the name of an input: that of several inputs, or of a picture, whose input is named after what a press does. */
export const heardRequiredMark = () => html`<span class="is-required" title="Required" role="img" aria-label=", required">*</span>`;

export function tooltipMark(text: string) {
  // A finger cannot hover. The press must not reach the label, which would tick its box.
  const tell = (event: Event) => {
    event.preventDefault();
    showMessage('message', text);
  };
  return html`<span class="has-tip tip-right" data-tooltip title=${text} aria-hidden="true" @click=${tell}>${icon(help)}</span>`;
}

/** A control's tip stands beside its label, where it covers no value, from the moment that Tab arrives until the next key: the mark needs no stop of its own. */
export function showTipOnTab(control: HTMLElement) {
  const hide = () => control.removeAttribute('data-shows-tip');
  control.addEventListener('keyup', ({ key }) => key === 'Tab' && control.toggleAttribute('data-shows-tip', true));
  control.addEventListener('keydown', hide);
  control.addEventListener('focusout', hide);
}

export const colourOf = (colour?: string) => (colour ? `color: ${colour.split(';')[0]}` : undefined);

interface Marks {
  required?: boolean;
  tooltip?: string;
  /** Whether the label names several inputs together. */
  isOfGroup?: boolean;
}

export function labelTitle(title: Content, { required, tooltip, isOfGroup }: Marks) {
  const marks = [required ? (isOfGroup ? heardRequiredMark() : requiredMark()) : nothing, tooltip ? tooltipMark(tooltip) : nothing];
  return html`<span class="veska-input-title">${title}</span>${marks}`;
}

/** "CoreDocument" and "due_date" give "CoreDocumentDueDate". */
export const fieldIdOf = (prefix: string, name: string) =>
  prefix + name.replace(/(?:^|_+)(.)/g, (_, letter: string) => letter.toUpperCase());
