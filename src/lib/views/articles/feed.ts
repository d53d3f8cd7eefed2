/*
 * Shows articles as a list of cards that link to the page for single articles. The collection
 * hands its tile options on to the items, adding one article to each, and an item reads from these
 * flags which parts to draw. The category label builds its link from the same kind of page path.
 */
import { html, nothing } from 'lit-html';
import { isOn } from '../../entity';
import { View } from '../view';
import type { Article, ArticleCategory, ArticleDisplay } from './article';
import { byline, feedTile, picture, shortIntro } from './pieces';
import './articles.css';

/** `page` is the path of the page that shows single articles. */
type FeedOptions = ArticleDisplay & { page: string };

export class ArticleViewFrontendFeedTileMainListCollection extends View<{ articles: readonly Article[]; tileOptions: FeedOptions }> {
  static override tag = 'ul';
  static override className = 'no-bullet article veska-articleview-frontend-feed-tile-main-list-collection';

  override template() {
    const { articles, tileOptions } = this.options;
    // `article` stands after the spread, so no tile option of that name can replace it.
    const item = (article: Article) => new ArticleViewFrontendFeedTileMainListCollectionItem({ ...tileOptions, article });
    return articles.map(article => this.place(article, () => item(article)));
  }
}

export class ArticleViewFrontendFeedTileMainListCollectionItem extends View<FeedOptions & { article: Article }> {
  static override tag = 'li';
  static override className = 'card article veska-articleview-frontend-feed-tile-main-list-collection-item';

  /**
   * The title needs both name and slug, as the link is built from them: "/news" and "roof-garden"
   * give "/news/roof-garden". With author and date both off, the byline is left out altogether
   * instead of leaving an empty paragraph. The intro has no flag.
   */
  override template() {
    const { article, page, display_thumbnail, display_author, display_date } = this.options;
    const { name, slug } = article;
    const shown = { withAuthor: isOn(display_author), withDate: isOn(display_date) };
    return html`
      ${isOn(display_thumbnail) ? picture(article._social_media_image, 'wide') : nothing}
      ${name && slug ? html`<a class="${feedTile}-main-list-collection-item-name" href="${page}/${slug}"><h4>${name}</h4></a>` : nothing}
      ${shown.withAuthor || shown.withDate ? byline(article, shown) : nothing}
      ${shortIntro(article, `${feedTile}-side-related-item-intro`)}`;
  }
}

export class ArticleViewFrontendFeedTileMainListCollectionItemCategory extends View<{ category: ArticleCategory; page: string }> {
  static override tag = 'dd';
  static override className = 'article-label';

  /**
   * For the page "/news" and the slug "garden" the link is "/news/garden/?et=category".
   */
  override template() {
    const { category, page } = this.options;
    return html`<a href="${page}/${category.slug}/?et=category">${category.name}</a>`;
  }
}
