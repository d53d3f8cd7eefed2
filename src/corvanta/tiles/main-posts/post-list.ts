import { list } from '../../../lib/views';
import { truncateTimeAndBeautify } from '../../formats';
import type { Post } from '../../records';
import { kindOf } from '../../posts/card';

export const PostsCollectionView = list<Post>({
  columns: [
    { key: 'title' },
    { key: 'type', cell: post => kindOf(post) },
    { key: 'created', heading: 'Date', cell: post => truncateTimeAndBeautify(post.get('modified')) },
    { heading: 'Author', cell: post => post.author },
  ],
  sortsAscendingOnly: true,
  columnClickable: true,
  fills: true,
});
