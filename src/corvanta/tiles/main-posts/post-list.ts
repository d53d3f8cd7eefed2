import { html } from 'lit-html';
import { list, type Column } from '../../../lib/views';
import { truncateTimeAndBeautify } from '../../formats';
import { kindOf } from '../../posts/card';
import type { Post } from '../../records';

export const PostsCollectionView = list<Post>({ sortsAscendingOnly: true, columnClickable: true, fills: true });

/** `namesTargets`: for a list of several properties, whose posts often have the same titles. */
export const postColumns = ({ namesTargets }: { namesTargets: boolean }): Column<Post>[] => [
  { key: 'title', cell: post => (namesTargets ? html`${post.get('title')} <small>${post.text('propertys')}</small>` : post.get('title')) },
  { key: 'type', cell: kindOf },
  { key: 'created', heading: 'Date', cell: post => truncateTimeAndBeautify(post.get('modified')) },
  { heading: 'Author', cell: post => post.author },
];
