/** Hands a file to the browser, which keeps it among the person's downloads. */
export function saveFile(content: Blob, name: string) {
  const href = URL.createObjectURL(content);
  Object.assign(document.createElement('a'), { href, download: name }).click();
  // Some browsers read the address only when the person has said where the file goes.
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
}
