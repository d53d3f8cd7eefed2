/*
 * Holds the parts that the article views share: picture, byline, shortened intro, dates and class
 * names. The functions take an article or one of its fields and answer with a template, or with
 * `nothing` where the content is missing, so callers need not check first.
 */
import { html, nothing } from 'lit-html';
import { formatAge } from '../../ages';
import { formatDate } from '../../dates';
import { momentOf } from '../../entity';
import { imageAddress } from '../../files';
import { addressToOpen } from '../address';
import type { Article, ArticleImage } from './article';

const introLength = 100;

/**
 * `imageAddress` reads its record through `get`, so the plain image object is wrapped in one.
 */
export function picture(image: ArticleImage | undefined, className: string) {
  if (!image?.file) return nothing;
  return html`<div class="article-picture ${className}"><img class="th" alt="" src=${imageAddress({ get: key => image[key] })}></div>`;
}

/**
 * `author_id`, not the name, tells whether there is an author. The comma appears only between two
 * present parts, as in "by Noah Park, Mar 2nd, 2026".
 */
export function byline(article: Article, { withAuthor = true, withDate = true } = {}) {
  const hasAuthor = withAuthor && !!article.author_id;
  const date = withDate && (article.published_date || article.created);
  return html`<p class="article-byline">${hasAuthor ? author(article) : nothing}${hasAuthor && date ? ', ' : ''}${date ? dayOf(date) : ''}</p>`;
}

function author({ _author_id: { member_name, google } = {} }: Article) {
  const page = addressToOpen(google);
  return html`by ${page ? html`<a href="${page}?rel=author">${member_name}</a>` : member_name}`;
}

/** The words are cut, not the markup: that would end in the middle of a tag. */
export function shortIntro({ intro }: Article, className: string) {
  if (!intro) return nothing;
  // `Array.from` splits by code points, so the cut cannot halve an emoji. A text of exactly 100
  // gets no dots.
  const letters = Array.from(new DOMParser().parseFromString(intro, 'text/html').body.textContent ?? '');
  return html`<p class="article-intro ${className}">${letters.slice(0, introLength).join('')}${letters.length > introLength ? '...' : ''}</p>`;
}

export const dayOf = (stamp: string) => formatDate(dateOf(stamp), 'MMM Do, YYYY');
export const ageOf = (stamp: string) => formatAge(dateOf(stamp));

/**
 * A stamp that `momentOf` cannot read is left to the `Date` constructor.
 */
const dateOf = (stamp: string) => momentOf(stamp) ?? new Date(stamp);

/** The classes that a site's own style sheet can hold on to. */
export const listTile = 'veska-articleview-frontend-list-tile';
export const feedTile = 'veska-articleview-frontend-feed-tile';
