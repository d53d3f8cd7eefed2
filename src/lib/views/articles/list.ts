/*
 * Draws the heading of a list of articles and the cards in it. Both views link by `root`: the
 * heading to the list itself, a card to its article below that path. A card takes its flags from
 * its own options and leaves out the parts that are off or have no content.
 */
import { html, nothing } from 'lit-html';
import { isOn } from '../../entity';
import { richText } from '../rich-text';
import { View } from '../view';
import type { Article, ArticleDisplay } from './article';
import { byline, listTile, picture } from './pieces';
import './articles.css';

const header = `${listTile}-main-list-header`;
const item = `${listTile}-main-list-collection-item`;

/** `root` is the path of the page on which the tile stands. */
export class ArticleViewFrontendListTileMainListHeader extends View<{ title?: string; intro?: string; root?: string }> {
  static override tag = 'header';
  static override className = 'article';

  /**
   * Title and intro are put in as plain text here, so markup in them would show as typed. Without
   * a `root` the empty address leads to the current page.
   */
  override template() {
    const { title, intro, root = '' } = this.options;
    return html`
      ${title ? html`<a class="${header}-title" href=${root}><h1 class="${header}-title">${title}</h1></a>` : nothing}
      ${intro ? html`<p class="${header}-intro">${intro}</p>` : nothing}`;
  }
}

export class ArticleViewFrontendListTileMainListCollectionItem extends View<ArticleDisplay & { article: Article; root?: string }> {
  static override tag = 'article';
  static override className = 'article card';

  /**
   * `root` and slug are joined without a slash, so `root` has to end in one: "/news/" and
   * "roof-garden" give "/news/roof-garden". The intro is shown whole, with its markup, unlike the
   * shortened one of the feed.
   */
  override template() {
    const { article, root = '', display_thumbnail, display_details, display_intro, display_comments } = this.options;
    const { name, slug, intro } = article;
    return html`
      <div class="article-top">
        ${isOn(display_thumbnail) ? picture(article._thumbnail_image, `${item}-thumbnail`) : nothing}
        <div class="${item}-details">
          ${name && slug ? html`<a class="${item}-name" href="${root}${slug}"><h3>${name}</h3></a>` : nothing}
          ${isOn(display_details) ? byline(article) : nothing}
        </div>
      </div>
      ${isOn(display_intro) && intro ? html`<div class="${item}-intro">${richText(intro)}</div>` : nothing}
      <div class="article-foot ${item}-additional">
        <dl class="${item}-categories"></dl>
        ${isOn(display_comments) ? html`<p class="article-label ${item}-comments">${commentCount(article)}</p>` : nothing}
      </div>`;
  }
}

/**
 * Comments that were not loaded give no text, while an empty list gives "0 Comments" and a single
 * one "1 Comment".
 */
const commentCount = ({ _comments }: Article) => (_comments ? `${_comments.length} Comment${_comments.length === 1 ? '' : 's'}` : nothing);
