/*
 * Draws a menu's links as nested lists that can be sorted. linkList makes one list with a LinkItem
 * for each link, and each item calls linkList again for its children. A link without children
 * still gets an empty list, which gives a dragged link somewhere to land. Drops and arrow keys go
 * to the editing and the step function that all levels share through the tree, while the buttons
 * raise events on its bus.
 */
import grip from '@tabler/icons/outline/grip-vertical.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import type { Emitter } from '../../../../lib/data';
import { isOn } from '../../../../lib/entity';
import { icon, reportFailure, RowView, SortableCompositeView } from '../../../../lib/views';
import { linksUnder, type Link, type Supermenu } from '../../../menus/link-tree';
import type { MenuEditing } from './editing';
import { events } from './events';

interface Tree {
  vent: Emitter;
  editing: MenuEditing;
  /** An arrow key was pressed on a link's grip. */
  step(link: Link, key: string): void;
}

/** The links under a menu or under a link, which can be dragged into any other list of the tree. */
export function linkList(holder: Supermenu | Link, tree: Tree): SortableCompositeView<Link> {
  // All lists of one menu share a group name made from its cid, which lets a link pass from one
  // level to another.
  const list = new SortableCompositeView<Link>({
    tagName: 'ul',
    className: 'veska-supermenubuilder-child_links',
    placeholderClass: 'veska-supermenubuilder-child_links-placeholder',
    collection: linksUnder(holder),
    childView: model => new LinkItem({ model, tree }),
    connectWith: `links of ${tree.editing.menu.cid}`,
    nests: true,
  });
  // renumber() looks up the link's new holder in the lists, so it can run only after the drop has
  // changed them.
  return list.on('sortStop', (link: Link) => tree.editing.renumber(link).catch(reportFailure));
}

class LinkItem extends RowView<{ model: Link; tree: Tree }> {
  static override tag = 'li';

  override template() {
    const { model, tree } = this.options;
    const command = (label: string, sign: string, event: string) => html`
      <button type="button" class="round" title=${label} aria-label=${label}
        @click=${() => tree.vent.trigger(event, tree.editing.menu, model)}>${icon(sign)}</button>`;
    return html`
      <div class="menu-builder-link">
        <button type="button" class="round" data-handle title="Move" aria-label="Move" aria-describedby="howToMoveLinks"
          @keydown=${this.passArrow}>${icon(grip)}</button>
        <span><b>${model.displayText}</b> <small>${model.text('url')}</small></span>
        ${isOn(model.get('is_active')) ? nothing : html`<em>Hidden</em>`}
        ${command('Edit', pencil, events.showEditLink)}${command('Delete', trash, events.deleteLink)}
      </div>
      ${this.place(linksUnder(model), () => linkList(model, tree))}`;
  }

  private passArrow(event: KeyboardEvent) {
    // With Alt or Meta the key is left to the browser, where Alt and the left arrow may go back a
    // page.
    if (!event.key.startsWith('Arrow') || event.altKey || event.metaKey) return;
    // Otherwise the arrow key would scroll the page as well.
    event.preventDefault();
    this.options.tree.step(this.model, event.key);
  }
}
