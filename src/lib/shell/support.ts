/** Whom to ask when something does not work. The dialog's code comes with the first press. */
export const showSupport = async () => (await import('./phone/support-dialog')).openSupportDialog();
