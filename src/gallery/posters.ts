/**
 * Turns SVG shapes into a data address that an image can use as its source, on a canvas of 600 by
 * 300 that the shapes' coordinates count on. The posters below are each drawn once, when the
 * module loads. Encoding is needed because a bare "#", as in the colours, would otherwise end the
 * address and begin its fragment.
 */
const drawing = (shapes: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="600" height="300">${shapes}</svg>`)}`;

/** Pictures for the examples, which need no server. */
export const posters = {
  swim: drawing(`<path fill="#ffc08a" d="M0 0h600v300H0z"/><circle cx="300" cy="170" r="90" fill="#fff0c2"/>
    <path fill="#4cb5ae" d="M0 180q75-30 150 0t150 0 150 0 150 0v120H0z"/>
    <path fill="#17707e" d="M0 240q75 30 150 0t150 0 150 0 150 0v60H0z"/>`),
  plants: drawing(`<path fill="#e4f3dc" d="M0 0h600v300H0z"/><circle cx="220" cy="140" r="70" fill="#4f9d5d"/>
    <circle cx="390" cy="160" r="50" fill="#2f7a4d"/><path fill="#d9774b" d="M170 200h100l-15 100h-70zM350 205h80l-12 95h-56z"/>`),
  trivia: drawing(`<path fill="#2b3a9e" d="M0 0h600v300H0z"/><rect x="130" y="60" width="170" height="130" rx="30" fill="#fff"/>
    <rect x="320" y="120" width="150" height="120" rx="30" fill="#ffcf33"/>`),
  floorPlan: drawing(`<path fill="#fff" d="M0 0h600v300H0z"/>
    <path fill="none" stroke="#b9b7c6" stroke-width="6" d="M70 40h460v220H70zM300 40v220M70 150h230"/>`),
};
