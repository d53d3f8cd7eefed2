/*
 * Renders the article views in a browser and checks what a reader sees or sets off: the byline,
 * the shared text and link, a reply that climbs through nested comments, and comment markup with a
 * script in it. The tests put a view on the page with `show`, then read its element or work it by
 * role, mouse and keyboard.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { article, reading } from '../../../gallery/examples/articles';
import { show } from '../../../gallery/testing';
import {
  ArticleViewFrontendFeedTileMainListCollectionItem as FeedItem,
  ArticleViewFrontendListTileMainArticleComments as Comments,
  ArticleViewFrontendListTileMainArticleSocial as Sharing,
} from '.';

// `author_id` decides whether the author is named, and `created` steps in for a missing
// `published_date`. The last row needs an example article without `created`, or a date would still
// appear.
test.each([
  [{}, 'by Noah Park, Mar 2nd, 2026'],
  [{ author_id: null }, 'Mar 2nd, 2026'],
  [{ published_date: null, created: '2026-02-03 10:00:00' }, 'by Noah Park, Feb 3rd, 2026'],
  [{ published_date: null }, 'by Noah Park'],
])('the byline with %o is "%s"', (changes, text) => {
  const { el } = show(() => new FeedItem({ article: { ...article, ...changes }, page: '/news', display_author: 1, display_date: '1' }));
  expect(el.querySelector('.article-byline')!.textContent).toBe(text);
  expect(el.querySelector('.article-intro')!.textContent).toMatch(/^Thirty residents carried two tonnes .* expected well\.\.\.$/);
});

test.each([
  [[], 'Check out this article', `${location.origin}/news/roof-garden`],
  [['Old https://example.org/a', 'Have a look example.org/b'], 'Have a look', 'http://example.org/b'],
  [['https://example.org/c'], '', 'https://example.org/c'],
])('with the messages %o "%s" and %s are shared', async (messages, text, url) => {
  // The stub keeps a real window from opening and records the address, whose query holds the text
  // and the link.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const _social_messages = messages.map(social_message => ({ social_network: '6', social_message }));
  show(() => new Sharing({ article: { ...article, _social_messages }, tileOptions: { display_twitter: 1 } }));
  await page.getByRole('button').click();
  expect(Object.fromEntries(new URL(open.mock.lastCall![0]!).searchParams)).toEqual({ text, url });
});

test('a reply to a reply reaches the listener of the whole tree, and is the deepest there is', async () => {
  const heard = vi.fn();
  show(reading.examples.comments).on('trigger:comment:reply:clicked', heard);
  const replies = page.getByRole('button', { name: 'Reply' });
  await expect.element(replies).toHaveLength(2);
  await replies.last().click();
  await expect.element(page.getByRole('button', { name: 'Post' }).last()).toBeDisabled();
  // The click left the focus on Reply, so the first Tab enters the textarea. Typing enables Post,
  // which lets the second Tab reach it.
  await userEvent.keyboard('{Tab}Count me in{Tab}{Enter}');
  expect(heard.mock.calls).toEqual([[expect.objectContaining({ _user: { member_name: 'Noah Park' } }), 'Count me in']]);
  // Posting hides the box of that comment again, which leaves the one for the article.
  await expect.element(page.getByRole('textbox')).toHaveLength(1);
});

test('a comment cannot run a script, and a visitor cannot answer', async () => {
  // The picture "data:," fails to load, so a surviving `onerror` would run.
  const comments = [{ comment: '<b>Hello</b><img src="data:," onerror="document.title = 1">' }];
  const { el } = show(() => new Comments({ article, comments, isSignedIn: false }));
  await expect.element(page.getByText('Hello')).toBeVisible();
  expect(el.querySelector('[onerror], button, textarea')).toBeNull();
});
