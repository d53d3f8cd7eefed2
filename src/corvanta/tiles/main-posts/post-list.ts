import { html } from 'lit-html';
import { list, type Column } from '../../../lib/views';
import { truncateTimeAndBeautify } from '../../formats';
import { kindOf } from '../../posts/card';
import type { Post } from '../../records';

export const PostsCollectionView = list<Post>({ sortsAscendingOnly: true, columnClickable: true, fills: true });

/** `namesTargets`: for a list of several properties, whose posts often have the same titles. */
export const postColumns = ({ namesTargets }: { namesTargets: boolean }): Column<Post>[] => [
  { key: 'title', cell: post => titleCell(post, namesTargets ? post.text('propertys') : '') },
  { key: 'type', cell: kindOf },
  { key: 'created', heading: 'Date', className: 'date', cell: post => truncateTimeAndBeautify(post.get('modified')) },
  { heading: 'Author', className: 'author', cell: post => post.author },
];

/** On a phone the author has no column: there the sheet writes the name under the title. */
const titleCell = (post: Post, targets: string) =>
  html`${post.get('title')} <small data-author=${(targets && ' · ') + post.author}>${targets}</small>`;
