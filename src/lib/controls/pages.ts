/** Hands the focus to the page that a person has turned to, so that its title is heard and Tab goes on in it. */
export function focusPage(page: HTMLElement, title: string | undefined) {
  Object.assign(page, { role: 'group', ariaLabel: title ?? null });
  page.focus({ preventScroll: true });
  if (page.getBoundingClientRect().top < 0) page.scrollIntoView(); // "Next" stands at the end of a long page.
}
