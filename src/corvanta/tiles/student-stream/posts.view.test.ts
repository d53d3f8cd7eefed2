/*
 * Checks when a look at the market place clears the notices. The request for posts is held back
 * until the stream has been left or not, and is then answered with one post.
 */
import { expect, test } from 'vitest';
import { show } from '../../../gallery/testing';
import { openLine } from '../../../lib/data/testing/line';
import { initialiseGlobals } from '../../state';
import { displayPostsStream } from './posts';

test.each([
  ['counts as seen once the posts stand', false, 0],
  ['is still unseen when the screen was left before they came', true, 1],
] as const)('a notice %s', async (_, isLeft, unseen) => {
  const line = openLine();
  const { noticeNotifications, currentPosts } = initialiseGlobals();
  noticeNotifications.add({ type: 'Post', subType: 'ad', id: '1', title: '', content: '', timestamp: new Date() });
  const stream = displayPostsStream({});
  show(() => stream);
  const posts = await line.call(0);
  if (isLeft) stream.destroy();
  posts.answer([{ id: 1 }]);
  await expect.poll(() => currentPosts.length).toBe(1);
  // The posts may stand before showNews has run on past its await. One more timer turn lets it
  // reset the notices before they are counted.
  await new Promise(done => setTimeout(done));
  expect(noticeNotifications.length).toBe(unseen);
});
