import type { ServerFeature } from '../../feature';
import { listMenu, menu, siteLanguage, siteLogo } from './markup';
import { linkRules, supermenuRules } from './supermenus';

export const menus: ServerFeature = {
  publicScopes: { published: ({ name }) => (name === 'Core.SupermenuLink' ? 'is_active = 1' : undefined) },
  entities: {
    'Core.MenuTile': { markup: menu },
    'Core.ListMenuTile': { markup: listMenu },
    'Core.SiteLogoTile': { markup: siteLogo },
    'Core.TranslateTile': { markup: siteLanguage },
    'Core.SupermenuTile': supermenuRules,
    'Core.SupermenuLink': linkRules,
  },
};
