/*
 * Starts the common login with this product's views and records, and swaps in a confirmation page
 * after a password reset. `startLogin` must come first, since its `vent` carries the event.
 */
import { loginNeeds, startLogin } from '../../../core/login';
import { config } from '../../../lib/config';
import { recordOf, type AnyRecord } from '../../../lib/data';
import { screens, type Given } from '../../../lib/shell';
import { hideMessage } from '../../../lib/views';
import { ProductForgottenView, ProductLayoutView, ProductLoginView } from './views';
import './login.css';

export default screens({ needs: loginNeeds, routes: { '': showLogin } });

function showLogin({ tile }: Given) {
  const login = startLogin(tile, {
    extensionLayoutView: ProductLayoutView,
    loginView: ProductLoginView,
    forgottenView: ProductForgottenView,
    modelLogin: recordOf('Corvanta.UserLogin'),
    modelForgot: recordOf('Corvanta.UserForgot'),
    redirect: config.loginRedirect,
  });
  // The confirmation page is loaded only now, so an ordinary login does not fetch it. It needs
  // `forgotUser` for the email address.
  login.vent.on('trigger:onPasswordReset', async (forgotUser: AnyRecord) => {
    const { CustomConfirmPage } = await import('./confirm-page');
    hideMessage(); // The page says the same.
    tile.show(new CustomConfirmPage({ forgotUser }));
  });
}
