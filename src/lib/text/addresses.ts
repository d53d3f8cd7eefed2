export type Query = { [key: string]: string | undefined };

/** Each piece is decoded after the splitting, so that an escaped "&", "=" or "@" in a value survives. A bare key has no value. */
export function parseQueryString(query?: string | null): Query {
  return Object.fromEntries(
    (query ?? '')
      .split('&')
      .filter(Boolean)
      .map(pair => {
        const [key = '', ...value] = pair.split('=');
        return [decodePart(key), value.length ? decodePart(value.join('=')) : undefined];
      }),
  );
}

export const stringifyQuery = (parameters: { [key: string]: unknown }) =>
  Object.entries(parameters)
    .map(([key, value]) => `${key}=${encodeURIComponent(String(value))}`)
    .join('&');

/** Undoes percent-encoding. A text with a "%" that is no escape was never encoded, or was cut, and is taken as it stands. */
export function decodePart(part: string, decode = decodeURIComponent) {
  try {
    return decode(part);
  } catch {
    return part;
  }
}

/** A site's name as somebody typed it, as the first part of its host. */
export const toSubDomain = (site: string) => site.toLowerCase().replace(/[^a-z0-9.-]/g, '');
