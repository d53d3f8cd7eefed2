export { isPageRequest, menuPages, portalPage, problemPage, type PortalPage } from './portal';
export { publishedPages } from './published';
export { servePages } from './site';
export { contentAreaMarkup, tileMarkup } from './tiles';
