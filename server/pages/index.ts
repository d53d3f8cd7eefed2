export { cellOf, gridOf, type Cell } from './cells';
export { documentOf, imageAddress, styleOf, type Markup } from './document';
export { administrationMenu, isPageRequest, menuPages, portalPage, problemPage } from './portal';
export { audiencesOf, publishedPages } from './published';
export { servePages } from './site';
export { contentAreaMarkup, childrenAmong, PlacedTiles, tileMarkup, tilePlacedAt, type Drawing } from './tiles';
