/*
 * Shows the relations of one record as tabs over pages that scroll sideways, each related record
 * drawn as its name or as a link to its details. Pressing a tab only scrolls the pages. The scroll
 * handler then works out which page is in front, stores it in `position` and redraws, so a press
 * and a swipe take the same path.
 */
import chevron from '@tabler/icons/outline/chevron-right.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { AnyList, vent, type AnyRecord } from '../../data';
import { CollectionView } from '../collection-view';
import { icon } from '../icon';
import { emptyState, EmptyView } from '../feedback/states';
import { revealActiveTab, tabStrip } from '../tabs/tab-strip';
import { View } from '../view';

/** A related record by its name; with `link`, the way to its details. */
export class AssociationsCollectionItemView extends View<{ model: AnyRecord; link?: boolean }> {
  static override className = 'veska-association';

  override template() {
    const name = html`<span>${this.model.displayText}</span>`;
    if (!this.options.link) return name;
    return html`
      <a class="veska-entity-associations-collection-item" href=${(config.isApp ? '#' : '/') + this.route()} @click=${this.onClick}>
        ${name}${icon(chevron)}
      </a>`;
  }

  /**
   * For feature `Core`, entity `User` and id 7 this gives "core_user/details/7", and in the app
   * "core_user_tile/details/7". The link and the press handler both use it, so they cannot part
   * ways.
   */
  private route() {
    const {
      entity: { featureName, entityName },
      id,
    } = this.model;
    return `${`${featureName}_${entityName}`.toLowerCase()}${config.isApp ? '_tile' : ''}/details/${id}`;
  }

  /**
   * Outside the app the browser follows the link itself. In the app the route goes out as an event
   * instead.
   */
  private onClick(event: Event) {
    if (!config.isApp) return;
    event.preventDefault();
    vent.trigger('trigger:menu:gotoRoute', this.route());
  }
}

export class AssociationsCollectionView extends CollectionView<AnyRecord> {
  static override className = 'card rows';

  constructor({ collection, link }: { collection: AnyList; link?: boolean }) {
    super({ collection, childView: model => new AssociationsCollectionItemView({ model, link }), emptyView: () => new EmptyView({}) });
  }
}

interface AssociationsOptions {
  model: AnyRecord;
  /** By the key of the relation, in the order of the tabs. Whether it is one record or many, the relation says. */
  associations: { [key: string]: { name: string; link?: boolean } };
}

/** The related records of one record: a tab a relation, and pages that are swiped. */
export class AssociationsLayout extends View<AssociationsOptions> {
  static override className = 'veska-tab-set';

  /**
   * Index of the page in front, counted in the order of the keys of `associations`.
   */
  private position = 0;

  override template() {
    const { associations } = this.options;
    const keys = Object.keys(associations);
    const label = (key: string) => associations[key]!.name;
    return html`
      ${tabStrip({ tabs: keys, active: keys[this.position], label, choose: key => this.turnTo(keys.indexOf(key)) })}
      <div class="tabs-content" @scroll=${this.followSwipe}>${keys.map(
        (key, position) => html`
        <div role="tabpanel" aria-label=${label(key)} ?inert=${position !== this.position}>${this.page(key)}</div>`,
      )}
      </div>`;
  }

  /**
   * A list draws its own notice when it is empty. `emptyState` is for a relation to many that
   * yields no list at all, and a missing single record leaves the page blank.
   */
  private page(key: string) {
    const { link } = this.options.associations[key]!;
    const related = this.model.related(key);
    if (related instanceof AnyList) return this.place(related, () => new AssociationsCollectionView({ collection: related, link }));
    if (!related) return this.model.entity.fields[key]?.kind === 'many' ? emptyState() : nothing;
    // Two relations may lead to the same record, and a view stands in one place only.
    const item = this.place(key + related.cid, () => new AssociationsCollectionItemView({ model: related, link }));
    return html`<div class="card rows">${item}</div>`;
  }

  /**
   * Leaves `position` alone, as `followSwipe` sets it on the way. With pages 320 pixels wide,
   * position 2 scrolls to 640.
   */
  private turnTo(position: number) {
    const pages = this.el.querySelector('.tabs-content')!;
    pages.scrollTo({ left: position * pages.clientWidth });
  }

  private followSwipe(event: Event) {
    const { scrollLeft, clientWidth } = event.currentTarget as HTMLElement;
    // The nearer page wins: at a width of 320, a scroll of 150 is still page 0, and 170 is page 1.
    const position = Math.round(scrollLeft / clientWidth);
    // Scroll events come in quick succession, and only a change of page is worth drawing.
    if (position === this.position) return;
    this.position = position;
    this.render();
    // Comes after the drawing, which is what marks the new tab as active.
    revealActiveTab(this.el);
  }
}
