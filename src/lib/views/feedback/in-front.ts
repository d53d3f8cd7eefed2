import { withSpinner } from './spinner';

/** What stands in front of the page comes after the first screen, which shows none of it. Whoever presses sooner sees that it is on its way. */
export const loadDialog = () => withSpinner(import('./dialog'));
export const loadLightbox = () => withSpinner(import('./lightbox'));
/** Pictures and pages for the lightbox. */
export const loadSlides = () => withSpinner(import('./slides'));
