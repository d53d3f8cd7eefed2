/*
 * Shows the article views with one sample article, one thread of comments and one set of display
 * options. These constants are shared by the examples instead of being made anew for each, so a
 * changed value shows in several cards at once. Single states differ in what is handed over, such
 * as a header without an article or comments for a reader who is signed out.
 */
import {
  ArticleViewFrontendFeedTileMainListCollection as Feed,
  ArticleViewFrontendListTileMainArticleComments as Comments,
  ArticleViewFrontendListTileMainArticleHeader as ArticleHeader,
  ArticleViewFrontendListTileMainArticleSocial as Sharing,
  ArticleViewFrontendListTileMainListCollectionItem as ListItem,
  ArticleViewFrontendListTileMainListHeader as ListHeader,
  ArticleViewFrontendListTileSideCategories as Categories,
  ArticleViewFrontendListTileSideRelatedItem as Related,
  ArticleViewFrontendListTileSideSearch as Search,
  type Article,
  type ArticleComment,
} from '../../lib/views/articles';
import { DocumentSubmissionCommand } from '../../lib/views/content';
import { group } from '../example';

/**
 * Related records are embedded under an underscore: `author_id` is the number, `_author_id` the
 * author's data. The three empty comments carry nothing but their count. `published_date` puts the
 * year last, while the comments' `created` puts it first.
 */
export const article: Article = {
  name: 'A garden on the roof',
  slug: 'roof-garden',
  intro:
    '<p>Thirty residents carried <b>two tonnes of soil</b> up nine floors, ' +
    'and the first tomatoes are expected well before the exams begin.</p>',
  author_id: 4,
  _author_id: { member_name: 'Noah Park' },
  published_date: '02-03-2026 09:00:00',
  _comments: [{}, {}, {}],
  _silo_id: { slug: 'news' },
};

/**
 * Three levels deep, to show replies to replies. The innermost comment has no `_user`, so the view
 * also meets one without an author.
 */
const comments: ArticleComment[] = [
  {
    comment: 'Who waters it in the holidays?',
    created: '2026-03-02 11:20:00',
    _user: { member_name: 'Mia Reed' },
    _childrens: [
      {
        comment: 'There is a list at the <b>front desk</b>.',
        created: '2026-03-02 12:05:00',
        _user: { member_name: 'Noah Park' },
        _childrens: [{ comment: 'Thank you!', created: '2026-03-03 08:00:00' }],
      },
    ],
  },
];

/**
 * Every display option is on, so no part of a view is hidden by its settings.
 */
const everything = {
  display_details: 1,
  display_intro: 1,
  display_comments: 1,
  display_author: 1,
  display_date: 1,
  display_facebook: 1,
  display_twitter: 1,
  display_google: 1,
  display_linkedin: 1,
  display_pinterest: 1,
};

export const lists = group({
  title: 'Lists of articles',
  examples: {
    header: () => new ListHeader({ title: 'News', intro: 'What goes on in the house.' }),
    // The list item takes the display options at its top level; the feed and the article header
    // take them inside `tileOptions`.
    entry: () => new ListItem({ article, ...everything }),
    feed: () => new Feed({ articles: [article], tileOptions: { ...everything, page: '/news' } }),
  },
});

export const sides = group({
  title: 'Beside the list',
  examples: {
    search: () => new Search({ searchString: 'garden' }),
    categories: () =>
      new Categories({
        rss_url: '/rss',
        categories: [
          { name: 'House', slug: 'house' },
          { name: 'Sport', slug: 'sport' },
        ],
      }),
    related: () => new Related({ article }),
  },
});

export const reading = group({
  title: 'One article',
  examples: {
    header: () => new ArticleHeader({ article, tileOptions: everything }),
    missing: () => new ArticleHeader({}),
    sharing: () => new Sharing({ article, tileOptions: everything }),
    comments: () => new Comments({ article, comments, isSignedIn: true }),
    'signed out': () => new Comments({ article, comments, isSignedIn: false }),
  },
});

export const slides = group({
  title: 'Under a slide',
  note: 'DocumentSubmissionCommand',
  examples: {
    'on the way': () => new DocumentSubmissionCommand({ displayCancel: true, displayPrevious: true, displayNext: true }),
    // The final step offers no Next but a finish button, here named "Send".
    last: () => new DocumentSubmissionCommand({ displayPrevious: true, displayFinish: true, customFinishName: 'Send' }),
  },
});
