/*
 * Draws a dashboard card with a form that asks the server to export documentation. A signed-in
 * user and the list of plugins are needs of the screen, so the view finds the plugins among its
 * options. From them it builds one list of checkboxes, and from the fixed types another, both
 * through the same helper. No script collects the choices: the ticked boxes go out with the form
 * itself.
 */
import { html } from 'lit-html';
import { config } from '../../../lib/config';
import { action, serverAddress } from '../../../lib/data';
import { screens, signedIn } from '../../../lib/shell';
import { View } from '../../../lib/views';
import { cardClass, cardHeader } from '../../dashboards/card';

interface Plugin {
  name: string;
  path: string;
}

const types = ['Backend Help Documentation', 'Developer API Documentation'];
/**
 * Compared with a plugin's whole name, case included, so one called Pages would still be offered.
 */
const notOffered = ['Core', 'Page', 'Sitemap'];
const exportAddress = '/feature/core/coreexportdocumentationdashboardtile/exportDocumentation';
const fetchPlugins = action<void, Plugin[]>({ method: 'GET', path: '/feature/core/coreplugin/api', suppressSpinner: true });

/** The browser posts the form by itself, and shows the answer in a new window, to which the app does not take its login along. */
class ExportDocumentationDashboardView extends View<{ plugins: Plugin[] }> {
  static override tag = 'section';
  static override className = cardClass;

  override template() {
    if (config.isApp) return html`${cardHeader('Export Documentation')}<p>You can export the documentation on the portal.</p>`;
    const plugins = this.options.plugins.filter(({ name }) => !notOffered.includes(name));
    return html`
      ${cardHeader('Export Documentation')}
      <form class="export-documentation" action=${serverAddress(exportAddress)} method="post" target="_blank">
        <p>Type of documentation to include:</p>
        <ul class="veska-core-export-documentation-types">${types.map(name => ticked('types[]', name, name))}</ul>
        <p>Plugins to include:</p>
        <ul class="veska-core-export-documentation-plugins">${plugins.map(({ name, path }) => ticked('plugins[]', path, name))}</ul>
        <button class="button secondary">Export Documentation</button>
      </form>`;
  }
}

/**
 * Each box starts ticked. The browser sends only the ticked ones, all of a list under one name,
 * each with its own value: for a plugin that is its path, while the user reads its name.
 */
const ticked = (name: string, value: string, text: string) =>
  html`<li><label class="tick"><input type="checkbox" name=${name} value=${value} checked> ${text}</label></li>`;

export default screens({ needs: { signedIn, plugins: () => fetchPlugins() }, routes: { '': ExportDocumentationDashboardView } });
