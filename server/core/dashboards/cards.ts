/*
 * Builds dashboard cards as HTML sections, each with a heading over name and value pairs, or one
 * quiet sentence where no pair has a value. Figures about records are counted for the caller, and
 * a kind without a read grant counts as 0, so its card shows the quiet sentence.
 */
import { html } from 'hono/html';
import { entityOf, type EntityName } from '../../../src/lib/entity';
import type { Caller } from '../../records';

type Facts = readonly (readonly [name: string, value: unknown])[];

/** This server counts no visits. */
export const pageTrafficCard = () => card('Page Traffic', [], 'There is no data: visits are not counted on this server.');

export function socialCard(caller: Caller) {
  const networks = entityOf('Core.SocialTodoMessage').fields.social_network!.choices!;
  const waiting = networks.map(
    ({ value, option }) => [option, countOf(caller, 'Core.SocialTodoMessage', { is_active: 1, social_network: value })] as const,
  );
  return card('Messages to post', waiting);
}

export function campaignsCard(caller: Caller) {
  // The count doubles as the permission check: without a read grant it is 0, and the list is not
  // asked for.
  const campaigns = countOf(caller, 'Core.SocialCampaign') ? caller.records('Core.SocialCampaign').list({ limit: 10 }) : [];
  // The last fallback keeps a campaign without a link on the card, as an empty value would drop
  // its line.
  return card(
    'Social Campaigns',
    campaigns.map(({ name, short_url, url }) => [name, short_url || url || 'No link yet']),
  );
}

/** How many records of a kind the caller may read. */
const countOf = (caller: Caller, name: EntityName, query = {}) =>
  caller.grants(name, 'read').length ? caller.records(name).count(query) : 0;

/** Facts without a value are left out. */
function card(heading: string, facts: Facts, none = 'There is no data.') {
  // A count of 0 is dropped too, so a network with nothing waiting gets no line.
  const lines = facts.filter(([, value]) => value).map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`);
  return html`
    <section class="card dashboard-tile">
      <header><h2>${heading}</h2></header>
      ${lines.length ? html`<dl class="dashboard-facts">${lines}</dl>` : html`<p class="quiet">${none}</p>`}
    </section>`;
}
