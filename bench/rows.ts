/**
 * Notes, inside the page, when a list was asked for, answered and painted after a press or a page
 * load. Callers run watchRows first, then cause the change, then await window.nextRows.
 */
export const rowsOnScreen = '.veska-super-list-list-row';

export interface Moments {
  /**
   * Stays 0 when neither a click nor a key came before the new rows.
   */
  pressed: number;
  asked: number;
  answered: number;
  painted: number;
}
declare global {
  interface Window {
    nextRows: Promise<Moments>;
  }
}

/** Runs in the page. It notes when the rows are others than now, and when the frame that shows them is done. */
export function watchRows([path, selector]: string[]) {
  // The ids in their order, so a mere change of sorting counts as other rows.
  const shown = () => [...document.querySelectorAll<HTMLElement>(selector!)].map(row => row.dataset.modelId).join();
  const before = shown();
  let pressed = 0;
  for (const name of ['click', 'keydown'])
    addEventListener(
      name,
      event => {
        pressed = event.timeStamp;
      },
      { capture: true, once: true },
    );
  window.nextRows = new Promise(done => {
    const observer = new MutationObserver(() => {
      // A list that is empty for a moment is not the result yet.
      if (!shown() || shown() === before) return;
      observer.disconnect();
      // A frame's callback runs before the frame is painted; the timeout set in it runs after
      // that.
      requestAnimationFrame(() =>
        setTimeout(() => {
          const request = performance
            .getEntriesByType('resource')
            .findLast(({ name }) => name.includes(`${path}?`)) as PerformanceResourceTiming;
          done({ pressed, asked: request.startTime, answered: request.responseEnd, painted: performance.now() });
        }),
      );
    });
    observer.observe(document, { childList: true, subtree: true });
  });
}
