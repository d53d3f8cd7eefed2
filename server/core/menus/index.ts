import type { ServerFeature } from '../../feature';

export const menus: ServerFeature = {
  publicScopes: { published: ({ name }) => (name === 'Core.SupermenuLink' ? 'is_active = 1' : undefined) },
};
