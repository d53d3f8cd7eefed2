/*
 * Turns a menu record and its tree of links into nested lists. The template asks list for the
 * active links of the menu, and list hands each link that has active links under it to children,
 * which calls list again, so the recursion ends where nothing active is left. A collapsed menu and
 * the top level of a horizontal one open their lists as popovers, placed by their holder just
 * before they show; other lists stand in place. Links may also name an event on the shared bus
 * that changes their text and draws the menu anew.
 */
import chevron from '@tabler/icons/outline/chevron-down.svg?raw';
import bars from '@tabler/icons/outline/menu-2.svg?raw';
import { html, nothing } from 'lit-html';
import { vent, type Emitter, type RecordOf } from '../../../../lib/data';
import { isOn } from '../../../../lib/entity';
import { imageAddress } from '../../../../lib/files';
import { decodePart } from '../../../../lib/text';
import { addressToOpen, icon, View } from '../../../../lib/views';
import { DocumentAbstractContentArea } from '../../../../lib/views/content';
import { inOrder, linksUnder, linksWithin, type Link, type Supermenu } from '../../../menus/link-tree';

type Plugin = RecordOf<'Core.Plugin'>;

/** The active links of a menu, between the texts and the plugins' content of its header and footer. The texts fold with the links. */
export class SupermenuView extends View<{ model: Supermenu; header?: Plugin; footer?: Plugin }> {
  /**
   * Holds the link records themselves, not their ids. The nested list is in the markup whether its
   * link is in here or not; only aria-expanded differs.
   */
  private readonly unfolded = new Set<Link>();

  override onShow() {
    for (const link of linksWithin(this.model)) {
      // Both are needed: a changeable link without an event name, or a name on a link that isn't
      // changeable, gets no listener.
      const event = isOn(link.get('changeable')) && link.get('change_view_event');
      if (event) this.listenTo(vent as Emitter, event, (text: unknown) => this.change(link, text));
    }
  }

  override template() {
    const { model, header, footer } = this.options;
    // Anything but "Vertical" counts as horizontal, an empty value included.
    const isHorizontal = model.get('menu_type') !== 'Vertical';
    const list = html`${textOf(model.get('header_plugin'))}${this.list(model, isHorizontal)}${textOf(model.get('footer_plugin'))}`;
    return html`
      ${this.content(header)}
      <nav class="supermenu ${isHorizontal ? 'horizontal' : 'vertical'}" aria-label="Menu">
        ${Number(model.get('collapse')) ? dropDown(model, html`${icon(bars)}<span>Menu</span>`, list) : list}
      </nav>
      ${this.content(footer)}`;
  }

  private content(model?: Plugin) {
    return model ? this.place(model, () => new DocumentAbstractContentArea({ model })) : nothing;
  }

  /**
   * Only the call from the template can pass dropsDown as true. Deeper calls leave it out, so the
   * lists below the first drop-down stand in place inside it instead of opening popovers of their
   * own.
   */
  private list(holder: Supermenu | Link, dropsDown = false): unknown {
    return html`<ul>${activeUnder(holder).map(
      link => html`
      <li class="${isOn(link.get('sub_menu')) ? 'sub-menu' : ''} ${link.text('css_class')}">
        ${anchorOf(link)}${activeUnder(link).length ? this.children(link, dropsDown) : nothing}
      </li>`,
    )}</ul>`;
  }

  private children(link: Link, dropsDown: boolean) {
    const sign = html`${icon(chevron)}<span class="only-heard">More under ${link.text('text')}</span>`;
    if (dropsDown) return dropDown(link, sign, this.list(link));
    return html`${isOn(link.get('collapse_child')) ? this.foldButton(link, sign) : nothing}${this.list(link)}`;
  }

  private foldButton(link: Link, label: unknown) {
    const toggle = () => {
      // Deleting tells whether the link was there, so the first click adds it and the second takes
      // it out.
      if (!this.unfolded.delete(link)) this.unfolded.add(link);
      this.render();
    };
    return html`<button type="button" aria-expanded=${this.unfolded.has(link)} @click=${toggle}>${label}</button>`;
  }

  /** A changeable link shows the text that comes with its event. */
  private change(link: Link, text: unknown) {
    // An event that brings something other than a string leaves the text as it was, but the menu
    // is still drawn again.
    if (typeof text === 'string') link.set({ text });
    this.redraw();
  }
}

const textOf = (text: string | null) => (text ? html`<p>${text}</p>` : nothing);

const activeUnder = (holder: Supermenu | Link) => inOrder(linksUnder(holder)).filter(link => isOn(link.get('is_active')));

function anchorOf(link: Link) {
  const url = link.text('url').trim();
  const picture = link.related('icon');
  // "events" and "price-list.pdf" are places of this site, whatever page the menu stands on.
  const isPlace = /^[^/#?]/.test(url) && !/[:@]|^www\./i.test(url);
  const address = isPlace ? `/${url}` : addressToOpen(url);
  // Without an address the anchor gets no href at all. Both sides are decoded before they are
  // compared, so an encoded and a plain spelling of the same path match.
  return html`<a href=${address ?? nothing} aria-current=${decodePart(address ?? '') === decodePart(location.pathname) ? 'page' : nothing}
    >${picture?.id ? html`<img src=${imageAddress(picture)} alt="">` : nothing}${link.text('text')}</a>`;
}

/** The list lies above the page, since the bar around the menu would cut it off. In the lower half of the window it opens upwards. */
const dropDown = ({ cid }: Supermenu | Link, label: unknown, list: unknown) => html`
  <button type="button" popovertarget="supermenu${cid}">${label}</button>
  <div id="supermenu${cid}" popover @beforetoggle=${placeByHolder}>${list}</div>`;

/**
 * The holder is measured, not the list, which has no box yet before it opens. In a window 800px
 * high, a holder from 700 to 740 lies low, so --from is 100px, counted from the foot of the
 * window; one that ends at 40 gives 40px, counted from the top.
 */
function placeByHolder({ target }: Event) {
  const list = target as HTMLElement;
  const { left, top, bottom } = list.parentElement!.getBoundingClientRect();
  const isLow = bottom > innerHeight / 2;
  list.classList.toggle('above', isLow);
  list.style.setProperty('--left', `${left}px`);
  list.style.setProperty('--from', `${isLow ? innerHeight - top : bottom}px`);
}
