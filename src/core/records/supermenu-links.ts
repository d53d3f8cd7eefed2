import { listOf, type EntityList } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { findByIdRecursive } from './supermenu-link';

/** Hosting pages ask a list of links itself: `links.findByIdRecursive(5)`. */
Object.assign(Object.getPrototypeOf(listOf('Core.SupermenuLink')), {
  findByIdRecursive(this: EntityList<'Core.SupermenuLink'>, id: Id) {
    return findByIdRecursive(this, id);
  },
});
