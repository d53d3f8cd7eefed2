import { loginNeeds, startLogin } from '../../../core/login';
import type { AnyRecord } from '../../../lib/data';
import { screens, type Given } from '../../../lib/shell';
import { hideMessage } from '../../../lib/views';
import { Model } from '../../model';
import { CustomConfirmPage } from './confirm-page';
import { ProductForgottenView, ProductLayoutView, ProductLoginView } from './views';
import './login.css';

export default screens({ needs: loginNeeds, routes: { '': showLogin } });

function showLogin({ tile }: Given) {
  const login = startLogin(tile, {
    extensionLayoutView: ProductLayoutView,
    loginView: ProductLoginView,
    forgottenView: ProductForgottenView,
    modelLogin: new Model.UserLogin(),
    modelForgot: new Model.UserForgot(),
    // The server knows where each role belongs.
    redirect: '/home/redirect',
  });
  login.vent.on('trigger:onPasswordReset', (forgotUser: AnyRecord) => {
    hideMessage(); // The page says the same.
    tile.show(new CustomConfirmPage({ forgotUser }));
  });
}
