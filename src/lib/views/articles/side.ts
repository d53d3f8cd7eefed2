/*
 * Provides the tiles beside an article or a list: a form, a search box, category links with their
 * feeds, and related articles. The form is the odd one out, since its template is just a frame
 * that the tile runner fills once it is shown and clears when the view is destroyed. The others
 * draw themselves from their options, and the search box raises an event instead of searching.
 */
import rss from '@tabler/icons/outline/rss.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import type { Id } from '../../entity';
import { safeAddress } from '../address';
import { tileRunner } from '../content';
import { icon } from '../icon';
import { View } from '../view';
import { pathOf, type Article, type ArticleCategory } from './article';
import { listTile, picture, shortIntro } from './pieces';
import './articles.css';

const side = `${listTile}-side`;

/**
 * The tile options that are passed on to the form. A setting missing from this list does not reach
 * it.
 */
const formSettings = [
  'show_border',
  'show_title',
  'submit_text',
  'thankyou',
  'thankyou_page',
  'category',
  'action',
  'label',
  'conversational_form',
];

interface SideFormOptions {
  /** The slug of the form tile, and the id of its page tile. */
  tile: string;
  tileId: Id;
  data: { model: AnyRecord };
  tileOptions: { readonly [setting: string]: unknown };
}

/**
 * `template` leaves the inner element empty, and `onShow` has the tile runner fill it. Both build
 * its id from `tileId`, so the two must change together.
 */
export class ArticleViewFrontendListTileSideForm extends View<SideFormOptions> {
  override template() {
    const { tile, tileId } = this.options;
    return html`<div data-tile-app=${tile}>
      <div class="veska-tile" data-tile-type=${tile} data-page-tile-id=${tileId}><div id="veskaTileInner${tileId}"></div></div>
    </div>`;
  }

  override onShow() {
    const {
      tileId,
      data: { model: form },
      tileOptions,
    } = this.options;
    // A setting absent from the tile options is still passed, as undefined.
    const settings = Object.fromEntries(formSettings.map(name => [name, tileOptions[name]]));
    // `form_id` carries the bare id and `_form_id` the whole record, the same pairing as
    // `author_id` and `_author_id` in an article.
    const model = { form_id: form.id, ...settings, app_default_tile: null, _form_id: form };
    tileRunner().renderContentArea(this.el, { regionId: `#veskaTileInner${tileId}`, model });
  }

  /**
   * Counterpart of `onShow`: it must name the same element that the content was rendered into.
   */
  override onDestroy() {
    tileRunner().destroyContentArea(this.el);
  }
}

/** Raises "trigger:article:search" with the text. */
export class ArticleViewFrontendListTileSideSearch extends View<{ searchString?: string }> {
  override template() {
    return html`<form class="article ${side}-search-form" role="search" @submit=${this.search}>
      <h3 class="${side}-layout-search-title">Search</h3>
      <span class="beside">
        <span class="veska-input">
          <input type="search" name="search" class="${side}-search-name" aria-label="Search" value=${this.options.searchString ?? ''}>
        </span>
        <button class="button ${side}-search-button">Search</button>
      </span>
    </form>`;
  }

  /**
   * Stops the browser from submitting the form, which would load a new page. The text is found by
   * the input's name, "search", so that name must stay; an empty input gives an empty string.
   */
  private search(event: SubmitEvent) {
    event.preventDefault();
    this.trigger('trigger:article:search', new FormData(event.target as HTMLFormElement).get('search'));
  }
}

interface CategoryLinks {
  root?: string;
  rss_url?: string;
}

export class ArticleViewFrontendListTileSideCategories extends View<CategoryLinks & { categories: readonly ArticleCategory[] }> {
  static override className = 'article';

  /**
   * The heading links to the feed of all categories and hands the same `rss_url` to the items,
   * which extend it with their slug. Without that address neither shows a feed link.
   */
  override template() {
    const { categories, root, rss_url } = this.options;
    const item = (category: ArticleCategory) => new ArticleViewFrontendListTileSideCategoriesItem({ category, root, rss_url });
    return html`
      <h3 class="article-category ${side}-layout-categories-title">${rss_url ? feedLink(rss_url, 'all categories') : nothing}Categories</h3>
      <ul class="no-bullet ${side}-layout-categories-list">${categories.map(category => this.place(category, () => item(category)))}</ul>`;
  }
}

export class ArticleViewFrontendListTileSideCategoriesItem extends View<CategoryLinks & { category: ArticleCategory }> {
  static override tag = 'li';
  static override className = 'article-category';

  /**
   * The feed address gets a slash before the slug, but `root` has to bring its own: "/news/" and
   * "garden" give "/news/garden/?et=category".
   */
  override template() {
    const {
      category: { name, slug },
      root = '',
      rss_url,
    } = this.options;
    return html`
      ${rss_url ? feedLink(`${rss_url}/${slug}`, name) : nothing}
      <a class="${side}-categories-item-link" href="${root}${slug}/?et=category">${name}</a>`;
  }
}

/**
 * The link holds nothing but an icon, so `subject` goes into the label that a screen reader
 * speaks.
 */
const feedLink = (address: string, subject: string) => html`
  <a class="round ${side}-layout-categories-rssicon-link" href=${safeAddress(address)} target="blank" aria-label="Feed of ${subject}">
    ${icon(rss)}
  </a>`;

export class ArticleViewFrontendListTileSideRelatedItem extends View<{ article: Article }> {
  static override tag = 'article';
  static override className = 'article';

  /**
   * The link comes from the article's own silo and slug, not from a page option, so related
   * articles can lead to different parts of the site.
   */
  override template() {
    const { article } = this.options;
    const { name, slug } = article;
    return html`
      ${picture(article._social_media_image, 'wide')}
      ${name && slug ? html`<a class="${side}-related-item-name" href=${pathOf(article)}><h4>${name}</h4></a>` : nothing}
      ${shortIntro(article, `${side}-related-item-intro`)}`;
  }
}
