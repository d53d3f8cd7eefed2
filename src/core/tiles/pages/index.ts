export { AppPageTile } from './app-page/definition';
export { AppSelectorTile } from './app-selector/definition';
export { CrudTile } from './crud/definition';
export { HtmlTile } from './html/definition';
