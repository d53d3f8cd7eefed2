// `VESKA.Helper`, for code outside the repository. Code here imports from the modules themselves.
import { encodeForHTML, encodeForHTMLAttribute, hexEscapeString, isAlphaNumeric } from '../text';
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
  parseQueryString,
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
