// `VESKA.Helper`, for code outside the repository. Code here imports from the modules themselves.
import { decodePart, encodeForHTML, encodeForHTMLAttribute, hexEscapeString, isAlphaNumeric, type Query } from '../text';
import { VESKA } from './start';

export const XssFilter = { encodeForHTML, encodeForHTMLAttribute, hexEscapeString, isAlphaNumeric };
export const { showMessage } = VESKA;

export { castId, compareIds, generateUuid, isValidId } from '../entity';
export { base64ToBlob, fileToImageTag, imgToSvg, resizeFileAndReturnBlob, resizeImage, validateFileSize, validateFileType } from '../files';
export { average, toCurrency, XIRR } from '../numbers';
export {
  aOrAn,
  arrayWalkRecursive,
  camelCase,
  emojiRegex,
  escape,
  fGetSuffix,
  flatListToHierarchy,
  flattenObject,
  getPropertyByPath,
  nl2br,
  padLeft,
  parseUrl,
  pluralize,
  random,
  replaceWordChars,
  resetSearchUrl,
  searchUrl,
  slugify,
  stringContainsEmojis,
  tableName,
  toSubDomain,
  unescape,
  upperCaseFirst,
} from '../text';
export { hideMessage, hideSpinner, hideStatus, showSpinner, showStatus } from '../views';
export { clearAutoComplete, disableAutoComplete, enableAutoComplete } from '../controls/suggestions/enable-auto-complete';

/** Unlike that of `lib/text`, it keeps the escapes of reserved characters such as "&" and "@", and gives a key with several "=" no value. */
export function parseQueryString(query?: string | null): Query {
  const pairs = (query ?? '')
    .split('&')
    .filter(Boolean)
    .map(pair => decodePart(pair, decodeURI));
  return Object.fromEntries(pairs.map(pair => pair.split('=')).map(([key, value, ...more]) => [key, more.length ? undefined : value]));
}
