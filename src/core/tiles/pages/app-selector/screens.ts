/*
 * Lists the plugins that are loaded for the app, or says that there are none. A click goes through
 * select, which stops the link's own jump to "#", tells the view's listeners and then the shared
 * bus, and last moves to the page where the plugin starts.
 */
import appIcon from '@tabler/icons/outline/apps.svg?raw';
import { html } from 'lit-html';
import { config, defaultTile } from '../../../../lib/config';
import { vent, type RecordOf } from '../../../../lib/data';
import { isSignedIn } from '../../../../lib/session';
import { gotoPage, loadValidPlugins, screens, setTitle, type Given } from '../../../../lib/shell';
import { emptyState, icon, View } from '../../../../lib/views';

/**
 * Merges into the bus's own interface, so that the event's name and its payload are type-checked.
 */
declare module '../../../../lib/data/bus' {
  interface BusEvents {
    'trigger:menu:click': [entry: HTMLAnchorElement];
  }
}

type Plugin = RecordOf<'Core.Plugin'>;

const needs = { plugins: () => loadValidPlugins({ where: { app: 1 } }) };

class PluginCollectionView extends View<Given<typeof needs>> {
  override template() {
    const { plugins } = this.options;
    if (!plugins.length) return emptyState({ text: 'This site offers no apps yet.', picture: appIcon });
    return html`
      <ul class="veska-app_selector-collection card rows">${plugins.models.map(
        plugin => html`
        <li><a href="#" class="veska-app_selector-collection-item ${plugin.text('path')}"
          @click=${(event: Event) => this.select(event, plugin)}>${icon(appIcon)}${plugin.text('name')}</a></li>`,
      )}
      </ul>`;
  }

  override onShow() {
    // A tile that is only part of a page, or one with an empty list, leaves the title alone.
    if (this.options.tile.isPage && this.options.plugins.length) setTitle('Orvelle');
  }

  private select(event: Event, plugin: Plugin) {
    event.preventDefault();
    this.trigger('trigger:appSelected', plugin);
    // The anchor is made for this event alone and never enters the document. Its id is the same
    // whichever plugin was chosen.
    vent.trigger('trigger:menu:click', Object.assign(document.createElement('a'), { id: 'reference_seven_tile' }));
    // The fallback is worked out at the click, not when the list is drawn, so it follows the
    // session as it is by then.
    void gotoPage(plugin.get('app_default_tile') || startOf());
  }
}

/** On the portal not everybody has a page with the default tile. A login leads each to their own. */
const startOf = () => (!config.isApp && isSignedIn() && config.loginRedirect) || defaultTile();

export default screens({ needs, routes: { '': PluginCollectionView } });
