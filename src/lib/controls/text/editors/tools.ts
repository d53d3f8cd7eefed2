import { html, nothing } from 'lit-html';
import { icon, walkAlong } from '../../../views';

export interface Tool {
  title: string;
  icon: string;
  run(): unknown;
  /** For what is turned on and off. */
  isActive?: boolean;
  isLocked?: boolean;
}

/** The line of tools above an editor. Tab stops at it once; the arrows lead along it. */
export function toolbar(tools: readonly Tool[]) {
  const entry = tools.find(tool => !tool.isLocked);
  // A press must leave the selection where it is: the tool is about to work on it.
  return html`<div class="editor-tools" role="toolbar" aria-label="Formatting" @keydown=${walkAlong}>${tools.map(
    tool => html`
    <button type="button" class="round" title=${tool.title} aria-label=${tool.title} aria-pressed=${tool.isActive ?? nothing}
      tabindex=${tool === entry ? 0 : -1} ?disabled=${tool.isLocked}
      @mousedown=${(event: Event) => event.preventDefault()} @click=${() => tool.run()}>${icon(tool.icon)}</button>`,
  )}
  </div>`;
}
