import type { Id } from '../../entity';

/** An article as the server answers it, with its expands. Any field may be absent. */
export interface Article {
  id?: Id;
  name?: string;
  slug?: string;
  /** Markup. */
  intro?: string;
  author_id?: Id | null;
  _author_id?: { member_name?: string; google?: string | null };
  published_date?: string | null;
  created?: string | null;
  _thumbnail_image?: ArticleImage;
  _social_media_image?: ArticleImage;
  _comments?: readonly unknown[];
  _silo_id?: { slug?: string };
  _social_messages?: readonly { social_network: number | string; social_message: string }[];
}

export interface ArticleImage {
  file?: string | null;
  plugin_id?: Id | null;
}
export interface ArticleCategory {
  name: string;
  slug: string;
}

export interface ArticleComment {
  id?: Id;
  /** Markup. */
  comment: string;
  created?: string;
  _user?: { member_name?: string };
  _childrens?: readonly ArticleComment[];
}

type Shown =
  | 'thumbnail'
  | 'details'
  | 'intro'
  | 'comments'
  | 'social_media_image'
  | 'author'
  | 'date'
  | 'facebook'
  | 'twitter'
  | 'google'
  | 'linkedin'
  | 'pinterest';

/** The flags with which a tile says what it shows. */
export type ArticleDisplay = { readonly [Name in Shown as `display_${Name}`]?: boolean | number | string | null };

export const pathOf = (article: Article) => `/${article._silo_id?.slug ?? ''}/${article.slug ?? ''}`;
