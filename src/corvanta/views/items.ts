import { html, nothing } from 'lit-html';
import { AnyRecord, type AnyList, type RecordOf } from '../../lib/data';
import { compareIds, isEmpty } from '../../lib/entity';
import { View } from '../../lib/views';
import { toUpperFirst, truncateTimeAndBeautify } from '../formats';
import { addressOf, userTypeOf } from '../navigation';
import type { Post } from '../records';
import { shared } from '../state';

/** One field of a record, as a paragraph. */
export class SimpleTextView extends View<{ model: AnyRecord; attrName: string }> {
  constructor(options: { model: AnyRecord; attrName: string }) {
    if (!(options.model instanceof AnyRecord)) throw new Error('SimpleTextView requires a record as its model option');
    if (!options.attrName) throw new Error('SimpleTextView requires attrName option');
    super(options);
  }

  override template() {
    return html`<p>${this.model.get(this.options.attrName)}</p>`;
  }
}

/** A link to a property's events. Residents have no such page. */
export class PropertyItemView extends View<{ model: RecordOf<'Corvanta.Property'> }> {
  static override tag = 'li';

  override template() {
    if (!userTypeOf(shared.currentUser)) return nothing;
    const isActive = compareIds(this.model.id, shared.currentProperty.id);
    return html`<a href=${addressOf('events', this.model)} class=${isActive ? 'active' : nothing}>${this.model.get('name')}</a>`;
  }
}

/** Links that stand for no portfolio and no property. Each record has a `name` and an `href`, and may have a `className`. */
export class ItemLinkListView extends View<{ collection: AnyList }> {
  static override tag = 'ul';

  override template() {
    const isActive = !shared.currentPortfolio.id && !shared.currentProperty.id;
    return this.collection.models.map(
      ({ attributes: { name, href, className } }) => html`
      <li class=${className ?? nothing}><a href="/${href}" class=${isActive ? 'active' : nothing}>${name}</a></li>`,
    );
  }
}

const authors = ['property_manager_id', 'corporate_manager_id', 'team_member_id'] as const;

/** A post in one line. The first author that it names counts, also where nobody is behind the id. */
export class PostsItemView extends View<{ model: Post }> {
  static override tag = 'li';

  override template() {
    const post = this.model;
    const author = authors.find(key => !isEmpty(post.get(key)));
    const name = author && (post.related(author) as AnyRecord | null)?.text('member_name');
    return html`
      <span class="veska-corvanta-posts-title">${post.get('title')}</span>
      <span class="veska-corvanta-posts-type">${toUpperFirst(post.get('type') ?? '')}</span>
      <span class="veska-corvanta-posts-date">${truncateTimeAndBeautify(post.get('modified'))}</span>
      ${name ? html`<span class="veska-corvanta-posts-author">${name}</span>` : nothing}`;
  }
}
