/**
 * Called once, at the start. A browser that translates the page puts a <font> in place of each text. Templates go on writing to it
 * as to their text, which would leave the old words there: "Going", for somebody who has just given the place back.
 */
export function renewTranslatedTexts() {
  Object.defineProperty(HTMLFontElement.prototype, 'data', {
    set(this: HTMLFontElement, text: string) {
      this.replaceWith(text); // The browser translates it in its turn.
    },
  });
}
