// `VESKA.Helper`, for code outside the repository. Code here imports from the modules themselves.
import { decodePart, type Query } from '../../text';
import { encodeForHTML, encodeForHTMLAttribute, hexEscapeString, isAlphaNumeric } from './encodings';
import { VESKA } from '../start';

export const XssFilter = { encodeForHTML, encodeForHTMLAttribute, hexEscapeString, isAlphaNumeric };
export const { showMessage } = VESKA;

export { fGetSuffix } from '../../dates';
export { castId, compareIds, generateUuid, isValidId } from '../../entity';
export { base64ToBlob, fileToImageTag, resizeFileAndReturnBlob, resizeImage, validateFileSize, validateFileType } from '../../files';
export { nl2br } from './encodings';
export * from './inline-svg';
export * from './lookup';
export * from './numbers';
export { progressBars } from './progress-bars';
export * from './urls';
export {
  aOrAn,
  camelCase,
  emojiRegex,
  escape,
  padLeft,
  pluralize,
  random,
  replaceWordChars,
  slugify,
  stringContainsEmojis,
  tableName,
  toSubDomain,
  unescape,
  upperCaseFirst,
} from '../../text';
export { hideMessage, hideSpinner, hideStatus, refreshProgressBars, showSpinner, showStatus } from '../../views';
export { clearAutoComplete, disableAutoComplete, enableAutoComplete } from '../../controls/suggestions/enable-auto-complete';

/** Unlike that of `lib/text`, it keeps the escapes of reserved characters such as "&" and "@", and gives a key with several "=" no value. */
export function parseQueryString(query?: string | null): Query {
  const pairs = (query ?? '')
    .split('&')
    .filter(Boolean)
    .map(pair => decodePart(pair, decodeURI));
  return Object.fromEntries(pairs.map(pair => pair.split('=')).map(([key, value, ...more]) => [key, more.length ? undefined : value]));
}
