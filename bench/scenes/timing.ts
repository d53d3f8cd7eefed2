/** How long it takes until the result is laid out. Painting is left out: waiting for a frame would add up to 16 ms of chance. */
export async function timed(work: () => unknown) {
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  await work();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

/** Nothing ever opens on an empty page: the page around it has brought the font, and started the browser's layout. */
export async function pageAround() {
  const time = await timed(() => document.body.append(Object.assign(document.createElement('h1'), { textContent: 'Residents' })));
  await document.fonts.ready;
  return time;
}
