import { withSpinner } from '../views';

/** Whom to ask when something does not work. Its code comes once the first screen stands, for whoever is offline by then. */
export const showSupport = async () => (await withSpinner(import('./phone/support-dialog'))).openSupportDialog();
