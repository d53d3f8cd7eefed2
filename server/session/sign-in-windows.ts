import type { Context } from 'hono';
import { html } from 'hono/html';
import { bodyOf } from '../http/requests';
import { Problem } from '../problem';
import type { Server } from '../server';
import { textOf } from './fields';
import { accountOfPassword } from './login';
import { barePage } from './pages';
import { providerNamed, vouchFor } from './providers';

/** What the client opens in a window of its own: the stand-in for a provider. */
export function serveSignInWindows(server: Server) {
  const { app } = server;
  app.get('/sign-in/:provider', c => standInPage(c, server));

  app.post('/sign-in/:provider', async c => {
    const sent = await bodyOf(c);
    try {
      // It asks for the password: a provider that believed everybody would let anybody in as anybody.
      return handOver(c, vouchFor(server.database, c.req.param('provider'), await accountOfPassword(c, server, sent)));
    } catch (problem) {
      if (!(problem instanceof Problem)) throw problem;
      return standInPage(c, server, { email: textOf(sent.email), refusal: problem.message });
    }
  });
}

function standInPage(c: Context, server: Server, { email = '', refusal = '' } = {}) {
  const { name } = providerNamed(c.req.param('provider') ?? '');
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

/** The last page of the window: it tells the page that opened it, if that is one of ours. */
function handOver(c: Context, proof: object) {
  return c.html(
    html`<!doctype html><title>Logging in</title>
    <p data-message="${JSON.stringify({ proof })}">You can close this window.</p>
    <script>opener?.postMessage(JSON.parse(document.querySelector('p').dataset.message), location.origin)</script>`,
    200,
    { 'cache-control': 'no-store' },
  );
}
