/*
 * Logs a person in through an outside provider. `signInWith` first obtains a proof of identity,
 * then puts its fields on the login record and sends that to the server under the provider's name
 * in lower case. The functions per provider differ only in how they get the proof and what its
 * fields are called.
 */
import { proofFromWindow, SignInAbandoned } from '../../../platform/sign-in/window';
import { config, type Config } from '../../config';
import { serverAddress, type AnyRecord } from '../../data';
import { alert } from '../../views';
import { isSignedIn } from '../session';
import { sendLogin, signOutFirst } from './sign-in';

export { SignInAbandoned };

export type Provider = Config['authProviders'][number];
interface Proof {
  [field: string]: string;
}

/**
 * The keys are functions, so the configuration is read at the time of use and not when the module
 * loads.
 */
const providers: { [P in Provider]: { key(): string; prove(key: string): Promise<Proof> } } = {
  Google: { key: () => config.googleClientId, prove: proveByGoogle },
  Facebook: { key: () => config.facebookAppId, prove: proveByFacebook },
  Linkedin: { key: () => config.linkedinClientId, prove: proveByLinkedin },
};

/**
 * Being listed is not enough: a provider with an empty key is not offered.
 */
export const isOffered = (provider: Provider) => config.authProviders.includes(provider) && !!providers[provider].key();

/** The provider says who this is, and the server checks that it did. Fails with `SignInAbandoned` when the person gives up. */
export async function signInWith(provider: Provider, login: AnyRecord, key = providers[provider].key()) {
  const proof = await (key === 'stand-in' ? proveInWindow(provider) : providers[provider].prove(key));
  // Comes after the proof, so somebody who gives up at the provider keeps the session they had.
  if (config.isApp && isSignedIn()) await signOutFirst();
  return sendLogin(login.set(proof), provider.toLowerCase());
}

export const signInWithGoogle = (login: AnyRecord) => signInWith('Google', login);
export const signInWithFacebook = (login: AnyRecord) => signInWith('Facebook', login);
export const signInWithLinkedin = (login: AnyRecord) => signInWith('Linkedin', login);

const proveInWindow = (provider: Provider) => proofFromWindow(serverAddress(`/sign-in/${provider.toLowerCase()}`));

async function proveByGoogle(clientId: string) {
  // Loaded on demand, so the provider's code is fetched only by those who choose it.
  const { googleIdToken } = await import('../../../platform/sign-in/google');
  return { google_id_token: await googleIdToken(clientId, config.googleScript) };
}

async function proveByLinkedin(apiKey: string) {
  const { authorizeLinkedin } = await import('../../../platform/sign-in/linkedin');
  const { member_id, oauth_token } = await authorizeLinkedin(apiKey, config.linkedinScript);
  return { linkedin_member_id: member_id, linkedin_oauth_token: oauth_token };
}

async function proveByFacebook(appId: string) {
  const outside = await import('../../../platform/sign-in/facebook');
  const facebook = await outside.loadFacebookPlatform(config.facebookScript);
  outside.loadFacebookAuth(facebook, appId);
  const { accessToken, userID, grantedScopes } = await outside.authorizeFacebook(facebook);
  // A person can log in at Facebook and still withhold a permission, so the token alone does not
  // settle it.
  if (await outside.checkFacebookPermissions(facebook, grantedScopes))
    return { facebook_access_token: accessToken, facebook_user_id: userID };
  // The message is not waited for: the attempt ends as abandoned while it may still be showing.
  void alert('To login with Facebook, please allow access to your Public Profile and your Email address.');
  throw new SignInAbandoned();
}
