export { isPageRequest, menuPages, portalPage, problemPage, type PortalPage } from './portal';
export { servePages } from './site';
export { contentAreaMarkup, tileMarkup } from './tiles';
