/*
 * Gathers the example hosts into one list of features and serves a page that links to them. Room
 * changes are kept apart from the other hosts, so that they come first both in the features and on
 * the page.
 */
import { html } from 'hono/html';
import type { ServerFeature } from '../feature';
import { portalPage } from '../pages';
import type { Person } from '../person';
import type { Host } from './host';
import * as hostsByName from './hosts';
import { roomChanges } from './room-change';

/**
 * A module namespace gives its exports sorted by name, so board precedes calendar whatever the
 * order in the source.
 */
const hosts: readonly Host[] = Object.values(hostsByName);

const directory: ServerFeature = {
  plugin: { name: 'Examples', description: 'Hosts for the components that no screen of the product starts' },
  config: () => ({ optionalFeatures: ['Examples'] }),
  routes(server) {
    server.app.get('/examples', c => portalPage(server, c, { title: 'Examples', className: 'narrow', content: list(server.signedIn(c)) }));
  },
};

/** The room changes come first, since several hosts stand on them. */
export const examples: readonly ServerFeature[] = [directory, roomChanges, ...hosts];

/**
 * A host whose links are all for administrators, such as the dashboard, yields false for other
 * people, and html prints nothing for that.
 */
function list({ isAdministrator }: Person) {
  return html`
    <h1>Examples</h1>
    ${[roomChanges, ...hosts].map(({ name, about, links }) => {
      const offered = links.filter(link => isAdministrator || !link.isForAdministrators);
      return (
        offered.length > 0 &&
        html`
        <section class="card directory">
          <h2>${name}</h2>
          <p>${about}</p>
          <ul>${offered.map(({ text, address }) => html`<li><a href="${address}">${text}</a></li>`)}</ul>
        </section>`
      );
    })}`;
}
