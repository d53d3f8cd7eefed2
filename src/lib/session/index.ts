// The login screens have doors of their own, `./login` and `./user-login`, so that a signed-in person never loads them.
// Push notifications come by `./push`, once the app's first screen stands.
export { requestToken, sessionHeaders, setupUser } from './connection';
export { refusalText, tellRefusal } from './failures';
export { followOtherTabs, logoutUser, removeTokens } from './logout';
export { answerOtherTabs } from './other-tabs';
export { isOwnAccount } from './own-account';
export { isSignedIn, refreshMember, rememberLogin, session, type RunningSync } from './session';
export { store, stored } from './storage';
export { hasToken, tokenExpired } from './tokens';
