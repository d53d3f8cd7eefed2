/** Hides each picture that does not load, which the browser would draw as a broken sign, and asks for it again once online. */
export function hideMissingPictures() {
  const mark = ({ target, type }: Event) => target instanceof HTMLImageElement && target.toggleAttribute('data-missing', type === 'error');
  // Neither event bubbles.
  for (const name of ['error', 'load']) document.addEventListener(name, mark, { capture: true });
  window.addEventListener('online', () => {
    for (const picture of document.querySelectorAll<HTMLImageElement>('img[data-missing]')) picture.setAttribute('src', picture.src);
  });
}
