/** Whom to ask when something does not work. The app has the dialog's code from its start, for whoever is offline; the portal gets it with the first press. */
export const showSupport = async () => (await import('./phone/support-dialog')).openSupportDialog();
