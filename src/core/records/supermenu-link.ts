import type { EntityList, RecordOf } from '../../lib/data';
import type { Id } from '../../lib/entity';

/** The link with this id, at any depth of the tree. */
export function findByIdRecursive(links: EntityList<'Core.SupermenuLink'> | null, id: Id): RecordOf<'Core.SupermenuLink'> | undefined {
  return links?.get(id) ?? links?.models.map(link => findByIdRecursive(link.related('childs'), id)).find(Boolean);
}
