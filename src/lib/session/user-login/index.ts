// The older login: both forms on one screen, for the registration tile and the checkout.
export { EulaView, GroupActivationView, GroupRegistrationView } from '../account';
export { UserLoginApplication } from './application';
export { UserLoginForgottenPasswordLayout } from './forgotten-password';
export { AppUserLoginRegistrationLayout, UserLoginRegistrationLayout } from './layouts';
export { AppLoginView, LoginView } from './login-views';
export { MemberFieldRegistrationView, RegistrationView } from './registration-view';
