/*
 * Draws the top of an article's own page: a wide picture, a Back button, and the title with
 * thumbnail and byline as far as the flags ask for them. Without an article, a notice stands where
 * the details would be, and Back still works.
 */
import { html, nothing } from 'lit-html';
import { isOn } from '../../entity';
import { View } from '../view';
import type { Article, ArticleDisplay } from './article';
import { byline, listTile, picture } from './pieces';
import './articles.css';

const header = `${listTile}-main-article-header`;

export class ArticleViewFrontendListTileMainArticleHeader extends View<{ article?: Article; tileOptions?: ArticleDisplay }> {
  static override tag = 'header';
  static override className = 'article';

  /**
   * Both options may be absent. Missing flags become an empty object, and a missing article yields
   * no picture.
   */
  override template() {
    const { article, tileOptions = {} } = this.options;
    return html`
      ${isOn(tileOptions.display_social_media_image) ? picture(article?._social_media_image, `wide ${header}-social-media-image`) : nothing}
      <div class="article-top ${header}-wrap">
        <button type="button" class="button secondary ${header}-back" @click=${() => history.back()}>Back</button>
        ${article ? details(article, tileOptions) : html`<p>Article does not exist in the system, or you do not have permission to view it</p>`}
      </div>`;
  }
}

/**
 * Called only once there is an article. The byline gets no choice of parts here, so it shows
 * author and date where known.
 */
const details = (article: Article, { display_thumbnail, display_details }: ArticleDisplay) => html`
  ${isOn(display_thumbnail) ? picture(article._thumbnail_image, `${header}-thumbnail`) : nothing}
  <div class="${header}-details">
    ${article.name ? html`<h1>${article.name}</h1>` : nothing}
    ${isOn(display_details) ? byline(article) : nothing}
  </div>`;
