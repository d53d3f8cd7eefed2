import { html, nothing } from 'lit-html';
import type { Emitter } from '../../data';
import { View } from '../view';

interface BreadcrumbsOptions {
  crumbs: readonly { label: string }[];
  /** Positions, from 0. */
  current?: number;
  unavailable?: number;
  /** Where presses are told; without it the view raises them with "childview:" in front. */
  vent?: Emitter;
}

/** The way to the present place. A press on a crumb raises "trigger:breadcrumb:" followed by its position. */
export class Breadcrumbs extends View<BreadcrumbsOptions> {
  static override tag = 'ul';
  static override className = 'veska-breadcrumb breadcrumbs';

  override template() {
    const { crumbs, current, unavailable } = this.options;
    return crumbs.map(
      ({ label }, level) => html`
      <li class="${level === current ? 'current' : ''} ${level === unavailable ? 'unavailable' : ''}">
        <button type="button" class="veska-breadcrumb-link" data-level=${level} aria-current=${level === current ? 'page' : nothing}
          @click=${() => this.press(level)}>${label}</button>
      </li>`,
    );
  }

  private press(level: number) {
    const { vent } = this.options;
    if (vent) vent.trigger(`trigger:breadcrumb:${level}`);
    else this.trigger(`childview:trigger:breadcrumb:${level}`);
  }
}

export interface RouteLink {
  name: string;
  baseRoute?: string;
  subRoutes?: string | number | readonly (string | number)[];
  className?: string;
  /** A line of text between the links. */
  isSubTitle?: boolean;
}

interface LinksListOptions {
  links: readonly RouteLink[];
  /** For the links that have none of their own. */
  baseRoute?: string;
  /** The paths get no "/" in front. */
  precedeSlash?: boolean;
  /** Marks the link of the present page, unless it is false. */
  activate?: boolean;
  listClass?: string;
  itemClass?: string;
}

/** Links to pages of the portal, one under the other. */
export class LinksList extends View<LinksListOptions> {
  static override tag = 'ul';

  constructAllRoute({ baseRoute, subRoutes = [] }: RouteLink) {
    const base = (this.options.precedeSlash ? '' : '/') + (baseRoute || this.options.baseRoute || '');
    // Two slashes in front would name another host, and a colon before the first slash a scheme.
    return [base, ...[subRoutes].flat()]
      .join('/')
      .replace(/^[/\\]+/, '/')
      .replace(/^[^/]*:/, './$&');
  }

  override template() {
    const { links, activate = true, itemClass = '' } = this.options;
    return links.map(link => {
      if (link.isSubTitle) return html`<li class="veska-links-list-item subtitle ${itemClass}"><span>${link.name}</span></li>`;
      const path = this.constructAllRoute(link);
      const isActive = activate && path === location.pathname;
      return html`
        <li class="veska-links-list-item ${itemClass} ${link.className ?? ''} ${isActive ? 'active' : ''}">
          <a href=${path} aria-current=${isActive ? 'page' : nothing}>${link.name}</a>
        </li>`;
    });
  }

  override afterRender() {
    this.el.className = `veska-links-list ${this.options.listClass ?? ''}`;
  }
}
