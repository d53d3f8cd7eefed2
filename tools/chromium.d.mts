/**
 * Gives callers in TypeScript the types of the browser search, where undefined means none was
 * found.
 */
export function findChromium(): string | undefined;
export function launchOptions(): { executablePath: string | undefined; args: string[] };
