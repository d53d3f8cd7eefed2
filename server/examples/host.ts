import type { ServerFeature } from '../feature';

/** The server's side of one example: its rules and seed, and its entry in the list at "/examples". */
export interface Host extends ServerFeature {
  name: string;
  /** One sentence on what can be tried. */
  about: string;
  /** Where it can be opened: pages that its seed makes, and addresses in the app. */
  links: readonly { text: string; address: string; isForAdministrators?: boolean }[];
}
