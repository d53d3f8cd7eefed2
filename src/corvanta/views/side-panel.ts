let covered: HTMLElement[] = [];

/**
 * Keeps the focus out of what a side panel hides: on a narrow or enlarged screen it lies over the whole page. Call it whenever the panel
 * has come, gone or changed its size; without a panel the page can be reached again.
 */
export function coverPage(panel?: HTMLElement | null) {
  for (const element of covered) element.inert = false;
  const isCovering = !!panel && panel.offsetWidth >= document.documentElement.clientWidth;
  covered = isCovering ? [...besides(panel)] : [];
  for (const element of covered) element.inert = true;
}

/** All of the page but the element, what is in it and what it stands in. Messages and dialogs lie above it. */
function* besides(element: HTMLElement): Generator<HTMLElement> {
  const { parentElement: parent } = element;
  if (!parent) return;
  for (const sibling of parent.children)
    if (sibling !== element && sibling instanceof HTMLElement && !sibling.inert && !sibling.matches('dialog, [popover], script'))
      yield sibling;
  if (parent !== document.body) yield* besides(parent);
}
