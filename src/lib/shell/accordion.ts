/** Pages may hold lists of the class "veska-accordion": a tap opens an item and closes every other. */
export function toggleAccordion({ target }: Event) {
  const item = target instanceof Element && target.closest('.veska-accordion > li');
  if (!item) return;
  for (const other of document.querySelectorAll('.veska-accordion > li.active')) if (other !== item) other.classList.remove('active');
  item.classList.toggle('active');
}
