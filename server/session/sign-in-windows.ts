import type { Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import { html } from 'hono/html';
import { originOf } from '../http/address';
import { bodyOf } from '../http/requests';
import { Problem } from '../problem';
import type { Server } from '../server';
import { guarded } from './caller';
import { textOf } from './fields';
import { accountOfPassword } from './login';
import { barePage } from './pages';
import { askProvider, providers, standIn, standInProfile, vouchFor } from './providers';
import { newSecret } from './secrets';

const stateCookie = 'veska_sign_in_state';

/** What the client opens in a window of its own: LinkedIn's redirect, and the stand-in for any provider. */
export function serveSignInWindows(server: Server) {
  const { app } = server;
  app.get('/sign-in/linkedin/back', c => backFromLinkedin(c, server));

  app.get('/sign-in/:provider', c => {
    const name = c.req.param('provider');
    if (name === 'linkedin' && ![standIn, ''].includes(providers.get(name)!.key())) return leaveForLinkedin(c);
    return standInPage(c, server);
  });

  app.post('/sign-in/:provider', async c => {
    standInProvider(c);
    const sent = await bodyOf(c);
    try {
      // It asks for the password: a provider that believed everybody would let anybody in as anybody.
      const profile = standInProfile(await accountOfPassword(c, server, sent));
      return handOver(c, vouchFor(server.database, c.req.param('provider'), newSecret(), profile));
    } catch (problem) {
      if (!(problem instanceof Problem)) throw problem;
      return standInPage(c, server, { email: textOf(sent.email), refusal: problem.message });
    }
  });
}

function standInProvider(c: Context) {
  const provider = providers.get(c.req.param('provider') ?? '');
  if (provider?.key() !== standIn) throw new Problem(404, 'This way of logging in is not offered here.');
  return provider;
}

function standInPage(c: Context, server: Server, { email = '', refusal = '' } = {}) {
  const { name } = standInProvider(c);
  const field = (label: string, type: string, value = '') => html`
    <div class="veska-control">
      <label for="${type}">${label}</label>
      <span class="veska-input"><input id="${type}" name="${type}" type="${type}" value="${value}" required></span>
    </div>`;
  return barePage(
    c,
    server,
    `Continue with ${name}`,
    html`
    <form class="card veska-form stand-in-provider" method="post">
      <h1>Continue with ${name}</h1>
      <p class="quiet">The development server plays ${name} here. Use the email and password of an account of this site.</p>
      ${field('Email', 'email', email)}
      ${field('Password', 'password')}
      ${refusal && html`<ul class="form-errors" role="alert"><li>${refusal}</li></ul>`}
      <button class="button">Continue</button>
    </form>`,
  );
}

function leaveForLinkedin(c: Context) {
  const state = newSecret();
  setCookie(c, stateCookie, state, { ...guarded(c), path: '/sign-in', maxAge: 600 });
  const asked = new URLSearchParams({ ...linkedinClient(c), response_type: 'code', scope: 'openid profile email', state });
  return c.redirect(`https://www.linkedin.com/oauth/v2/authorization?${asked}`);
}

async function backFromLinkedin(c: Context, { database }: Server) {
  const { code, state } = c.req.query();
  const isOurs = state && state === getCookie(c, stateCookie);
  deleteCookie(c, stateCookie, { path: '/sign-in' });
  if (!isOurs || !code) return handOver(c);

  const client_secret = process.env.LINKEDIN_CLIENT_SECRET ?? '';
  const body = new URLSearchParams({ ...linkedinClient(c), grant_type: 'authorization_code', code, client_secret });
  const token = (await askProvider('https://www.linkedin.com/oauth/v2/accessToken', { method: 'POST', body }))?.access_token;
  const person = token && (await askProvider('https://api.linkedin.com/v2/userinfo', { headers: { authorization: `Bearer ${token}` } }));
  if (!person) throw new Problem(403, 'LinkedIn did not confirm your login. Please try again.');
  return handOver(c, vouchFor(database, 'linkedin', token, { id: person.sub, email: person.email_verified ? person.email : undefined }));
}

const linkedinClient = (c: Context) => ({
  client_id: providers.get('linkedin')!.key(),
  redirect_uri: `${originOf(c)}/sign-in/linkedin/back`,
});

/** The last page of the window: it tells the page that opened it, if that is one of ours. */
function handOver(c: Context, proof?: object) {
  return c.html(
    html`<!doctype html><title>Logging in</title>
    <p data-message="${JSON.stringify({ proof })}">You can close this window.</p>
    <script>opener?.postMessage(JSON.parse(document.querySelector('p').dataset.message), location.origin)</script>`,
    200,
    { 'cache-control': 'no-store' },
  );
}
