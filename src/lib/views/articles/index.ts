export type { Article, ArticleComment } from './article';
export * from './comments';
export * from './feed';
export * from './header';
export * from './list';
export * from './sharing';
export * from './side';
