/** One line of a CSV file. */
export const csvLine = (values: readonly unknown[]) => `${values.map(cellOf).join(',')}\r\n`;

/** A spreadsheet runs what begins like a formula, and in half the world it also cuts a text at ";". People choose their own names and answers. */
const formulas = /^(?=\s*[=+\-@]|[\t\r])|(?<=[;\t\r\n])(?=[^\S\t\r\n]*([=+@]|-\S))/g;

function cellOf(value: unknown) {
  const plain = String(value ?? '');
  const text = /^-?\d+(\.\d+)?$/.test(plain) ? plain : plain.replace(formulas, `'`);
  return /[",;\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** The text that stood in a cell before it was written. */
export const csvText = (cell: string) => cell.replace(/^'(?=[\t\r])|(?<=^|[;\t\r\n])'(?=\s*'?[=+\-@])/g, '');
