export { EulaView, isSitePath, signInWithCredentials, signInWithFacebook, signInWithGoogle, signInWithLinkedin } from '../account';
export { LoginComponent } from './component';
export { ForgottenPassword } from './forgotten-password';
export { ExtensionLayoutView } from './layout';
export { LoginView } from './login-view';
export type { LoginOptions } from './options';
export { RegistrationView } from './registration-view';
export { ResetPasswordView } from './reset-password-view';
