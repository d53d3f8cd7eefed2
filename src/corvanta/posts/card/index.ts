import alert from '@tabler/icons/outline/alert-triangle.svg?raw';
import notice from '@tabler/icons/outline/info-circle.svg?raw';
import ad from '@tabler/icons/outline/tag.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { formatDate } from '../../../lib/dates';
import { isOn } from '../../../lib/entity';
import { gotoPage } from '../../../lib/shell';
import { upperCaseFirst } from '../../../lib/text';
import { addressToOpen, icon, View } from '../../../lib/views';
import type { Event, Post } from '../../records';
import { shared } from '../../state';
import { pictureOf } from '../../views/marks';
import './post-card.css';

const signs = new Map(Object.entries({ ad, alert, notice }));

export const signOfType = (type: string) => signs.get(type);

/** A post as residents see it. `event` is the one that it concerns, where the post does not hold it. */
export class PostCard extends View<{ model: Post; event?: Event }> {
  static override tag = 'article';
  static override className = 'card post-card';

  override template() {
    const post = this.model;
    const title = post.get('title'); // The preview of a new post has none yet.
    return html`
      <header>
        <small>${kindOf(post)} ${post.isPublished ? formatDate(post.dateOut) : nothing}</small>
        ${title ? html`<h2 class=${isOn(post.get('show_title')) ? nothing : 'only-heard'}>${title}</h2>` : nothing}
      </header>
      ${postContent(post)}${goToEvent(post, this.options.event)}`;
  }
}

/** The type of a post in colour, sign and word. */
export function kindOf(post: Post) {
  const type = post.get('type') ?? 'notice';
  return html`<span class="kind" data-type=${type}>${icon(signOfType(type) ?? notice)}${upperCaseFirst(type)}</span>`;
}

/** All of a post but its title. A coupon or a link that is left over from another type is not shown. */
export function postContent(post: Post) {
  const [type, image] = [post.get('type'), post.related('feature_image')];
  const picture = !isOn(post.get('delete_image')) && pictureOf(image);
  const coupon = type === 'ad' && post.get('coupon_code');
  const link = type === 'alert' ? undefined : addressToOpen(post.get('hyperlink'));
  return html`
    <div class="stack post-content">
      ${picture ? html`<img src=${picture} loading="lazy" alt="">` : nothing}
      <p>${post.get('details')}</p>
      ${coupon ? html`<p>Coupon code: <strong translate="no">${coupon}</strong></p>` : nothing}
      ${link ? html`<a href=${link} target="_blank" rel="noopener">${post.get('link_title') || link}</a>` : nothing}
    </div>`;
}

/** It leads residents to their board; staff find the calendar beside the post, which may not be saved yet. */
function goToEvent(post: Post, given?: Event) {
  const event = post.related('event_id') ?? given;
  if (!Number(post.get('event_id')) || !isOn(event?.get('is_published'))) return nothing;
  if (config.isApp || shared.resident) {
    const openEvent = () => gotoPage(`corvanta_student_stream_tile/${event!.id}`);
    return html`<button type="button" class="button secondary" @click=${openEvent}>Go To Event</button>`;
  }
  return html`<a class="button secondary" href="/events/corporate" target="_blank">Go To Event</a>`;
}
