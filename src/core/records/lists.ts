/*
 * Importing this module adds a method to the prototype behind each of two kinds of list.
 */
import { listOf, type EntityList } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { setTileTypeModels } from './page-tile';
import { findByIdRecursive } from './supermenu-link';

// Hosting pages ask the list itself: `links.findByIdRecursive(5)`.
Object.assign(Object.getPrototypeOf(listOf('Core.SupermenuLink')), {
  findByIdRecursive(this: EntityList<'Core.SupermenuLink'>, id: Id) {
    // The bare name is the imported function, so the method does not call itself.
    return findByIdRecursive(this, id);
  },
});
Object.assign(Object.getPrototypeOf(listOf('Core.PageTile')), {
  setTileTypeModels(this: EntityList<'Core.PageTile'>) {
    setTileTypeModels(this);
  },
});
