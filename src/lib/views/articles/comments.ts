/*
 * Draws the comments of an article as a tree, in which a comment is a view that places the views
 * of its answers one level deeper. Text travels the other way: a reply box hands it to the `post`
 * it was given, the view around it raises an event, and each parent raises that event again up to
 * the view of the whole tree. Nothing is added to the tree here when a reply is posted; that takes
 * a `reset` with new comments.
 */
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { richText } from '../rich-text';
import { holdWork } from '../unsaved';
import { View } from '../view';
import type { Article, ArticleComment } from './article';
import { ageOf, dayOf, listTile } from './pieces';
import './articles.css';

const comments = `${listTile}-main-article-comments`;
const commentReplied = 'trigger:comment:reply:clicked';
/**
 * Depth counts from 0, so 1 lets a reader answer a comment and a reply to it. Replies at depth 2
 * are shown without a Reply button.
 */
const deepestAnswered = 1;

interface CommentsOptions {
  article: Article;
  comments: readonly ArticleComment[];
  isSignedIn: boolean;
}

/**
 * The comments of an article. It raises "trigger:article:reply:clicked" (article, text) and, for a comment at any depth,
 * "trigger:comment:reply:clicked" (comment, text); whoever saves the text shows the result with `reset`.
 */
export class ArticleViewFrontendListTileMainArticleComments extends View<CommentsOptions> {
  static override tag = 'section';
  static override className = 'article';

  /**
   * Starts as the list from the options and is replaced by `reset`; the template reads this field,
   * not the options.
   */
  private comments = this.options.comments;

  reset(given: readonly ArticleComment[]) {
    this.comments = given;
    this.redraw();
  }

  override template() {
    const { isSignedIn } = this.options;
    return html`
      <h3>Comments</h3>
      ${
        isSignedIn
          ? this.place('reply', () => this.replyBox())
          : html`
        <p>You must be logged in to leave a comment.</p>
        <p><a href="/register">Click here</a> to login or register</p>`
      }
      <ul class="no-bullet article ${comments}-item">${this.comments.map(comment => thread(this, comment, 0, isSignedIn))}</ul>`;
  }

  private replyBox() {
    const post = (text: string) => this.trigger('trigger:article:reply:clicked', this.options.article, text);
    return new ReplyBox({ name: `${comments}-reply-box`, placeholder: 'Reply to this article', post });
  }
}

interface CommentOptions {
  comment: ArticleComment;
  depth_level: number;
  isSignedIn: boolean;
}

/**
 * One comment with its answers below it. Absent `_childrens` count as an empty list, which is
 * where the nesting ends.
 */
export class ArticleViewFrontendListTileMainArticleCommentsItem extends View<CommentOptions> {
  static override tag = 'li';
  static override className = 'article article-comment veska-articleview-frontend-list-tile-main-article-comments-item-content';

  private isAnswering = false;

  override template() {
    const {
      comment: { comment, created, _user, _childrens = [] },
      depth_level,
      isSignedIn,
    } = this.options;
    return html`
      <p class="article-byline"><b>${_user?.member_name ?? 'User'}</b>${created ? ` on ${dayOf(created)} - ${ageOf(created)}` : ''}</p>
      ${richText(comment)}
      ${isSignedIn && depth_level <= deepestAnswered ? this.reply() : nothing}
      <ul class="no-bullet article">${_childrens.map(answer => thread(this, answer, depth_level + 1, isSignedIn))}</ul>`;
  }

  private reply() {
    // Closes the box before raising the event, so a listener that redraws the tree already finds
    // this comment closed.
    const post = (text: string) => {
      this.toggle();
      this.trigger(commentReplied, this.options.comment, text);
    };
    return html`
      <button type="button" class="button small quiet ${comments}-item-reply-btn" aria-expanded=${this.isAnswering} @click=${this.toggle}>
        Reply
      </button>
      <div ?hidden=${!this.isAnswering}>
        ${this.place('reply', () => new ReplyBox({ name: `${comments}-item-reply-box`, placeholder: 'Reply to this comment', post }))}
      </div>`;
  }

  private toggle() {
    this.isAnswering = !this.isAnswering;
    this.render();
  }
}

/**
 * Makes the view of one comment and ties it to its parent. A reply to a comment at depth 1 is
 * raised there, again at depth 0 and then on the whole tree, with the answered comment as argument
 * throughout, not the one that passes it on.
 */
function thread(parent: View<object>, comment: ArticleComment, depth_level: number, isSignedIn: boolean) {
  return parent.place(comment, () =>
    new ArticleViewFrontendListTileMainArticleCommentsItem({ comment, depth_level, isSignedIn }).on(
      commentReplied,
      (answered: ArticleComment, text: string) => parent.trigger(commentReplied, answered, text),
    ),
  );
}

/**
 * Knows neither article nor comment: the `post` option decides where the text goes, so both kinds
 * of reply share it.
 */
class ReplyBox extends View<{ name: string; placeholder: string; post(text: string): void }> {
  private text = '';

  /**
   * Blanks alone do not count as work worth holding.
   */
  override onShow() {
    holdWork(this.el, { isNeeded: () => !!this.text.trim() });
  }

  /**
   * `live` compares with what the textarea holds now, not with the last rendered value, so
   * clearing `text` clears the field too.
   */
  override template() {
    const { name, placeholder } = this.options;
    return html`<div class="article article-reply ${name}">
      <span class="veska-input">
        <textarea class="${name}-text" rows="2" placeholder=${placeholder} aria-label=${placeholder} .value=${live(this.text)}
          @input=${({ target }: Event) => this.write((target as HTMLTextAreaElement).value)}></textarea>
      </span>
      <button type="button" class="button ${name}-btn" ?disabled=${!this.text} @click=${this.post}>Post</button>
    </div>`;
  }

  private write(text: string) {
    this.text = text;
    this.render();
  }

  /**
   * The text has to be handed on first, because `write` empties the field it is read from.
   */
  private post() {
    this.options.post(this.text);
    this.write('');
  }
}
