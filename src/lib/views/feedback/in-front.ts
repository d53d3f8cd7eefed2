/** What stands in front of the page comes after the first screen, which shows none of it. */
export const loadDialog = () => import('./dialog');
export const loadLightbox = () => import('./lightbox');
/** Pictures and pages for the lightbox. */
export const loadSlides = () => import('./slides');
