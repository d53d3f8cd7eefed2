import { isOn } from '../../../lib/entity';
import type { Post } from '../../records';
import type { ComposerOptions } from '../../posts/composer';

export interface PostList {
  name: string;
  route: string;
  admits(post: Post): boolean;
  emptyText: string;
  /** How the composer opens a post of this list. */
  mode: Pick<ComposerOptions, 'isPublished' | 'isPreviewOnly'>;
  /** It starts in the order of the last change, with its first post open. */
  showsNewest?: boolean;
  /** What a post that is added here starts with. Without it, the list has no "Add". */
  addsWith?: { is_library: 0 | 1 };
}

const is = (post: Post, flag: 'is_library' | 'is_published' | 'is_scheduled') => isOn(post.get(flag));

export const drafts: PostList = {
  name: 'Drafts',
  route: 'drafts',
  admits: post => !is(post, 'is_library') && !is(post, 'is_published') && !is(post, 'is_scheduled'),
  emptyText: 'There are no drafts. Press “Add” to write a post.',
  mode: {},
  addsWith: { is_library: 0 },
};

const scheduled: PostList = {
  name: 'Scheduled',
  route: 'scheduled',
  admits: post => !is(post, 'is_library') && is(post, 'is_scheduled'),
  emptyText: 'No post is scheduled.',
  mode: { isPreviewOnly: true },
  showsNewest: true,
};

export const published: PostList = {
  name: 'Published',
  route: 'published',
  admits: post => !is(post, 'is_library') && post.isPublished,
  emptyText: 'No post has been published yet.',
  mode: { isPublished: true, isPreviewOnly: true },
  showsNewest: true,
};

const library: PostList = {
  name: 'Library',
  route: 'library',
  admits: post => is(post, 'is_library'),
  emptyText: 'The library is empty. Its posts are templates that every property can copy.',
  mode: {},
  addsWith: { is_library: 1 },
};

export const postLists = [drafts, scheduled, published, library];
