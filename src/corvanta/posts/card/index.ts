import alert from '@tabler/icons/outline/alert-triangle.svg?raw';
import notice from '@tabler/icons/outline/info-circle.svg?raw';
import ad from '@tabler/icons/outline/tag.svg?raw';
import { html, nothing } from 'lit-html';
import { isOn } from '../../../lib/entity';
import { icon, isSafeAddress, View } from '../../../lib/views';
import { toUpperFirst } from '../../formats';
import type { Post } from '../../records';
import { pictureOf } from '../../views/marks';
import './post-card.css';

const signs = { ad, alert, notice };

/** A post as residents see it. */
export class PostCard extends View<{ model: Post }> {
  static override tag = 'article';
  static override className = 'card post-card';

  override template() {
    const post = this.model;
    const type = post.get('type') ?? 'notice';
    return html`
      <header>
        <small class="kind" data-type=${type}>${icon(signs[type] ?? notice)}${toUpperFirst(type)}</small>
        <h3 class=${isOn(post.get('show_title')) ? nothing : 'only-heard'}>${post.displayText}</h3>
      </header>
      ${postContent(post)}`;
  }
}

/** All of it but its title. */
export function postContent(post: Post) {
  const [picture, link, coupon] = [pictureOf(post.related('feature_image')), post.get('hyperlink'), post.get('coupon_code')];
  return html`
    <div class="stack post-content">
      ${picture ? html`<img src=${picture} loading="lazy" alt="">` : nothing}
      <p>${post.get('details')}</p>
      ${coupon ? html`<p>Coupon code: <strong>${coupon}</strong></p>` : nothing}
      ${isSafeAddress(link) ? html`<a href=${link} target="_blank" rel="noopener">${post.get('link_title') || link}</a>` : nothing}
    </div>`;
}
