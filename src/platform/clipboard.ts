/** Answers whether the text was copied. The shell's web view has the browser's clipboard; a page without HTTPS has none. */
export async function copyText(text: string) {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}
