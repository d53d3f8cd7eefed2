/*
 * Ties the markup of the menu tiles and the rules for their links to entity names, and offers two
 * scopes that decide which menu links a caller gets.
 */
import type { ServerFeature } from '../../feature';
import { listMenu, menu, siteLanguage, siteLogo } from './markup';
import { headingLinks, linkedPageRules, linkRules, publishedLinks, supermenuRules } from './supermenus';

export const menus: ServerFeature = {
  publicScopes: {
    // For a record of another name the answer is undefined.
    published: ({ name }, caller) => (name === 'Core.SupermenuLink' ? publishedLinks(caller) : undefined),
    abovePublished: (_, caller) => headingLinks(caller),
  },
  entities: {
    'Core.MenuTile': { markup: menu },
    'Core.ListMenuTile': { markup: listMenu },
    'Core.SiteLogoTile': { markup: siteLogo },
    'Core.TranslateTile': { markup: siteLanguage },
    'Core.SupermenuTile': supermenuRules,
    'Core.SupermenuLink': linkRules,
    'Core.Page': linkedPageRules,
  },
};
