import { config } from '../lib/config';
import { session } from '../lib/session';

export { upperCaseFirst as toUpperFirst } from '../lib/text';

/** "2021-03-07 14:05:00" becomes "07/03/21"; what is no time stamp, nothing. */
export function truncateTimeAndBeautify(stamp: string | null | undefined) {
  const [, year, month, day] = /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(stamp ?? '') ?? [];
  return year ? `${day}/${month}/${year}` : '';
}

/** The site's address with its scheme; empty where the page's own server is the site. */
export const fullDomain = ({ domain } = session) => (!domain || domain.includes('https') ? domain : `https://${domain}`);

/** Where the operator's server keeps the product's pictures. */
export const imagePath = () => (config.isApp ? '/img/corvanta/' : '/Corvanta/img/');
export const fullImagePath = () => fullDomain() + imagePath();
