import searchSign from '@tabler/icons/outline/search.svg?raw';
import { html } from 'lit-html';
import { TextField } from '../../controls';
import type { AnyRecord, Emitter } from '../../data';
import { confirm, icon, Menu, type AnyView, type MenuItem } from '../../views';
import { canBeArchived, isArchived, titleKeyOf } from '../options';
import './board.css';

interface MenuButton {
  id: string;
  className: string;
  content: unknown;
  /** Names a button that shows only a sign. */
  label?: string;
  /** Called when the menu opens: five hundred cards would otherwise hold a thousand menus. */
  entries: () => readonly MenuItem[];
}

export function menuButton({ id, className, content, label, entries }: MenuButton) {
  // Without the place of the pointer, a menu opens under its button.
  const open = ({ currentTarget }: Event) =>
    new Menu({ items: entries(), customClassName: 'board-menu' }).open(new Event('open'), currentTarget as Element);
  return html`<button type="button" id=${id} class=${className} aria-haspopup="menu" .ariaLabel=${label ?? null} @click=${open}>${content}</button>`;
}

export const searchField = (className: string, name: string, text: string | undefined, search: (text: string) => void) => html`
  <label class="veska-search">${icon(searchSign)}
    <input type="search" class=${className} name=${name} placeholder="Search..." aria-label="Search" autocomplete="off" .value=${text ?? ''}
      @input=${({ target }: Event) => search((target as HTMLInputElement).value)}>
  </label>`;

/** The title of a board or an item, locked until it is double-clicked. */
export function titleField(model: AnyRecord, fieldId: string, changed: () => void) {
  const field = new TextField({
    model,
    fieldId,
    name: titleKeyOf(model),
    notes: 'Double-click to edit. Enter saves.',
    doubleClickToEdit: true,
    discardChangesButton: true,
    silentChange: false,
    autoFocus: model.isNew(),
  });
  field.isEditing = model.isNew();
  return field.on('trigger:coreTextFieldChange', changed);
}

/** The entries that the menus of the list and of the board itself share. */
export function boardEntries(board: AnyRecord, vent: Emitter): MenuItem[] {
  const [label, event] = isArchived(board) ? ['Unarchive Board', 'unarchive'] : ['Archive Board', 'archive'];
  const askToDelete = async () => {
    const isSure = await confirm(`Are you sure you want to delete "${board.displayText}"?`, { title: 'Delete Board?', warning: true });
    if (isSure) vent.trigger('trigger:board:delete:clicked', board);
  };
  return [
    ...(canBeArchived(board) ? [{ label, callback: () => vent.trigger(`trigger:board:${event}:clicked`, board) }] : []),
    { label: 'Delete Board', callback: askToDelete },
  ];
}

/** The events that rise from a column to the board. */
export const rising = ['trigger:item:moved:position', 'trigger:column:moved', 'trigger:column:edit', 'trigger:column:item:add'];

/** Raises those events of the view's parts as its own. */
export function passOn(view: AnyView) {
  for (const event of rising) view.on(`childview:${event}`, (_part, ...details) => view.trigger(event, ...details));
}
