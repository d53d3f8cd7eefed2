/** Each network's own share page, and what it calls the link and the text. */
const dialogs = {
  facebook: { address: 'https://www.facebook.com/sharer/sharer.php', url: 'u', text: 'quote' },
  twitter: { address: 'https://twitter.com/intent/tweet', url: 'url', text: 'text' },
  googlePlus: { address: 'https://plus.google.com/share', url: 'url', text: 'text' },
  linkedin: { address: 'https://www.linkedin.com/shareArticle', url: 'url', text: 'summary' },
  pinterest: { address: 'https://www.pinterest.com/pin/create/button/', url: 'url', text: 'description' },
};

export type ShareService = keyof typeof dialogs;

/**
 * The network's entry names the parameters: for `facebook` the link goes into `u` and the text
 * into `quote`.
 */
export function openShareDialog(service: ShareService, { text, url }: { text: string; url: string }) {
  const dialog = dialogs[service];
  // Encodes both values; an `&` in the text becomes `%26` and starts no new parameter.
  const query = new URLSearchParams({ [dialog.url]: url, [dialog.text]: text });
  // With `noopener` the share page gets no hold of this one, and `window.open` answers null even
  // when it succeeds.
  window.open(`${dialog.address}?${query.toString()}`, '_blank', 'noopener,width=640,height=520');
}
