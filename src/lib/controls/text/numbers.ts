/** Only the whole text tells what a comma means: "1,2" may become 1200 or stay 1.2. */
export const numberBeingTyped = /^[+-]?(?:\d{1,3}(?:\.\d{3})+,\d*|[\d,]*\.?\d*)/;

/** Reads "1,200.50" as 1200.50, and "4,50" as 4.50. A comma that makes no sense stays, and the rule for numbers refuses it. */
export function plainNumber(text: string) {
  if (/^[+-]?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d*)?$/.test(text)) return text.replaceAll(',', '');
  const isDecimal = /^[+-]?(?:\d*|\d{1,3}(?:\.\d{3})+),\d*$/.test(text);
  return isDecimal ? text.replaceAll('.', '').replace(',', '.') : text;
}

/** What was typed in a browser's own number input up to its point, with the commas that such an input does not take. */
const heads = new WeakMap<HTMLInputElement, string>();

/** The text of a number input as it was typed: only with its comma can "1,200" be told from "1.200". */
export function typedNumber(input: HTMLInputElement, text = input.value) {
  const [whole, decimals] = text.split('.');
  const head = heads.get(input);
  if (!head || decimals === undefined || head.replace(/[.,]/g, '') !== whole) return text;
  const typed = head + decimals;
  return Number.isNaN(Number(plainNumber(typed))) ? text : typed; // "1,200,5" is none, and is shown as 1200.5.
}

/** Hears "beforeinput" of a browser's own number input, which would drop the comma of "4,50" and make 450 of it. */
export function takePoint(event: InputEvent) {
  const { data } = event;
  const input = event.target as HTMLInputElement;
  if (!data?.includes(',') && !(data === '.' && heads.has(input))) return;
  event.preventDefault();
  if (data.length > 1) return insert(plainNumber(data));
  const typed = typedNumber(input);
  heads.delete(input); // Some browsers raise "beforeinput" for what is inserted here, too.
  const whole = plainNumber(typed.replaceAll('.', ','));
  if (whole !== input.value) {
    input.select(); // The mark before this one has parted thousands.
    insert(whole);
  }
  insert('.');
  heads.set(input, typed + data);
  // From then on the input shows what was kept, and whoever goes on typing adds to that.
  for (const end of ['change', 'blur']) input.addEventListener(end, () => heads.delete(input), { once: true });
}

/** The one way that keeps "undo". */
const insert = (text: string) => void document.execCommand('insertText', false, text);
