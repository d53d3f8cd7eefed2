/** Replaces each image in the element by the vector drawing that it shows, so that styles reach into it. Other images stay. */
export async function imgToSvg(element: Element) {
  const { default: purifier } = await import('dompurify');
  await Promise.all(
    [...element.querySelectorAll('img')].map(async image => {
      const answer = await fetch(image.src);
      if (!answer.ok) return;
      // Inline, a drawing's scripts would run with the rights of the page.
      const cleaned = purifier.sanitize(await answer.text(), { USE_PROFILES: { svg: true, svgFilters: true }, RETURN_DOM_FRAGMENT: true });
      const drawing = cleaned?.querySelector('svg');
      if (!drawing) return;
      for (const { name, value } of image.attributes) if (name !== 'src') drawing.setAttribute(name, value);
      image.replaceWith(drawing);
    }),
  );
}
