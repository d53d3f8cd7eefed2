import { html } from 'lit-html';
import { config } from '../../config';
import { dialog, withSpinner } from '../../views';
import { syncService } from '../sync-service';

/** Whom to ask, which version this is, and in the app what is on its device. */
export async function openSupportDialog() {
  const { appName, supportEmail, version, build } = config;
  const message = html`
    Questions, or something not working? Write to <a href="mailto:${supportEmail}">${supportEmail}</a>.
    <small class="veska-app-version">v${version} (${build})</small>`;
  // The copy on the device may still be opening.
  const view = await withSpinner(Promise.resolve(syncService?.supportView?.()));
  dialog({ title: appName, ...(view ? { view } : { message }), buttons: false, showClose: true, className: 'veska-mobile-support' });
}
