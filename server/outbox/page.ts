/*
 * Shows the letters of the outbox at one address, as a page or as JSON. The route reads the
 * filters from the query, lets the outbox do the selecting, and wraps what `letter` draws in the
 * portal's page. Texts from letters pass through `html`, which escapes them; only the icons are
 * put in raw.
 */
import bell from '@tabler/icons/outline/bell.svg?raw';
import card from '@tabler/icons/outline/credit-card.svg?raw';
import envelope from '@tabler/icons/outline/mail.svg?raw';
import bubble from '@tabler/icons/outline/message.svg?raw';
import { html, raw } from 'hono/html';
import { dayFirst, timestampOf } from '../../src/lib/entity';
import { isPageRequest, portalPage } from '../pages';
import type { Server } from '../server';
import type { SentLetter } from './outbox';

/**
 * The order is that of the links on the page. Every kind of `Letter` needs an entry, because
 * `letter` looks up name and icon without a fallback.
 */
const kinds = {
  mail: { name: 'Email', icon: envelope },
  text: { name: 'Text messages', icon: bubble },
  push: { name: 'Notifications', icon: bell },
  payment: { name: 'Payments', icon: card },
};

/** The newest letters, on the page. */
const mostShown = 50;

/** A page for people, JSON for everybody else. Both take `kind` and `to`. */
export function serveOutbox(server: Server) {
  server.app.get('/outbox', c => {
    const { kind, to } = c.req.query();
    // A filter that is missing from the query is undefined here and restricts nothing. JSON gets
    // all that `list` returns, up to 200, and the page cuts that to `mostShown`.
    const letters = server.outbox.list({ kind, to });
    if (!isPageRequest(c)) return c.json(letters);
    const content = html`
      <header class="outbox-head">
        <h1>Outbox</h1>
        <p>What would have left this machine. The newest ${mostShown} are shown.</p>
      </header>
      ${server.features.map(feature => feature.outboxControls?.(c, server))}
      <nav class="outbox-kinds" aria-label="Kinds">
        ${[['', 'All'], ...Object.entries(kinds).map(([key, { name }]) => [key, name])].map(
          ([key, name]) => html`
          <a href="/outbox${key && `?kind=${key}`}" aria-current="${key === (kind ?? '') ? 'page' : 'false'}">${name}</a>`,
        )}
      </nav>
      ${letters.length ? letters.slice(0, mostShown).map(letter) : nothingYet}`;
    return portalPage(server, c, { title: 'Outbox', className: 'narrow', content });
  });
}

const nothingYet = html`<div class="veska-empty"><span>${raw(envelope)}</span><p>Nothing has been sent yet.</p></div>`;

/**
 * Without a subject the recipient becomes the heading, and the small line then holds the date
 * alone.
 */
const letter = ({ kind, to, subject, body, data, sent }: SentLetter) => html`
  <article class="card outbox-letter" data-kind="${kind}">
    <i role="img" aria-label="${kinds[kind].name}">${raw(kinds[kind].icon)}</i>
    <header>
      <h2>${subject ?? to}</h2>
      <small>${subject && `To ${to} · `}${dayFirst(timestampOf(new Date(sent)))}</small>
    </header>
    <p>${withLinks(body)}</p>
    ${data && html`<details><summary>Data</summary><pre>${JSON.stringify(data, null, 2)}</pre></details>`}
  </article>`;

const withLinks = (text: string) =>
  text.split(/(https?:\/\/[^\s<>"]*[^\s<>".,;:!?)])/).map((part, index) => (index % 2 ? html`<a href="${part}">${part}</a>` : part));
