import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { serverAddress } from '../data';

/** For templates: markup that an administrator wrote as markup, drawn as it stands. */
export const authoredMarkup = (markup: string | null | undefined) => unsafeHTML(withServerPictures(markup ?? ''));

/** A path in markup is one on the site's server, which for a packed app is not where its page comes from. */
export const withServerPictures = (markup: string) =>
  markup.replace(/(<\w[^<>]*?(?:\ssrc=["']|url\((?:["']|&\w+;|&#\d+;)?))\/(?!\/)/g, (_, before) => before + serverAddress('/'));
