/** Only the whole text tells what a comma means: "1,2" may become 1200 or stay 1.2. */
export const numberBeingTyped = /^[+-]?(?:\d{1,3}(?:\.\d{3})+,\d*|[\d,]*\.?\d*)/;

/** Reads "1,200.50" as 1200.50, and "4,50" as 4.50. A comma that makes no sense stays, and the rule for numbers refuses it. */
export function plainNumber(text: string) {
  if (/^[+-]?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d*)?$/.test(text)) return text.replaceAll(',', '');
  const isDecimal = /^[+-]?(?:\d*|\d{1,3}(?:\.\d{3})+),\d*$/.test(text);
  return isDecimal ? text.replaceAll('.', '').replace(',', '.') : text;
}

/** Hears "beforeinput" of a browser's own number input, which would drop the comma of "4,50" and make 450 of it. */
export function takePoint(event: InputEvent) {
  if (!event.data?.includes(',')) return;
  event.preventDefault();
  document.execCommand('insertText', false, event.data === ',' ? '.' : plainNumber(event.data)); // The one way that keeps "undo".
}
