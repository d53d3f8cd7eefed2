/*
 * Builds the tabbed screen on which a property's settings are edited. The route handler waits for
 * the person's places, picks a property, loads its settings and hands them to the view with a list
 * of panes. All tabs work on that one settings object, so what is typed in one pane is still there
 * after a visit to another.
 */
import { html } from 'lit-html';
import { settle } from '../../lib/controls';
import type { Given, TileApplication } from '../../lib/shell';
import { holdWork, Tabs, View, type AnyView } from '../../lib/views';
import { propertyTitle } from '../management';
import { placesOfPerson, redirectToMenu } from '../scope';
import { shared } from '../state';
import { alertNumbersPane, notificationTextsPane } from './alerts';
import { brandingPane, higherLogicPane } from './branding';
import { cyclicalWelfarePane } from './cyclical-welfare';
import { linksPane } from './links';
import './property-settings.css';
import { loadSettings, type Settings } from './settings';
import { starrezPane } from './starrez';

interface PaneTab {
  name: string;
  route: string;
  pane(settings: Settings): AnyView;
}

export const brandingAndLinks: PaneTab[] = [
  { name: 'Branding', route: 'branding', pane: brandingPane },
  { name: 'Links', route: 'links', pane: linksPane },
];

export const allPanes: PaneTab[] = [
  ...brandingAndLinks,
  { name: 'StarRez', route: 'starrez', pane: starrezPane },
  { name: 'Notification Configuration', route: 'notification-configuration', pane: notificationTextsPane },
  { name: 'Alert Configuration', route: 'alert-configuration', pane: alertNumbersPane },
  { name: 'Higher Logic', route: 'higher-logic', pane: higherLogicPane },
  { name: 'Cyclical Welfare', route: 'cyclical-welfare', pane: cyclicalWelfarePane },
];

interface Options {
  settings: Settings;
  panes: readonly PaneTab[];
  startingTab?: string;
  /** The router whose address is to name the chosen tab. */
  appRouter?: TileApplication;
}

export class SettingsView extends View<Options> {
  constructor(options: Options) {
    super(options);
    holdWork(this.el, { isNeeded: () => this.holdsChanges() });
  }

  private holdsChanges() {
    // Somebody may still be typing, and a record has a text only once its field is left.
    void settle(this.el);
    // Read after `settle`, since `isChanged` compares draft and stored record as they are at that
    // moment. One changed record of the three is enough.
    const { property, alertMessages, alertConfig } = this.options.settings;
    return [property, alertMessages, alertConfig].some(({ isChanged }) => isChanged);
  }

  /**
   * The heading is drawn from the stored record, not from the draft, so it has to follow that
   * record's own `sync`.
   */
  override onShow() {
    this.listenTo(this.options.settings.property.stored, 'sync', this.redraw);
  }

  override template() {
    const { settings, panes, startingTab, appRouter } = this.options;
    // Each `view` is a function, so drawing this list builds no pane by itself.
    const tabs = panes.map(({ name, route, pane }) => ({ name, route, view: () => pane(settings) }));
    return html`
      ${propertyTitle(settings.property.stored)}
      ${this.place('tabs', () => new Tabs({ tabs, startingTab, appRouter, appRoute: 'property-settings-panes' }))}`;
  }
}

/** The screen of a route that names a tab and no property: it shows the one in scope, else the first that the person looks after. */
export function showPanesInScope(panes: readonly PaneTab[]) {
  return async ({ tile, tabName }: Given & { tabName?: string }) => {
    await placesOfPerson();
    // Read only after the places are known. With nothing in scope and properties 12 and 15 in the
    // list, 12 is opened; with an empty list the person goes to the menu.
    const id = shared.currentProperty.id ?? shared.currentProperties.at(0)?.id;
    if (!id) return redirectToMenu({ tile });
    // `loadSettings` also puts the chosen property in scope, so a fallback stays chosen
    // afterwards.
    return new SettingsView({ settings: await loadSettings(id), panes, startingTab: tabName, appRouter: tile });
  };
}
